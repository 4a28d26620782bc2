#pragma once

struct Listing;
struct Workbench;
class Sistema61;

/// Tells the user what he may have meant, but more likely has not: the program builds, and does
/// something else than he expects. `before` is the configuration as it was before this build.
void tellBuildRemarks(Workbench &workbench, const Sistema61 &before);

/// The same for what shows once the program has its addresses: the stack may reach the variables.
void tellShortStack(Workbench &workbench, const Listing &listing);
