// Conversions between values and the host's result buffers.
#pragma once

#include <limits>

#include "host/ge/PointsAndVectors.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

namespace Zelu {

inline bool isInt16(int value) {
    return value >= std::numeric_limits<int16_t>::min() && value <= std::numeric_limits<int16_t>::max();
}

template <class Member>
resbuf bufferWith(int16_t type, Member resbuf::*member, Member value) {
    resbuf buffer;
    buffer.type = type;
    buffer.*member = std::move(value);
    return buffer;
}
inline resbuf toBuffer(int value) {  // must fit 16 bits
    return bufferWith(XoRb::Short, &resbuf::int16, static_cast<int16_t>(value));
}
inline resbuf toBuffer(double value) {
    return bufferWith(XoRb::Real, &resbuf::real, value);
}
inline resbuf toBuffer(const wchar_t* value) {
    return bufferWith(XoRb::Text, &resbuf::text, std::wstring(value ? value : L""));
}
inline resbuf toBuffer(const XoGePoint2d& value) {
    return bufferWith(XoRb::Point2d, &resbuf::point, {value.x, value.y, 0});
}
inline resbuf toBuffer(const XoGePoint3d& value) {
    return bufferWith(XoRb::Point3d, &resbuf::point, {value.x, value.y, value.z});
}

// These return false for a buffer of another type, but 2D and 3D points are converted to each other.
template <class Value, class Member>
bool takeFrom(const resbuf& buffer, int16_t type, Member resbuf::*member, Value& value) {
    if (buffer.type == type)
        value = buffer.*member;
    return buffer.type == type;
}
inline bool fromBuffer(const resbuf& buffer, int& value) {
    return takeFrom(buffer, XoRb::Short, &resbuf::int16, value);
}
inline bool fromBuffer(const resbuf& buffer, double& value) {
    return takeFrom(buffer, XoRb::Real, &resbuf::real, value);
}
inline bool fromBuffer(const resbuf& buffer, ZelRmCString& value) {
    return takeFrom(buffer, XoRb::Text, &resbuf::text, value);
}
inline bool fromBuffer(const resbuf& buffer, XoGePoint3d& value) {
    std::array<double, 3> point;
    if (!takeFrom(buffer, XoRb::Point2d, &resbuf::point, point) &&
        !takeFrom(buffer, XoRb::Point3d, &resbuf::point, point))
        return false;
    value = {point[0], point[1], point[2]};
    return true;
}
inline bool fromBuffer(const resbuf& buffer, XoGePoint2d& value) {
    XoGePoint3d point;
    if (!fromBuffer(buffer, point))
        return false;
    value = {point.x, point.y};
    return true;
}

}  // namespace Zelu
