// The running host. Programs, scripts and tests control it through this class.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/ap/DocumentManager.h"
#include "host/ap/EventLog.h"

class XoEdInputToken;

struct XoHostOptions {
    // The folder for settings and drives. If empty, a temporary folder is created and finally removed. The constructor
    // of XoHostSession throws if the folder can't be created.
    std::wstring home;
    std::vector<std::wstring> modules;  // loaded at the start, in this order
    std::wstring lateModule;            // loaded after the host's late commands; empty for none
    bool metric = false;
    bool echoOutput = false;  // also writes the output to standard output
};

class XoHostSession {  // one per process
public:
    explicit XoHostSession(const XoHostOptions& options = {});
    XoHostSession(const XoHostSession&) = delete;
    XoHostSession& operator=(const XoHostSession&) = delete;
    ~XoHostSession();  // closes the documents without saving and unloads the modules in reverse order

    // The first module that could not be loaded; empty if there is none.
    const std::wstring& failedModule() const;

    Volo::ErrorStatus load(const wchar_t* file);
    Volo::ErrorStatus unload(const wchar_t* file);
    XoApDocument* newDocument(bool metric = false);                          // null on failure
    XoApDocument* openDocument(const wchar_t* path, bool readOnly = false);  // null on failure
    Volo::ErrorStatus closeDocument(XoApDocument* document, bool save = false);

    void type(std::wstring_view text);        // queues text; a line break is Enter
    void feed(XoEdInputToken token);          // queues any other input
    void check(std::function<void()> probe);  // called when the queue reaches it, without answering a prompt
    void run();                               // returns when the queue is empty and no command is running
    bool hasQuit() const;                     // whether the user has ended the session

    void defineCommand(const wchar_t* globalName, int flags, std::function<void()> handler);  // in the group "TEST"
    void advance(int milliseconds);  // moves the clock and fires timers

    std::wstring output();  // everything printed since the last call
    XoEventLog& events();
    const std::wstring& home() const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

XoHostSession* xoapHostSession();  // null if there is none
