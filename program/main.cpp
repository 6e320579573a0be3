// The host without a window: reads scripts, then standard input, and prints what the command line shows.
#include <fcntl.h>
#include <unistd.h>

#include <clocale>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "host/ap/EventLog.h"
#include "host/ed/input/Guidance.h"
#include "program/ScriptReader.h"
#include "program/Signals.h"
#include "program/TemporaryHome.h"
#include "program/Terminal.h"
#include "system/files/Path.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"

namespace {

constexpr const char* kUsage =
    "Usage: morvane [option]... [drawing | script]...\n"
    "  Opens the drawings (.dwg or .dxf), runs the scripts, then reads standard input.\n"
    "  --home DIR       folder for settings and for drives such as C:. Without it, both are\n"
    "                   temporary, and what scripts save on drives is deleted at the end\n"
    "  --module FILE    loads this module in place of the product's; may be repeated\n"
    "  --no-companion   leaves the companion module out\n"
    "  --metric         the first drawing is metric\n"
    "  --drawing FILE   opens this drawing first\n"
    "  --log FILE       writes every notice of the host to this file\n"
    "Exit code: 0, 1 when something went wrong, 2 when a module could not be loaded.\n";

constexpr const wchar_t* kGreeting =
    L"\nType a command, such as LINE. %show commands lists them all, and %help lists the directives,\n"
    L"which stand for the mouse and show what was drawn. Esc or Ctrl-C cancels; QUIT ends.\n";

// A stop by signal also ends in 1, because runInput then returns false. The value 2 is returned
// before any drawing is opened.
enum ExitCode { kDone = 0, kFailed = 1, kNoModule = 2 };

// What the command line asked for. An empty problem means that it can be carried out; main checks
// this before it calls run.
struct Arguments {
    XoHostOptions host;
    std::vector<std::wstring> drawings;
    std::string log;
    std::vector<std::string> scripts;
    std::string problem;
    bool wantsHelp = false;
};

bool isDrawingName(const std::wstring& path) {
    return xoEqualNoCase(XoPath::extension(path), L".dwg") || xoEqualNoCase(XoPath::extension(path), L".dxf");
}

// Prints nothing itself and leaves the first mistake in problem for main to report. Drawings keep
// their order on the command line, whether they follow --drawing or stand alone.
Arguments parse(int count, char** texts) {
    Arguments arguments;
    bool hasCompanion = true;
    for (int i = 1; i < count && arguments.problem.empty(); ++i) {
        const std::string text = texts[i];
        // Steps i forward, so that the loop does not see the value as an argument. The next word
        // is taken whatever it looks like: "--log --metric" names a log file "--metric". At the
        // end of the line it sets problem, which ends the loop.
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
            arguments.drawings.push_back(xoFromUtf8(value()));
        else if (text == "--log")
            arguments.log = value();
        else if (text == "--help")
            arguments.wantsHelp = true;
        else if (text.starts_with("--"))
            arguments.problem = "Unknown option " + text;
        else if (isDrawingName(xoFromUtf8(text)))
            arguments.drawings.push_back(xoFromUtf8(text));
        else
            arguments.scripts.push_back(text);
    }
    // Decided after the loop, so that the order of options does not matter. A single --module
    // replaces both default modules and the companion, and --no-companion then has no effect.
    if (arguments.host.modules.empty()) {
        arguments.host.modules = {L"ZelBase.vrk", L"ZelCore.qpo"};
        if (hasCompanion)
            arguments.host.lateModule = L"ZelCompanion.qpo";
    }
    return arguments;
}

// Reads nothing, since what is read from a pipe is gone. A folder can be opened like a file.
bool isReadable(const std::string& script) {
    // With an error code is_directory does not throw; when it fails it returns false, and the
    // result of access decides.
    std::error_code ignored;
    return access(script.c_str(), R_OK) == 0 && !std::filesystem::is_directory(script, ignored);
}

void runScript(ScriptReader& reader, const std::string& path) {
    // Owns the file and closes it on every way out, also when the reader throws. It is declared
    // before the LineSource, which gets only the descriptor, and so outlives it.
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "r"), &std::fclose);
    if (!file)
        throw std::runtime_error("Cannot read the script " + path);
    LineSource script(fileno(file.get()));
    reader.run(script, xoFromUtf8(path));
    reader.leaveRest(script);
}

void runStandardInput(ScriptReader& reader) {
    // The greeting is printed only at a terminal, so that it does not mix with the output when
    // input is piped in.
    if (isatty(STDIN_FILENO)) {
        Terminal terminal(STDIN_FILENO);
        xoutPrint(kGreeting);
        reader.run(terminal, L"input");
    } else {
        LineSource pipe(STDIN_FILENO);
        reader.run(pipe, L"input");
    }
}

