// The host without a window: reads scripts, then standard input, and prints what the command line shows.
#include <unistd.h>

#include <clocale>
#include <fstream>
#include <iostream>

#include "host/ap/EventLog.h"
#include "program/ScriptReader.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"

namespace {

constexpr const char* kUsage =
    "Usage: morvane [option]... [script]...\n"
    "  --home DIR       folder for settings and drives; a temporary one without it\n"
    "  --module FILE    loads this module in place of the product's; may be repeated\n"
    "  --no-companion   leaves the companion module out\n"
    "  --metric         the first drawing is metric\n"
    "  --drawing FILE   opens this drawing first\n"
    "  --log FILE       writes every notice of the host to this file\n"
    "Exit code: 0, 1 when something went wrong, 2 when a module could not be loaded.\n";

enum ExitCode { kDone = 0, kFailed = 1, kNoModule = 2 };

struct Arguments {
    XoHostOptions host;
    std::wstring drawing;
    std::string log;
    std::vector<std::string> scripts;
    std::string problem;
    bool wantsHelp = false;
};

Arguments parse(int count, char** texts) {
    Arguments arguments;
    bool hasCompanion = true;
    for (int i = 1; i < count && arguments.problem.empty(); ++i) {
        const std::string text = texts[i];
        const auto value = [&]() -> std::string {
            if (i + 1 < count)
                return texts[++i];
            arguments.problem = text + " needs a value";
            return {};
        };
        if (text == "--home")
            arguments.host.home = xoFromUtf8(value());
        else if (text == "--module")
            arguments.host.modules.push_back(xoFromUtf8(value()));
        else if (text == "--no-companion")
            hasCompanion = false;
        else if (text == "--metric")
            arguments.host.metric = true;
        else if (text == "--drawing")
            arguments.drawing = xoFromUtf8(value());
        else if (text == "--log")
            arguments.log = value();
        else if (text == "--help")
            arguments.wantsHelp = true;
        else if (text.starts_with("--"))
            arguments.problem = "Unknown option " + text;
        else
            arguments.scripts.push_back(text);
    }
    if (arguments.host.modules.empty()) {
        arguments.host.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
        if (hasCompanion)
            arguments.host.lateModule = L"ZelCompanion.qpo";
    }
    return arguments;
}

// A folder can be opened like a file, and only reading tells.
bool isReadable(const std::string& script) {
    std::ifstream lines(script);
    return lines && (lines.peek(), !lines.bad());
}

bool runScripts(XoHostSession& session, const std::vector<std::string>& scripts) {
    ScriptReader reader(session);
    for (const std::string& script : scripts) {
        std::ifstream lines(script);
        reader.run(lines, xoFromUtf8(script));
        reader.leaveRest(lines);
    }
    if (!session.hasQuit())
        reader.run(std::cin, L"input", isatty(STDIN_FILENO));
    xoutPrint(L"\n");
    return !reader.hasFailed();
}

int run(Arguments& arguments) {
    arguments.host.echoOutput = true;
    XoUiScript::instance().setListener([](const std::wstring& line) { xoutPrint(L"\n" + line); });
    XoHostSession session(arguments.host);
    if (!session.failedModule().empty())
        return kNoModule;
    const XoApDocument* first = arguments.drawing.empty() ? session.newDocument(arguments.host.metric)
                                                          : session.openDocument(arguments.drawing.c_str());
    if (!first)
        return kFailed;
    const bool isWell = runScripts(session, arguments.scripts);
    if (!arguments.log.empty()) {
        std::ofstream log(arguments.log);
        for (const std::wstring& line : session.events().lines())
            log << xoToUtf8(line) << "\n";
        if (!log.flush()) {
            std::cerr << "Cannot write " << arguments.log << "\n";
            return kFailed;
        }
    }
    return isWell ? kDone : kFailed;
}

}  // namespace

int main(int count, char** texts) {
    std::setlocale(LC_CTYPE, "C.UTF-8");
    Arguments arguments = parse(count, texts);
    if (arguments.wantsHelp) {
        std::cout << kUsage;
        return kDone;
    }
    for (const std::string& script : arguments.scripts)
        if (!isReadable(script))
            arguments.problem = "Cannot read the script " + script;
    if (!arguments.problem.empty()) {
        std::cerr << arguments.problem << "\n" << kUsage;
        return kFailed;
    }

    try {
        return run(arguments);
    } catch (const std::exception& problem) {
        std::cerr << "\n" << problem.what() << "\n";
        return kFailed;
    }
}
