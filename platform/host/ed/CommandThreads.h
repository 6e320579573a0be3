// Lets the command of each drawing wait on its own.
//
// While the user works in another drawing, a prompt sleeps with its whole call stack, and the main loop goes on in
// another thread. Only one thread runs at any time: control passes from one to another only inside the functions below.
// So no other code needs locks, and there is no second thread as long as nothing waits in another drawing. Global
// variables that a command still needs after a prompt are declared as in CommandVariable.h.
#pragma once

#include <csignal>
#include <exception>
#include <functional>
#include <list>
#include <memory>
#include <semaphore>
#include <thread>
#include <vector>

class XoApDocument;

class XoEdCommandThreads {
public:
    static XoEdCommandThreads& instance();

    // Declares that a command runs or a prompt waits in the document, for as long as the object exists.
    class Work {
    public:
        explicit Work(const XoApDocument* document);
        ~Work();
        Work(const Work&) = delete;
        Work& operator=(const Work&) = delete;

    private:
        friend class XoEdCommandThreads;
        const XoApDocument* m_document;
        std::thread::id m_thread;
    };

    // Lets the user work in other drawings until `isReady` returns true or mustCancel() does. Called by prompts.
    void sleepUntil(const std::function<bool()>& isReady);
    // Whether the commands of this thread are being ended, so that every prompt must return as if the user pressed Esc.
    bool mustCancel() const;

    // Cancels the commands and prompts that wait in the document, or for null in all documents, until none is left.
    // Returns false if some remain because this call is made by one of them.
    bool endWork(const XoApDocument* document);
    bool canEndWork(const XoApDocument* document) const;  // Whether endWork would return true.
    bool hasWorkOnOtherThreads() const;

    bool isOtherReady() const { return firstReady(); }  // Whether keepsLoop would pass control on.
    // The main loop calls this before each step. If a command can go on in another thread, such as the one that waits
    // in the active drawing, that thread gets control. Returns false if this thread must then leave the loop.
    bool keepsLoop();

private:
    using Signal = std::binary_semaphore;
    struct Sleeper;
    enum class Turn { First, Last };  // Among the sleeping threads that are ready.
    // A call of endWork that has not returned.
    struct Ending {
        const XoApDocument* document;
        std::vector<std::thread::id> callers;  // Of this call and of those that wait for it.
        bool concerns(const Work& work) const;
    };

    XoEdCommandThreads() = default;
    bool isLeft(const Ending& ending) const;
    bool isEnding(std::thread::id thread) const;
    Ending endingFromHere(const XoApDocument* document) const;
    Sleeper* firstReady() const;
    void sleep(const std::function<bool()>& isReady, Turn turn);
    std::shared_ptr<Signal> startLoop(const sigset_t& signals);  // The new thread waits for the result.
    void runLoop();
    void joinFinished();

    std::vector<const Work*> m_work;
    std::vector<Sleeper*> m_sleepers;  // The last one that is ready goes on first.
    std::vector<const Ending*> m_endings;
    std::list<std::thread> m_loops;  // All threads but the first.
    std::thread::id m_finished;      // One of them that is about to exit.
    std::exception_ptr m_failure;    // An exception that ended one of them.
    bool m_hasSwitched = false;      // Since the last step of the main loop.
};
