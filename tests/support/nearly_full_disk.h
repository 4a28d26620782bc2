#pragma once

#include <csignal>
#include <sys/resource.h>

/// No file grows beyond this many bytes, as on a disk that is nearly full.
class NearlyFullDisk {
public:
    explicit NearlyFullDisk(rlim_t room) : m_handler(std::signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit limit{room, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~NearlyFullDisk() {
        setrlimit(RLIMIT_FSIZE, &m_before);
        std::signal(SIGXFSZ, m_handler);
    }
    NearlyFullDisk(const NearlyFullDisk &) = delete;
    NearlyFullDisk &operator=(const NearlyFullDisk &) = delete;

private:
    void (*m_handler)(int);
    rlimit m_before{};
};
