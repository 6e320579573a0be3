// The identifier of a drawing object. Values are looked up, never followed, so a made-up, stale or truncated id is
// recognised as naming nothing.
#pragma once

#include <cstdint>
#include <functional>

#include "host/db/Handle.h"
#include "system/text/Arrays.h"

class XoDbDatabase;
class XoRxClass;

class XoDbObjectId {
public:
    constexpr XoDbObjectId() = default;
    constexpr explicit XoDbObjectId(uint64_t value) : m_value(value) {}
    // Drawings are numbered from 1 (24 bits), never twice in a process; handles have 40 bits.
    constexpr XoDbObjectId(uint32_t drawing, XoDbHandle handle) : m_value(uint64_t{drawing} << 40 | handle.value()) {}

    constexpr uint64_t value() const { return m_value; }
    constexpr bool isNull() const { return m_value == 0; }
    constexpr uint32_t drawingNumber() const { return static_cast<uint32_t>(m_value >> 40); }
    constexpr XoDbHandle handle() const { return XoDbHandle(m_value & ((uint64_t{1} << 40) - 1)); }
    constexpr auto operator<=>(const XoDbObjectId&) const = default;

    bool isValid() const;                             // names an object that exists, erased or not
    bool isErased(bool throughOwners = false) const;  // with true also when an owner is; true for an invalid id
    XoDbDatabase* database() const;                   // null for an invalid id
    // Differs from database() only for records that a host drawing keeps for the symbols of a reference.
    XoDbDatabase* sourceDatabase() const;
    XoRxClass* runtimeClass() const;  // without opening the object

private:
    uint64_t m_value = 0;
};

using XoDbObjectIdArray = XoArray<XoDbObjectId>;

template <>
struct std::hash<XoDbObjectId> {
    size_t operator()(const XoDbObjectId& id) const noexcept { return std::hash<uint64_t>()(id.value()); }
};
