#include "system/process/Shell.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include "system/files/File.h"
#include "system/files/Path.h"
#include "system/process/Output.h"
#include "system/process/Settings.h"

extern char** environ;

namespace {

struct State {
    std::vector<std::wstring> log;
    std::deque<int> scriptedResults;
    std::vector<pid_t> running;
};

State& state() {
    static State instance;
    return instance;
}

// Logs the request. Returns the result that answerNext supplied for it; nullopt if it has to be carried out.
std::optional<int> takeScriptedResult(const std::wstring& request) {
    state().log.push_back(request);
    if (state().scriptedResults.empty())
        return std::nullopt;
    const int scripted = state().scriptedResults.front();
    state().scriptedResults.pop_front();
    return scripted;
}

// Returns whether the text begins with a scheme such as "https:". A single letter is a drive.
bool isAddress(std::wstring_view text) {
    const size_t colon = text.find(L':');
    return colon != std::wstring_view::npos && colon > 1 && text.find_first_of(L"/\\ ") > colon;
}

std::vector<std::string> words(std::wstring_view command) {
    std::vector<std::string> result;
    std::wstring word;
    bool isQuoted = false, isWord = false;
    for (const wchar_t c : std::wstring(command) + L' ') {
        if (c == L'"') {
            isQuoted = !isQuoted;
            isWord = true;
        } else if (c == L' ' && !isQuoted) {
            if (isWord)
                result.push_back(xoToUtf8(word));
            word.clear();
            isWord = false;
        } else {
            word += c;
            isWord = true;
        }
    }
    return result;
}

int run(std::vector<std::string> arguments) {
    std::erase_if(state().running, [](pid_t child) { return waitpid(child, nullptr, WNOHANG) != 0; });
    if (arguments.empty())
        return XoShell::NoProgram;
    std::vector<char*> pointers;
    for (std::string& argument : arguments)
        pointers.push_back(argument.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;  // the program must not use the session's input and output
    posix_spawn_file_actions_init(&actions);
    for (const int descriptor : {0, 1, 2})
        posix_spawn_file_actions_addopen(&actions, descriptor, "/dev/null", O_RDWR, 0);
    pid_t child = 0;
    const int error = posix_spawnp(&child, pointers[0], &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error)
        return XoShell::NotFound;
    state().running.push_back(child);
    return XoShell::Done;
}

}  // namespace

int XoShell::open(std::wstring_view path, std::wstring_view verb, int show) {
    if (const auto scripted = takeScriptedResult(xoFormat(L"%s \"%s\" %d", verb, path, show)))
        return *scripted;
    std::vector<std::string> arguments = words(xoFromUtf8(xoSettings().opener));
    if (arguments.empty())
        return NoProgram;
    if (!isAddress(path) && !XoFile::exists(path))
        return NotFound;
    arguments.push_back(isAddress(path) ? xoToUtf8(path) : XoPath::real(path));
    return run(std::move(arguments));
}

int XoShell::start(std::wstring_view command, std::wstring_view argument, int show) {
    if (const auto scripted = takeScriptedResult(xoFormat(L"start %s \"%s\" %d", command, argument, show)))
        return *scripted;
    std::vector<std::string> arguments = words(command);
    arguments.push_back(xoToUtf8(argument));
    return run(std::move(arguments));
}

void XoShell::help(std::wstring_view file, std::wstring_view topic, int command) {
    const std::wstring request = xoFormat(L"help \"%s\" \"%s\" %d", file, topic, command);
    state().log.push_back(request);
    xoutPrint(L"\n" + request + L"\n");
}

std::unique_ptr<XoIcon> XoShell::fileIcon(std::wstring_view path) {
    if (!XoFile::exists(path))
        return nullptr;
    const size_t kind = std::hash<std::wstring>()(xoLower(XoPath::extension(path)));
    return std::make_unique<XoIcon>(XoImage(32, 32, 0xFF000000 | static_cast<uint32_t>(kind & 0xFFFFFF)));
}

void XoShell::answerNext(int result) {
    state().scriptedResults.push_back(result);
}

const std::vector<std::wstring>& XoShell::log() {
    return state().log;
}
