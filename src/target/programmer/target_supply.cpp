#include "target/programmer/target_supply.h"

#include "platform/numbers.h"
#include "target/programmer/board_language.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/loader.h"
#include "target/programmer/programmer_search.h"

namespace {

bool switchSupply(Grabacion61 &link, const QByteArray &command) {
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        callProgram(link);
        if (link.accepts(command))
            return true;
    }
    return false;
}

bool restart(Grabacion61 &link) {
    if (!switchSupply(link, boardCommand::supplyOn))
        return false;
    Consultafrecuencia(link);
    if (Ajustafrecuencia(link, bootloaderBitTime) && resetPulse(link))
        Loader(link, Pipe::Board).start(); // else the bootloader starts the program a little later
    return true;
}

bool command(Grabacion61 &link, CardState state) {
    if (state == CardState::Reset)
        return restart(link);
    const bool off = state == CardState::Off;
    if (!switchSupply(link, off ? boardCommand::supplyOff : boardCommand::supplyOn))
        return false;
    if (state != CardState::Run)
        link.log(off ? u"TARJETA APAGADA"_s : u"TARJETA ENERGIZADA"_s);
    return true;
}

} // namespace

bool Cardstate(Grabacion61 &link, CardState state) {
    if (!link.Programador())
        searchProgrammer(link);
    const bool answered = link.Programador() && link.Controlpuerto(true) && command(link, state);
    if (!answered)
        forgetProgrammer(link); // it may be on another port by now
    link.Controlpuerto(false);
    return answered;
}

void Iniciapuerto(Grabacion61 &link) {
    forgetProgrammer(link);
    Cardstate(link, CardState::Run);
}

bool Ajustafrecuencia(Grabacion61 &link, int microseconds) {
    constexpr double factorsInMegahertz = 10;
    constexpr int mostCounts = 0xFFFF;
    if (link.peer.Newprog)
        return true;
    const int counts = rounded(double(microseconds) * link.peer.Velocidad / factorsInMegahertz);
    return counts > 0 && counts <= mostCounts && link.accepts(boardCommand::bitTime(counts));
}

bool resetPulse(Grabacion61 &link) {
    if (!switchSupply(link, boardCommand::supplyOff))
        return false;
    link.Retardo(std::chrono::milliseconds(wholeNumber(link.context.sistema[cell::linkTime])));
    return switchSupply(link, boardCommand::supplyOn);
}
