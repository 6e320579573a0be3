// Which help belongs to a command's name. It is a matter of names: the command itself may come and go.
#pragma once

#include <string>

struct XoEdCommandHelp {
    std::wstring file, topic;
    int command = 0;  // of the help program
};

// Replaces an earlier binding. Names are compared without case; without a file the host's own help holds the topic.
int xoedSetFunHelp(const wchar_t* commandName, const wchar_t* file, const wchar_t* topic, int command);
const XoEdCommandHelp* xoedFunHelp(const wchar_t* commandName);  // null without one
