// The input functions: each asks one question and answers an XoResult. Points are in the current UCS.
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
// Holds for the next input function only. What the first three bits refuse is asked again.
int xoedInitGet(int flags, const wchar_t* keywords);

// `base` may be null. An allowed Enter answers None and leaves `out` alone.
int xoedGetPoint(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out);
int xoedGetCorner(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out);
int xoedGetDist(const XoGePoint3d* base, const wchar_t* prompt, double& out);    // typed, or between two points
int xoedGetOrient(const XoGePoint3d* base, const wchar_t* prompt, double& out);  // radians from the UCS X axis
int xoedGetReal(const wchar_t* prompt, double& out);
int xoedGetShort(const wchar_t* prompt, int32_t& out);

// Texts are cut at `size` - 1 characters.
int xoedGetKword(const wchar_t* prompt, std::wstring& out, size_t size = 512);  // the global name; Normal, not Keyword
int xoedGetString(bool blanks, const wchar_t* prompt, std::wstring& out, size_t size = 512);  // Enter: an empty text
// The global name of the keyword that the last input function answered with Keyword.
int xoedGetInput(std::wstring& out, size_t size = 512);

// Both answer Error for a miss, with "ERRORNUMBER" 1, and for Enter, with 52. A typed "L" is the last entity.
// `preview` has no effect.
int xoedEntSel(const wchar_t* prompt, XoDbEntityName& entity, XoGePoint3d& point, XoRxObject* preview = nullptr);
// The innermost entity, with the names of the references around it, innermost first; null without any. The caller frees
// the list. Through viewports the layout viewport is its last name.
int xoedNEntSelPEx(const wchar_t* prompt, XoDbEntityName& entity, XoGePoint3d& point, int pickFlag,
                   XoGeMatrix3d& blockToWorld, resbuf*& containers, bool throughViewports, int64_t& marker);

enum class XoEdPromptResult { Normal, Keyword, Other };

// A question with keywords; Enter picks the default one.
class XoEdPrompt {
public:
    void setMessageAndKeywords(const wchar_t* message, const wchar_t* keywords);
    void setDefaultKeyword(const wchar_t* keyword);  // without one an answer is needed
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
