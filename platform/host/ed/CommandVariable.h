// Global variables that belong to the running command. Each drawing's command can wait while others run
// (CommandThreads.h), so a plain global variable that is still needed after a prompt could have been changed by a
// command of another drawing.
#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Something that must be swapped when the command of another drawing goes on.
class XoEdSwappedState {
public:
    using Restore = std::function<void()>;
    // Removes the state of the command that is going to sleep, and returns the function that restores it.
    virtual Restore putAway() = 0;

protected:
    XoEdSwappedState();
    virtual ~XoEdSwappedState();
    XoEdSwappedState(const XoEdSwappedState&) = delete;
    XoEdSwappedState& operator=(const XoEdSwappedState&) = delete;
};

// A global variable of which every sleeping command keeps its own value. For a command that starts, it has the value
// T{}.
//
//   XoEdCommandVariable<XoEdRunningDrag*> runningDrag;
//   XoEdRunningDrag* outer = std::exchange(*runningDrag, this);
template <class T>
class XoEdCommandVariable : public XoEdSwappedState {
public:
    T& operator*() { return m_value; }
    T* operator->() { return &m_value; }

    Restore putAway() override {
        auto own = std::make_shared<T>(std::exchange(m_value, T{}));
        return [this, own] { m_value = std::move(*own); };
    }

private:
    T m_value{};
};

// A temporary change to something that all drawings share, such as a system variable. It exists on the stack of the
// command that needs it, and is taken back while that command sleeps.
class XoEdTemporaryChange {
public:
    // Takes the change back and returns the function that makes it again.
    virtual XoEdSwappedState::Restore takeBack() = 0;

protected:
    XoEdTemporaryChange();
    virtual ~XoEdTemporaryChange();
    XoEdTemporaryChange(const XoEdTemporaryChange&) = delete;
    XoEdTemporaryChange& operator=(const XoEdTemporaryChange&) = delete;
};

// Gives a variable that all drawings share another value for the length of a scope.
template <class T>
class XoEdTemporaryValue : public XoEdTemporaryChange {
public:
    XoEdTemporaryValue(T& variable, T value)
        : m_variable(variable), m_former(std::exchange(variable, std::move(value))) {}
    ~XoEdTemporaryValue() override { m_variable = std::move(m_former); }

    XoEdSwappedState::Restore takeBack() override {
        return [this, own = std::exchange(m_variable, m_former)] { m_former = std::exchange(m_variable, own); };
    }

private:
    T& m_variable;
    T m_former;
};

// Puts the state of the calling command away until it is destroyed.
class XoEdStatePutAway {
public:
    XoEdStatePutAway();
    ~XoEdStatePutAway();
    XoEdStatePutAway(const XoEdStatePutAway&) = delete;
    XoEdStatePutAway& operator=(const XoEdStatePutAway&) = delete;

private:
    std::vector<XoEdSwappedState::Restore> m_restores;
};
