// The words that follow the name of a directive, and what a directive needs to work on the current drawing.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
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

// Words are separated by blanks. Double quotes around a word, or around the value in NAME="VALUE", keep blanks inside
// it; elsewhere a double quote is a character like any other, as in 5'-3". Indices count from 0. The accessors throw
// XoScriptError if the word is missing or malformed.
class XoScriptArguments {
public:
    explicit XoScriptArguments(std::wstring text);

    const std::wstring& text() const { return m_text; }  // All of it, as written.
    size_t count() const { return m_words.size(); }
    XoScriptArguments withoutFirst() const;

    const std::wstring& word(size_t index) const;
    std::wstring optionalWord(size_t index) const;  // Returns an empty text if it is missing.
    // All words from this one on, as written, for the last argument of a directive that may contain blanks.
    std::wstring rest(size_t firstIndex) const;
    // The fields "NAME=VALUE" from this word on, in their order. A value goes on until the next word with an equals
    // sign.
    std::vector<std::pair<std::wstring, std::wstring>> fields(size_t firstIndex) const;
    bool isOn(size_t index) const;  // "on" or "off"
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
    struct Word {
        std::wstring text;      // without the quotes around it
        size_t begin, end = 0;  // in m_text, with the quotes
    };
    static std::vector<Word> split(const std::wstring& text);
    std::wstring asWritten(size_t firstIndex, size_t endIndex) const;

    std::wstring m_text;
    std::vector<Word> m_words;
};

// All of these throw XoScriptError on failure.
void xoScriptRequire(Volo::ErrorStatus status);
XoApDocument& xoScriptDocument();  // The current one.
XoDbDatabase& xoScriptDrawing();
// Runs `change` the way a command runs: with the document locked, as one undo step, and with the reactors notified.
void xoScriptChangeDrawing(const std::function<void(XoDbDatabase&)>& change);
// Appends the entity, with the properties that it has, to the current space. Call it inside xoScriptChangeDrawing.
XoDbObjectId xoScriptAppend(std::unique_ptr<XoDbEntity> entity);
