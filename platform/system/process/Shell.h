// Starts other programs that show something to the user. Every request is logged, and tests can supply its result.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "system/windows/Images.h"

class XoShell {
public:
    // Done and larger numbers mean success, smaller numbers are reasons for failure.
    enum Result { NotFound = 2, NoProgram = 31, Done = 33 };

    // Opens a file or a web address with the program that the settings name. The path is always passed as one argument,
    // whatever characters it contains.
    static int open(std::wstring_view path, std::wstring_view verb = L"open", int show = 1);
    // Starts a program. Words of `command` that contain blanks must be in double quotes. `argument` is passed as the
    // last argument.
    static int start(std::wstring_view command, std::wstring_view argument, int show = 1);
    // Prints the file, topic and command of a help request, since there is no help window.
    static void help(std::wstring_view file, std::wstring_view topic, int command);

    // Returns the icon that represents a file in lists: a plain square whose colour depends on the extension. Null if
    // the file doesn't exist.
    static std::unique_ptr<XoIcon> fileIcon(std::wstring_view path);

    // For tests: the next `open` or `start` does nothing but return `result`.
    static void answerNext(int result);
    static const std::vector<std::wstring>& log();
};
