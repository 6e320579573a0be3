// The registry through which the program and modules add to the script language (see docs/scripts.md).
//
// An entry is registered for as long as it exists, so a file adds one by defining a static object. It needs no
// declaration anywhere else, and it is removed when its library is unloaded:
//
//   void addWall(const XoScriptArguments& arguments) {
//       auto wall = makeWall(arguments.point(0), arguments.point(1));
//       xoScriptChangeDrawing([&](XoDbDatabase&) { xoScriptAppend(std::move(wall)); });
//   }
//   const XoScriptDirective kWall(L"wall START END", L"Draws a wall.", &addWall);
//
//   void describeWall(const ZelDbWall& wall, XoScriptLines& lines) {
//       lines.push_back(L"width " + xoScriptNumber(wall.width()));
//   }
//   const XoScriptObjectLines kWallLines(L"walls: width", &describeWall);
//
// The functions report a mistake by throwing XoScriptError, which fails the script at that line.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "host/db/Object.h"
#include "host/ed/script/ScriptArguments.h"
#include "host/ed/script/ScriptText.h"

// What directives and subjects have in common. The first word of the usage is the name.
class XoScriptEntry {
public:
    XoScriptEntry(const wchar_t* usage, const wchar_t* help) : m_usage(usage), m_help(help) {}
    XoScriptEntry(const XoScriptEntry&) = delete;
    XoScriptEntry& operator=(const XoScriptEntry&) = delete;

    std::wstring_view name() const { return m_usage.substr(0, m_usage.find(L' ')); }
    std::wstring_view usage() const { return m_usage; }
    std::wstring_view help() const { return m_help; }

private:
    std::wstring_view m_usage, m_help;
};

// A line "%NAME ARGUMENTS".
class XoScriptDirective : public XoScriptEntry {
public:
    using Action = std::function<void(const XoScriptArguments&)>;
    enum class Timing {
        // Runs when all earlier input is used up: inside a waiting prompt, or else in the application context, where it
        // may close documents and unload modules.
        InTurn,
        // Runs at the same point, but always directly. For actions that only feed the input queue.
        Input,
        // Runs as soon as the line is read, because commands look ahead for this input (Esc and Tab).
        LookAhead
    };

    XoScriptDirective(const wchar_t* usage, const wchar_t* help, Action action, Timing timing = Timing::InTurn);
    ~XoScriptDirective();

    static const std::vector<const XoScriptDirective*>& all();
    static const XoScriptDirective* find(std::wstring_view name);  // Returns null for an unknown name.

    Timing timing() const { return m_timing; }
    void run(const XoScriptArguments& arguments) const { m_action(arguments); }

private:
    Action m_action;
    Timing m_timing;
};

// A line "%show NAME ARGUMENTS". Several entries may share a name; each appends its lines.
class XoScriptSubject : public XoScriptEntry {
public:
    using Describe = void (*)(const XoScriptArguments&, XoScriptLines&);

    XoScriptSubject(const wchar_t* usage, const wchar_t* help, Describe describe);
    ~XoScriptSubject();

    static const std::vector<const XoScriptSubject*>& all();
    static XoScriptLines linesOf(std::wstring_view name, const XoScriptArguments& arguments);

private:
    Describe m_describe;
};

// Lines of "%show object" for the objects of one class and its subclasses. The object is open for read.
class XoScriptObjectLines {
public:
    template <class Object>
    XoScriptObjectLines(const wchar_t* help, void (*describe)(const Object&, XoScriptLines&))
        : m_help(help), m_describe([describe](const XoDbObject& object, XoScriptLines& lines) {
              if (const auto* const match = xoCast<Object>(&object))
                  describe(*match, lines);
          }) {
        enter();
    }
    ~XoScriptObjectLines();
    XoScriptObjectLines(const XoScriptObjectLines&) = delete;
    XoScriptObjectLines& operator=(const XoScriptObjectLines&) = delete;

    static const std::vector<const XoScriptObjectLines*>& all();
    static XoScriptLines linesOf(const XoDbObject& object);  // In the order in which the libraries were loaded.

    std::wstring_view help() const { return m_help; }

private:
    void enter();

    std::wstring_view m_help;
    std::function<void(const XoDbObject&, XoScriptLines&)> m_describe;
};
