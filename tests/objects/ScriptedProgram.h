// A running program with the product's modules, which is driven by scripts.
#pragma once

#include "host/ed/script/ScriptEntries.h"
#include "system/process/Output.h"
#include "tests/support/HostTest.h"

class ScriptedProgram : public HostTest {
public:
    ScriptedProgram();
    ~ScriptedProgram() override;

    void loadModules();
    void unloadModules();  // All drawings must be closed.

    // Runs lines as the program runs a script. The test fails if one of them fails.
    void script(const std::string& lines);
    bool tryScript(const std::string& lines);         // Returns whether all of them succeeded.
    const std::string& log() const { return m_log; }  // What the last script printed.
    // Returns what "%show SUBJECT ARGUMENTS" prints.
    static XoScriptLines shown(const wchar_t* subject, const std::wstring& arguments = {});

private:
    XoOutputSink m_earlierSink;
    std::string m_log;
};

// Lists the lines that differ.
std::string changedLines(const std::string& expected, const std::string& actual);
