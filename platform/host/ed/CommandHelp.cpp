/*
 * Keeps the topics in one map for the whole process; a lookup returns a pointer into that map, so
 * a later binding of the same name changes what the pointer shows.
 */
#include "host/ed/CommandHelp.h"

#include <map>

#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

namespace {

std::map<std::wstring, XoEdCommandHelp, XoLessNoCase> helpByCommand;

}  // namespace

int xoedSetFunHelp(const wchar_t* commandName, const wchar_t* file, const wchar_t* topic, int command) {
    helpByCommand[commandName] = {file ? file : L"", topic ? topic : L"", command};
    return XoResult::Normal;
}

const XoEdCommandHelp* xoedFunHelp(const wchar_t* commandName) {
    const auto at = helpByCommand.find(std::wstring_view(commandName));
    return at == helpByCommand.end() ? nullptr : &at->second;
}