// One reader serves all the scripts and then standard input, so a failure in any of them still
// shows in the result at the end.
bool runInput(XoHostSession& session, const std::vector<std::string>& scripts) {
    ScriptReader reader(session);
    for (const std::string& script : scripts)
        runScript(reader, script);
    if (!session.hasQuit())
        runStandardInput(reader);
    // Asked again, because standard input may have ended the session by now. Only input that ran
    // out without quitting gets the warning.
    if (!session.hasQuit())
        ScriptReader::warnOfUnsavedChanges(L"The input has ended, so they are discarded.");
    xoutPrint(L"\n");
    return !reader.hasFailed() && !Signals::isStopRequested();
}

bool openFirstDrawings(XoHostSession& session, const Arguments& arguments) {
    // The metric option matters only here, where no drawing was named and a new one is started.
    if (arguments.drawings.empty())
        return session.newDocument(arguments.host.metric) != nullptr;
    // Stops at the first drawing that can't be opened; those after it are not tried.
    return std::all_of(arguments.drawings.begin(), arguments.drawings.end(),
                       [&](const std::wstring& path) { return session.openDocument(path.c_str()) != nullptr; });
}

int run(Arguments& arguments) {
    std::optional<TemporaryHome> temporary;  // The session ends first.
    // With --home the optional stays empty, so no temporary folder is made or removed.
    if (arguments.host.home.empty())
        arguments.host.home = temporary.emplace().path();
    // Has to be set before the session is built from these options.
    arguments.host.echoOutput = true;
    Signals::install();
    xoedSetGuidance(true);
    XoUiScript::instance().setListener([](const std::wstring& line) { xoutPrint(L"\n" + line); });
    XoHostSession session(arguments.host);
    if (!session.failedModule().empty())
        return kNoModule;
    if (!openFirstDrawings(session, arguments))
        return kFailed;
    // The result is kept rather than returned at once, so that the log is written after failed
    // input too. It is not written when a module or a first drawing fails, since those return
    // earlier.
    const bool isWell = runInput(session, arguments.scripts);
    if (!arguments.log.empty()) {
        std::ofstream log(arguments.log);
        for (const std::wstring& line : session.events().lines())
            log << xoToUtf8(line) << "\n";
        // Also catches a file that could not be opened: the stream is then in a failed state, and
        // so is what flush returns.
        if (!log.flush()) {
            std::cerr << "Cannot write " << arguments.log << "\n";
            return kFailed;
        }
    }
    return isWell ? kDone : kFailed;
}

// If a standard stream is closed, the next file that is opened gets its number, and messages are written into it.
void openStandardStreams() {
    // Since open takes the lowest free number, gaps among 0 to 2 are filled first. If only 1 is
    // closed, the first open gives 1 and stays, the second gives 3, which ends the loop and is
    // closed again. If open fails, stream is -1 and close merely returns an error.
    int stream = 0;
    while (stream >= 0 && stream <= STDERR_FILENO)
        stream = open("/dev/null", O_RDWR);
    close(stream);
}

}  // namespace

int main(int count, char** texts) {
    // Must come before anything else opens a file.
    openStandardStreams();
    // Sets only the character type, so that numbers keep the C locale's decimal point.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    Arguments arguments = parse(count, texts);
    // Help wins over a problem found after it, but parsing stops at a problem, so a --help behind
    // a wrong option is not seen.
    if (arguments.wantsHelp) {
        std::cout << kUsage;
        return kDone;
    }
    // Checked before the session starts, so that a mistyped name does not surface after earlier
    // scripts have already run.
    for (const std::string& script : arguments.scripts)
        if (!isReadable(script))
            arguments.problem = "Cannot read the script " + script;
    if (!arguments.problem.empty()) {
        std::cerr << arguments.problem << "\n" << kUsage;
        return kFailed;
    }

    // Catching here makes sure that the stack is unwound, so that the session and the temporary
    // home are destroyed before the exit.
    try {
        const int exitCode = run(arguments);
        // Output may still sit in the buffer, so a full disk can show up only at this flush;
        // ferror tells of writes that failed earlier. Either one replaces the exit code, even a 0.
        if (std::fflush(stdout) == 0 && !std::ferror(stdout))
            return exitCode;
        std::cerr << "Cannot write the output\n";
        return kFailed;
    } catch (const std::exception& problem) {
        std::cerr << "\n" << problem.what() << "\n";
        return kFailed;
    }
}
