// The input functions. Each one prompts the user for a value and returns an XoResult. Points are in the current UCS.
#pragma once

#include <cstdint>
#include <string>

#include "host/db/EntityName.h"
#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ResultBuffer.h"

class XoRxObject;

namespace XoInit {
enum : int { NoEmpty = 1, NoZero = 2, NoNegative = 4, NoLimits = 8, Dashed = 32 };
}
// Sets options and keywords for the next input function only. It repeats its prompt after input that NoEmpty, NoZero or
// NoNegative forbids.
int xoedInitGet(int flags, const wchar_t* keywords);

// `base` can be null. If the user presses Enter and that is allowed, these return None and leave `out` unchanged.
int xoedGetPoint(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out);
int xoedGetCorner(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out);
// A typed distance, or the distance between two points.
int xoedGetDist(const XoGePoint3d* base, const wchar_t* prompt, double& out);
int xoedGetOrient(const XoGePoint3d* base, const wchar_t* prompt, double& out);  // In radians from the UCS X axis.
int xoedGetReal(const wchar_t* prompt, double& out);
int xoedGetShort(const wchar_t* prompt, int32_t& out);

// Texts are truncated to `size` - 1 characters.
int xoedGetKword(const wchar_t* prompt, std::wstring& out, size_t size = 512);  // Returns Normal, with the global name.
// Enter returns an empty text.
int xoedGetString(bool blanks, const wchar_t* prompt, std::wstring& out, size_t size = 512);
// Returns the global name of the keyword after an input function has returned Keyword.
int xoedGetInput(std::wstring& out, size_t size = 512);

// Both return Error if the pick missed, with "ERRORNUMBER" 1, or if the user pressed Enter, with 52. Typing "L" picks
// the last entity. `preview` is ignored.
int xoedEntSel(const wchar_t* prompt, XoDbEntityName& entity, XoGePoint3d& point, XoRxObject* preview = nullptr);
// Picks the innermost entity. `containers` lists the block references that contain it, innermost first, or is null. If
// the pick went through a layout viewport, the viewport is last. The caller frees the list.
int xoedNEntSelPEx(const wchar_t* prompt, XoDbEntityName& entity, XoGePoint3d& point, int pickFlag,
                   XoGeMatrix3d& blockToWorld, resbuf*& containers, bool throughViewports, int64_t& marker);

enum class XoEdPromptResult { Normal, Keyword, Other };

// A prompt with keywords. Enter chooses the default keyword.
class XoEdPrompt {
public:
    void setMessageAndKeywords(const wchar_t* message, const wchar_t* keywords);
    void setDefaultKeyword(const wchar_t* keyword);  // Without a default, Enter is refused.
    const std::wstring& keyword() const { return m_keyword; }

protected:
    void prepare();

    std::wstring m_message, m_keywords, m_default, m_keyword;
};

class XoEdPromptPoint : public XoEdPrompt {
public:
    XoEdPromptResult go();
    const XoGePoint3d& point() const { return m_point; }  // UCS

private:
    XoGePoint3d m_point;
};

class XoEdPromptKeyword : public XoEdPrompt {
public:
    XoEdPromptResult go();
};
