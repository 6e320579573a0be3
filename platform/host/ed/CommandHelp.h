// The help topic of a command. It is bound to the command's name, whether or not the command is registered.
#pragma once

#include <string>

struct XoEdCommandHelp {
    std::wstring file, topic;
    int command = 0;  // of the help program
};

// Replaces an earlier binding. Names are compared without case. If `file` is null, the topic is in the host's own help.
int xoedSetFunHelp(const wchar_t* commandName, const wchar_t* file, const wchar_t* topic, int command);
const XoEdCommandHelp* xoedFunHelp(const wchar_t* commandName);  // null without one
