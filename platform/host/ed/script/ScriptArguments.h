// The words that follow the name of a directive, and what a directive needs to work on the current drawing.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"

class XoApDocument;
class XoDbDatabase;
class XoDbEntity;
struct XoEdCursorPoint;

// Thrown by a directive that cannot be carried out. The script reader prints the problem and the script fails.
struct XoScriptError {
    std::wstring problem;
};

// Words are separated by blanks; double quotes keep blanks inside a word. Indices count from 0. The accessors throw
// XoScriptError if the word is missing or malformed.
class XoScriptArguments {
public:
    explicit XoScriptArguments(std::wstring text);

    const std::wstring& text() const { return m_text; }  // All of it, as written.
    size_t count() const { return m_words.size(); }
    XoScriptArguments withoutFirst() const;

    const std::wstring& word(size_t index) const;
    std::wstring optionalWord(size_t index) const;  // Returns an empty text if it is missing.
    // Returns the value of the word "NAME=VALUE", wherever it stands.
    std::optional<std::wstring> option(std::wstring_view name) const;
    std::pair<std::wstring, std::wstring> assignment(size_t index) const;  // "NAME=VALUE"
    bool isOn(size_t index) const;                                         // "on" or "off"
    int64_t integer(size_t index) const;
    double real(size_t index) const;

    // "x,y" lies in the plane of the current UCS, "x,y,z" in the world.
    XoGePoint3d point(size_t index) const;
    XoEdCursorPoint cursorPoint(size_t index) const;
    XoGeVector3d direction(size_t index) const;  // "x,y,z", not all zero

    // A hexadecimal handle of the current drawing; or "last" for the newest entity of the current space, "last-1" for
    // the one before it, and so on.
    XoDbObjectId object(size_t index) const;
    XoDbObjectIdArray objects(size_t firstIndex) const;  // Up to the last word.

private:
    std::wstring m_text;
    std::vector<std::wstring> m_words;
};

// All of these throw XoScriptError on failure.
void xoScriptRequire(Volo::ErrorStatus status);
XoApDocument& xoScriptDocument();  // The current one.
XoDbDatabase& xoScriptDrawing();
// Runs `change` the way a command runs: with the document locked, as one undo step, and with the reactors notified.
void xoScriptChangeDrawing(const std::function<void(XoDbDatabase&)>& change);
// Appends the entity, with the properties that it has, to the current space. Call it inside xoScriptChangeDrawing.
XoDbObjectId xoScriptAppend(std::unique_ptr<XoDbEntity> entity);
