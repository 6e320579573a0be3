#include "host/ed/script/ScriptEntries.h"

namespace {

// Created on first use, because the entries are static objects of several libraries.
template <class Entry>
std::vector<const Entry*>& entries() {
    static std::vector<const Entry*> registered;
    return registered;
}

}  // namespace

XoScriptDirective::XoScriptDirective(const wchar_t* usage, const wchar_t* help, Action action, Timing timing)
    : XoScriptEntry(usage, help), m_action(std::move(action)), m_timing(timing) {
    entries<XoScriptDirective>().push_back(this);
}

XoScriptDirective::~XoScriptDirective() {
    std::erase(entries<XoScriptDirective>(), this);
}

const std::vector<const XoScriptDirective*>& XoScriptDirective::all() {
    return entries<XoScriptDirective>();
}

const XoScriptDirective* XoScriptDirective::find(std::wstring_view name) {
    for (const XoScriptDirective* directive : all())
        if (directive->name() == name)
            return directive;
    return nullptr;
}

XoScriptSubject::XoScriptSubject(const wchar_t* usage, const wchar_t* help, Describe describe)
    : XoScriptEntry(usage, help), m_describe(describe) {
    entries<XoScriptSubject>().push_back(this);
}

XoScriptSubject::~XoScriptSubject() {
    std::erase(entries<XoScriptSubject>(), this);
}

const std::vector<const XoScriptSubject*>& XoScriptSubject::all() {
    return entries<XoScriptSubject>();
}

XoScriptLines XoScriptSubject::linesOf(std::wstring_view name, const XoScriptArguments& arguments) {
    XoScriptLines lines;
    bool isKnown = false;
    for (const XoScriptSubject* subject : all()) {
        if (subject->name() != name)
            continue;
        isKnown = true;
        subject->m_describe(arguments, lines);
    }
    if (!isKnown)
        throw XoScriptError{L"no subject " + std::wstring(name) + L"; %help lists them"};
    return lines;
}

void XoScriptObjectLines::enter() {
    entries<XoScriptObjectLines>().push_back(this);
}

XoScriptObjectLines::~XoScriptObjectLines() {
    std::erase(entries<XoScriptObjectLines>(), this);
}

const std::vector<const XoScriptObjectLines*>& XoScriptObjectLines::all() {
    return entries<XoScriptObjectLines>();
}

XoScriptLines XoScriptObjectLines::linesOf(const XoDbObject& object) {
    XoScriptLines lines;
    for (const XoScriptObjectLines* entry : all())
        entry->m_describe(object, lines);
    return lines;
}
