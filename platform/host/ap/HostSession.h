// The running host: everything that a user or a script can do with it, a test can do here.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/ap/DocumentManager.h"
#include "host/ap/EventLog.h"

class XoEdInputToken;

struct XoHostOptions {
    // Folder for settings and drives; empty: a new temporary one, removed at the end. One that can't be made throws.
    std::wstring home;
    std::vector<std::wstring> modules;  // loaded at the start, in this order
    std::wstring lateModule;            // loaded after the host's late commands; empty for none
    bool metric = false;
    bool echoOutput = false;  // also to standard output
};

class XoHostSession {  // one per process
public:
    explicit XoHostSession(const XoHostOptions& options = {});
    XoHostSession(const XoHostSession&) = delete;
    XoHostSession& operator=(const XoHostSession&) = delete;
    ~XoHostSession();  // closes the documents without saving and unloads the modules in reverse order

    // The first module that did not load; empty when all did.
    const std::wstring& failedModule() const;

    Volo::ErrorStatus load(const wchar_t* file);
    Volo::ErrorStatus unload(const wchar_t* file);
    XoApDocument* newDocument(bool metric = false);                          // null when it failed
    XoApDocument* openDocument(const wchar_t* path, bool readOnly = false);  // null when it failed
    Volo::ErrorStatus closeDocument(XoApDocument* document, bool save = false);

    void type(std::wstring_view text);        // queues text; a line break is Enter
    void feed(XoEdInputToken token);          // queues any other input
    void check(std::function<void()> probe);  // runs when the queue gets there; answers no prompt
    void run();                               // until the input is used up and nothing runs
    bool hasQuit() const;                     // the user ended the session

    void defineCommand(const wchar_t* globalName, int flags, std::function<void()> handler);  // in the group "TEST"
    void advance(int milliseconds);  // moves the clock and fires timers

    std::wstring output();  // everything printed since the last call
    XoEventLog& events();
    const std::wstring& home() const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

XoHostSession* xoapHostSession();  // null while none runs
