/*
 * Runs script text through the program's own ScriptReader and keeps what is printed meanwhile. The
 * constructor puts its sink in front of the earlier one, closes the open document and loads the
 * modules; the destructor puts the earlier sink back. Scripts end up in tryScript, which empties
 * the log first, so a failure message from script shows the output of that run alone.
 */
#include "tests/objects/ScriptedProgram.h"

#include <sstream>

#include "program/ScriptReader.h"

namespace {

class TextLines : public LineSource {
public:
    explicit TextLines(const std::string& text) : LineSource(-1), m_text(text) {}
    InputLine read() override {
        std::string line;
        if (!std::getline(m_text, line))
            return {};
        return {InputLine::Kind::Text, xoFromUtf8(line)};
    }

private:
    std::istringstream m_text;
};

std::vector<std::string> linesOf(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

}  // namespace

ScriptedProgram::ScriptedProgram() {
    m_earlierSink = xoSetOutputSink([this](std::wstring_view text) {
        m_log += xoToUtf8(text);
        m_earlierSink(text);
    });
    session().closeDocument(document());
    loadModules();
}

ScriptedProgram::~ScriptedProgram() {
    xoSetOutputSink(m_earlierSink);
}

void ScriptedProgram::loadModules() {
    script("%load ZelBase.vrk\n%load ZelCore.qpo\n%load ZelCompanion.qpo");
}

void ScriptedProgram::unloadModules() {
    script("%unload ZelCompanion.qpo\n%unload ZelCore.qpo\n%unload ZelBase.vrk");
}

void ScriptedProgram::script(const std::string& lines) {
    EXPECT_TRUE(tryScript(lines)) << m_log;
}

bool ScriptedProgram::tryScript(const std::string& lines) {
    m_log.clear();
    TextLines source(lines);
    ScriptReader reader(session());
    reader.run(source, L"script");
    return !reader.hasFailed();
}

XoScriptLines ScriptedProgram::shown(const wchar_t* subject, const std::wstring& arguments) {
    return XoScriptSubject::linesOf(subject, XoScriptArguments(arguments));
}

std::string changedLines(const std::string& expected, const std::string& actual) {
    const std::vector<std::string> before = linesOf(expected), after = linesOf(actual);
    std::string text;
    // Lines are compared by position, so one inserted line makes the following ones differ too:
    // "a, b" against "a, x, b" reports b against x, and then nothing against b. A missing line
    // counts as empty, so an extra blank line at the end is not reported.
    for (size_t i = 0; i < std::max(before.size(), after.size()); ++i) {
        const std::string was = i < before.size() ? before[i] : "", is = i < after.size() ? after[i] : "";
        if (was != is)
            text += "- " + was + "\n+ " + is + "\n";
    }
    return text;
}
