#pragma once

class QString;
struct Listing;
struct Workbench;
class Sistema61;

/// Tells the user what he may have meant, but more likely has not: the program builds, and does
/// something else than he expects. `before` is the configuration as it was before this build. Who
/// builds thirty times while he draws hears each of them once: else he would not read the new ones.
void tellBuildRemarks(Workbench &workbench, const Sistema61 &before);

/// For the status bar, behind the memory that the program takes: "   AVISOS: 2", or nothing.
QString countOfRemarks(const Workbench &workbench);

/// The same for what shows once the program has its addresses: the stack may reach the variables.
void tellShortStack(Workbench &workbench, const Listing &listing);

/// A group runs in every so many turns of the faster one, at least as many as it has work for. So
/// it may have to be slower than before, and all times that it counts with it.
void tellSlowedGroups(Workbench &workbench, const Sistema61 &before);

/// A clock has another name, which tells another time, and blocks count by it. To be called before
/// they follow a clock to a new place.
void tellRenamedClocks(Workbench &workbench, const Sistema61 &before);

/// A pin loses its options with its last name. Who types the next name would have a relay that is
/// on when it should be off.
void tellPinsWithoutOptions(Workbench &workbench, const Sistema61 &before);

/// The program has its pulse widths in counts of a timer's period. With one of fewer counts, a
/// motor gets all of its power where it should have some; and a time that is measured in counts
/// means another one when these come faster. Whatever changes them, a build tells it at the latest.
/// A file does not know what has been told, so who lets the user change them tells it at once.
void tellNewCounts(Workbench &workbench);
