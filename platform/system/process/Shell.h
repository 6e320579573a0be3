// Programs outside this one that show something to the user. Every request is logged, and a test can answer it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "system/windows/Images.h"

class XoShell {
public:
    // Done and above: it opened. Below, these and others: why not.
    enum Result { NotFound = 2, NoProgram = 31, Done = 33 };

    // Opens a file or an address with the program that the settings name. The path is one argument of it, whatever
    // characters it holds.
    static int open(std::wstring_view path, std::wstring_view verb = L"open", int show = 1);
    // Starts a program: words of `command` that hold blanks stand in double quotes. `argument` comes last, as one.
    static int start(std::wstring_view command, std::wstring_view argument, int show = 1);
    // Help has no window here: its file, topic and command become a line of the session's output.
    static void help(std::wstring_view file, std::wstring_view topic, int command);

    // What stands for files of that kind in a list: a plain square, one colour for each ending. Null without such a
    // file.
    static std::unique_ptr<XoIcon> fileIcon(std::wstring_view path);

    // The next `open` or `start` only answers this.
    static void answerNext(int result);
    static const std::vector<std::wstring>& log();
};
