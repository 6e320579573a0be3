// Services for code that works on drawings: the working database, folders, product names and progress meters.
#pragma once

#include <memory>
#include <string>
#include <vector>

class CWnd;
class XoDbDatabase;

// The progress of a long operation. It is not displayed, but can be read.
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
    void setWorkingDatabase(XoDbDatabase* database);  // can be one without a document, or null
    CWnd* mainWindow() const;                         // never null
    bool isBackground() const { return false; }       // true if the host runs without a user
    std::wstring tempFolder() const;
    std::wstring documentsFolder() const;
    const wchar_t* productText(bool withEdition) const;
    const wchar_t* machineProductKey() const;  // the host's branch of the registry tree
    std::unique_ptr<XoApProgressMeter> newProgressMeter() const { return std::make_unique<XoApProgressMeter>(); }
};

XoDbHostApplicationServices* xodbHostApplicationServices();

// Searches a file under the given name, then in the folder of the current drawing, then in the folders of the variable
// "VOLOPREFIX". Returns its full path, or an empty text if it isn't found.
std::wstring xoapFindFile(const std::wstring& name);
// The same for other modules. Returns XoResult::Normal, or XoResult::Error if the file isn't found or its path doesn't
// fit.
int xoedFindFile(const wchar_t* name, wchar_t* found, size_t size = 260);
// Only searches the folders of "VOLOPREFIX" and those below them. Never finds a name such as "../a.dwg".
std::wstring xoapFindSupportFile(const std::wstring& name);
