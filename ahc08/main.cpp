#include "ahc08/output.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string>

// ahc08 X.Asm writes X.Sx (the image), X.Lst (the listing) and X.Err (what is wrong) beside its
// source.

namespace {

enum ExitCode { Assembled = 0, HasErrors = 1, NotRun = 2 };

std::optional<std::string> read(const std::filesystem::path &path) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    if (error)
        return {};
    std::string text(size, '\0');
    std::ifstream file(path, std::ios::binary);
    file.read(text.data(), std::streamsize(size));
    return file ? std::optional(std::move(text)) : std::nullopt;
}

bool write(const std::filesystem::path &path, const std::string &text) {
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    file << text;
    file.close();
    return bool(file);
}

int fail(const char *problem, const std::filesystem::path &path) {
    std::fprintf(stderr, "%s: %s\n", problem, path.string().c_str());
    return NotRun;
}

int run(const std::filesystem::path &sourcePath) {
    const auto beside = [&](const char *extension) {
        return std::filesystem::path(sourcePath).replace_extension(extension);
    };
    for (const char *extension : {".Sx", ".Lst", ".Err"})
        if (sourcePath == beside(extension))
            return fail("No es un programa", sourcePath);

    // Whatever happens now, nobody burns the image of an older source.
    std::error_code error;
    std::filesystem::remove(beside(".Sx"), error);
    if (error)
        return fail("No se puede borrar", beside(".Sx"));

    const std::optional<std::string> source = read(sourcePath);
    if (!source)
        return fail("No se puede leer", sourcePath);

    const ahc08::Program program = ahc08::assemble(*source);
    if (!write(beside(".Lst"), ahc08::listing(program)))
        return fail("No se puede escribir", beside(".Lst"));
    if (!write(beside(".Err"), ahc08::problemReport(program)))
        return fail("No se puede escribir", beside(".Err"));
    if (!program.problems.empty())
        return HasErrors;
    if (!write(beside(".Sx"), ahc08::records(program))) {
        std::filesystem::remove(beside(".Sx"), error);
        return fail("No se puede escribir", beside(".Sx"));
    }
    return Assembled;
}

} // namespace

int main(int argc, char **argv) {
    if (argc != 2) {
        std::fputs("Uso: ahc08 PROGRAMA.Asm\n", stderr);
        return NotRun;
    }
    return run(argv[1]);
}
