// The two directives that print what the registry holds.
#include "host/ed/script/ScriptEntries.h"
#include "system/process/Output.h"

namespace {

// The first word picks the subject, and only the words after it are passed on, so a subject counts
// its own arguments from 0.
void show(const XoScriptArguments& arguments) {
    for (const std::wstring& line : XoScriptSubject::linesOf(arguments.word(0), arguments.withoutFirst()))
        xoutPrint(L"\n" + line);
}

// Takes the vector by value, so that sorting moves only this copy of the pointers.
template <class Entry>
void printSorted(const wchar_t* prefix, std::vector<const Entry*> entries) {
    // Being stable, it leaves entries of equal name in the order in which all() gave them.
    std::stable_sort(entries.begin(), entries.end(),
                     [](const Entry* a, const Entry* b) { return a->name() < b->name(); });
    // The prefix counts towards the 28 columns; a longer usage is not cut but pushes its help text
    // to the right.
    for (const Entry* entry : entries)
        xoutPrintf(L"\n  %-28s  %s", prefix + std::wstring(entry->usage()), entry->help());
}

void printHelp(const XoScriptArguments&) {
    xoutPrint(L"\nType a command, or one of these. H is a handle, or last, last-1 and so on; POINT is x,y or x,y,z.");
    printSorted(L"%", XoScriptDirective::all());
    xoutPrint(L"\nSubjects:");
    printSorted(L"%show ", XoScriptSubject::all());
    xoutPrint(L"\n%show object describes:");
    for (const XoScriptObjectLines* entry : XoScriptObjectLines::all())
        xoutPrintf(L"\n  %s", entry->help());
}

const XoScriptDirective kHelpDirectives[] = {
    {L"show SUBJECT", L"Prints one of the subjects below.", &show},
    {L"help", L"Prints this list.", &printHelp},
};

}  // namespace
