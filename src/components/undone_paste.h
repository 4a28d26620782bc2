#pragma once

struct Pasting;

/// The program has all names of the component, and its blocks use none of them: the same paste has
/// been undone, which leaves the names.
bool followsUndonePaste(const Pasting &paste);
