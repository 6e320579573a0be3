// Linked lists of typed values. System variables, LISP, xrecords, selection filters and commands that code starts all
// exchange their data in this form.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "host/db/EntityName.h"

namespace XoRb {  // type codes of the host; the group codes of drawings are below 2000
enum : int16_t {
    None = 5000,  // also ends a list of arguments
    Real = 5001,
    Point2d = 5002,
    Short = 5003,
    Angle = 5004,
    Text = 5005,
    EntityName = 5006,
    SelectionSet = 5007,
    Orientation = 5008,
    Point3d = 5009,
    Long = 5010,  // stored in 64 bits
    ListBegin = 5016,
    ListEnd = 5017,
    Dot = 5018,
    Nil = 5019,
    True = 5021,
};
}

namespace XoResult {  // returned by the host's input, variable and LISP functions
enum : int {
    Normal = 5100,
    None = 5000,
    Modeless = 5027,
    Error = -5001,
    Cancel = -5002,
    Rejected = -5003,
    Keyword = -5005,
};
}

enum class XoResbufKind { None, Text, Point, Real, Int16, Int32, Int64, Bytes, Name };

// Returns which member of a resbuf stores the value of a type code; None for unknown codes and codes without a value.
XoResbufKind xoutKindOf(int type);

// One value of a list. `type` determines which member holds it (see xoutKindOf). Copying a resbuf copies the pointer
// `next`, not the rest of the list.
struct resbuf {
    resbuf* next = nullptr;
    int16_t type = XoRb::None;
    int16_t int16 = 0;
    int64_t int64 = 0;  // kinds Int32 and Int64
    double real = 0;
    std::array<double, 3> point = {};
    std::wstring text;
    std::vector<uint8_t> bytes;
    XoDbEntityName name = {};
};

resbuf* xoutNewRb(int type);    // freed with its chain by xoutRelRb
void xoutRelRb(resbuf* chain);  // frees the whole chain; null is allowed
resbuf* xoutCopyRb(const resbuf* chain);
bool xoutEqualRb(const resbuf* a, const resbuf* b);  // whole chains: same types, same values

wchar_t* xoutNewString(const wchar_t* text);  // a copy, freed by xoutDelString; null for null
void xoutDelString(wchar_t* text);

struct XoResbufRelease {
    void operator()(resbuf* chain) const { xoutRelRb(chain); }
};
using XoResbufPtr = std::unique_ptr<resbuf, XoResbufRelease>;  // owns a whole chain

// One argument of xoutBuildList: a type code or a value.
class XoListArgument {
public:
    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T> XoListArgument(T value)
        : m_integer(static_cast<int64_t>(value)), m_real(static_cast<double>(m_integer)) {}
    XoListArgument(double value) : m_integer(static_cast<int64_t>(value)), m_real(value) {}
    XoListArgument(const wchar_t* text) : m_text(text ? text : L"") {}
    XoListArgument(const std::wstring& text) : m_text(text) {}
    XoListArgument(const XoDbEntityName& name) : m_name(name) {}
    XoListArgument(const std::array<double, 3>& point) : m_point(point) {}
    template <class Point>
    requires requires(const Point& p) { p.x + p.y; }
    XoListArgument(const Point& p) : m_point{p.x, p.y, 0} {
        if constexpr (requires { p.z; })
            m_point[2] = p.z;
    }

private:
    friend resbuf* xoutBuildListFrom(std::initializer_list<XoListArgument>);
    int64_t m_integer = 0;
    double m_real = 0;
    std::wstring m_text;
    XoDbEntityName m_name = {};
    std::array<double, 3> m_point = {};
};
resbuf* xoutBuildListFrom(std::initializer_list<XoListArgument> arguments);

// Builds a list from pairs of type code and value; codes without a value stand alone. A code of 0 or 5000 ends the
// list:
//   xoutBuildList(XoRb::Text, L"_LINE", XoRb::Point3d, start, XoRb::ListEnd, 0)
// Returns null for an empty list. The caller frees the list.
template <class... Args>
resbuf* xoutBuildList(const Args&... arguments) {
    return xoutBuildListFrom({XoListArgument(arguments)...});
}
template <class... Args>
resbuf* buildlist(const Args&... arguments) {
    return xoutBuildListFrom({XoListArgument(arguments)...});
}
