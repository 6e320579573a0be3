// What the host offers to code that works on drawings: the working database, folders, names, progress.
#pragma once

#include <memory>
#include <string>
#include <vector>

class CWnd;
class XoDbDatabase;

// How far a long operation is. Nothing is drawn; what it was told can be read back.
class XoApProgressMeter {
public:
    void start(const wchar_t* text) { m_text = text ? text : L"", m_position = 0, m_running = true; }
    void setLimit(int limit) { m_limit = limit; }
    void step(int count = 1) { m_position += count; }
    void stop() { m_running = false; }

    const wchar_t* text() const { return m_text.c_str(); }
    int limit() const { return m_limit; }
    int position() const { return m_position; }
    bool isRunning() const { return m_running; }

private:
    std::wstring m_text;
    int m_limit = 100, m_position = 0;
    bool m_running = false;
};

class XoDbHostApplicationServices {
public:
    XoDbDatabase* workingDatabase() const;
    void setWorkingDatabase(XoDbDatabase* database);  // also one without a document; null for none
    std::vector<XoDbDatabase*> allDatabases() const;  // in order of making
    CWnd* mainWindow() const;                         // always there
    bool isBackground() const { return false; }       // true would mean that there is no user to ask
    std::wstring tempFolder() const;
    std::wstring documentsFolder() const;
    const wchar_t* productText(bool withEdition) const;
    const wchar_t* machineProductKey() const;  // the host's branch of the registry tree
    std::unique_ptr<XoApProgressMeter> newProgressMeter() const { return std::make_unique<XoApProgressMeter>(); }
};

XoDbHostApplicationServices* xodbHostApplicationServices();

// Finds a file as it is named, else beside the current drawing, else in the folders of "VOLOPREFIX". Normal, or Error
// when there is none or its full path does not fit.
int xoedFindFile(const wchar_t* name, wchar_t* found, size_t size = 260);
