/*
 * Adds the script directive that turns a named debug switch on or off, and raises a script error
 * if that fails.
 */
#include "base/app/DebugSwitches.h"
#include "host/ed/script/ScriptEntries.h"

namespace {

void setSwitch(const XoScriptArguments& arguments) {
    if (!ZelDebugSwitch::set(arguments.word(0).c_str(), arguments.isOn(1)))
        throw XoScriptError{L"no debug switch " + arguments.word(0)};
}
const XoScriptDirective kSwitch(L"switch NAME on|off", L"Turns a debug switch of the product on or off.", &setSwitch);

}  // namespace
