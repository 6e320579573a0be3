#include "host/rx/ResultBuffer.h"

#include <cstring>

namespace {

// The ranges of group codes in drawings.
struct KindRow {
    int first, last;
    XoResbufKind kind;
};
constexpr KindRow kGroupCodeKinds[] = {
    {0, 9, XoResbufKind::Text},        {10, 39, XoResbufKind::Point},     {40, 59, XoResbufKind::Real},
    {60, 79, XoResbufKind::Int16},     {90, 99, XoResbufKind::Int32},     {100, 102, XoResbufKind::Text},
    {140, 149, XoResbufKind::Real},    {160, 169, XoResbufKind::Int64},   {170, 179, XoResbufKind::Int16},
    {210, 210, XoResbufKind::Point},   {270, 299, XoResbufKind::Int16},   {300, 309, XoResbufKind::Text},
    {310, 319, XoResbufKind::Bytes},   {320, 329, XoResbufKind::Text},    {330, 369, XoResbufKind::Name},
    {370, 379, XoResbufKind::Int16},   {1000, 1003, XoResbufKind::Text},  {1004, 1004, XoResbufKind::Bytes},
    {1005, 1005, XoResbufKind::Text},  {1010, 1013, XoResbufKind::Point}, {1040, 1042, XoResbufKind::Real},
    {1070, 1070, XoResbufKind::Int16}, {1071, 1071, XoResbufKind::Int32},
};

constexpr struct {
    int type;
    XoResbufKind kind;
} kHostKinds[] = {
    {XoRb::Real, XoResbufKind::Real},         {XoRb::Point2d, XoResbufKind::Point},
    {XoRb::Short, XoResbufKind::Int16},       {XoRb::Angle, XoResbufKind::Real},
    {XoRb::Text, XoResbufKind::Text},         {XoRb::EntityName, XoResbufKind::Name},
    {XoRb::SelectionSet, XoResbufKind::Name}, {XoRb::Orientation, XoResbufKind::Real},
    {XoRb::Point3d, XoResbufKind::Point},     {XoRb::Long, XoResbufKind::Int32},
};

}  // namespace

XoResbufKind xoutKindOf(int type) {
    for (const KindRow& row : kGroupCodeKinds)
        if (type >= row.first && type <= row.last)
            return row.kind;
    for (const auto& row : kHostKinds)
        if (type == row.type)
            return row.kind;
    return XoResbufKind::None;
}

resbuf* xoutNewRb(int type) {
    auto* made = new resbuf;
    made->type = static_cast<int16_t>(type);
    return made;
}

void xoutRelRb(resbuf* chain) {
    while (chain) {
        resbuf* next = chain->next;
        delete chain;
        chain = next;
    }
}

resbuf* xoutCopyRb(const resbuf* chain) {
    resbuf* first = nullptr;
    resbuf** end = &first;
    for (; chain; chain = chain->next) {
        *end = new resbuf(*chain);
        (*end)->next = nullptr;
        end = &(*end)->next;
    }
    return first;
}

bool xoutEqualRb(const resbuf* a, const resbuf* b) {
    for (; a && b; a = a->next, b = b->next) {
        if (a->type != b->type)
            return false;
        bool equal = true;
        switch (xoutKindOf(a->type)) {
            case XoResbufKind::None:
                break;
            case XoResbufKind::Text:
                equal = a->text == b->text;
                break;
            case XoResbufKind::Point:
                equal = a->point == b->point;
                break;
            case XoResbufKind::Real:
                equal = a->real == b->real;
                break;
            case XoResbufKind::Int16:
                equal = a->int16 == b->int16;
                break;
            case XoResbufKind::Int32:
            case XoResbufKind::Int64:
                equal = a->int64 == b->int64;
                break;
            case XoResbufKind::Bytes:
                equal = a->bytes == b->bytes;
                break;
            case XoResbufKind::Name:
                equal = a->name == b->name;
                break;
        }
        if (!equal)
            return false;
    }
    return !a && !b;
}

wchar_t* xoutNewString(const wchar_t* text) {
    if (!text)
        return nullptr;
    const size_t size = (std::wcslen(text) + 1) * sizeof(wchar_t);
    auto* made = static_cast<wchar_t*>(std::malloc(size));
    if (made)
        std::memcpy(made, text, size);
    return made;
}

void xoutDelString(wchar_t* text) {
    std::free(text);
}

resbuf* xoutBuildListFrom(std::initializer_list<XoListArgument> arguments) {
    resbuf* first = nullptr;
    resbuf** end = &first;
    for (auto at = arguments.begin(); at != arguments.end(); ++at) {
        const int type = static_cast<int>(at->m_integer);
        if (type == 0 || type == XoRb::None)
            break;
        resbuf* made = *end = xoutNewRb(type);
        end = &made->next;
        const XoResbufKind kind = xoutKindOf(type);
        if (kind == XoResbufKind::None)
            continue;
        if (++at == arguments.end())
            break;
        switch (kind) {
            case XoResbufKind::Text:
                made->text = at->m_text;
                break;
            case XoResbufKind::Point:
                made->point = at->m_point;
                break;
            case XoResbufKind::Real:
                made->real = at->m_real;
                break;
            case XoResbufKind::Int16:
                made->int16 = static_cast<int16_t>(at->m_integer);
                break;
            case XoResbufKind::Int32:
            case XoResbufKind::Int64:
                made->int64 = at->m_integer;
                break;
            case XoResbufKind::Name:
                made->name = at->m_name;
                break;
            case XoResbufKind::Bytes:
            case XoResbufKind::None:
                break;
        }
    }
    return first;
}
