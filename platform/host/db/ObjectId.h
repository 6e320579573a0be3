// The identifier of a drawing object. It is not a pointer but is looked up, so an invalid or outdated id does no harm.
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
    // Drawings are numbered from 1, and numbers are never reused. The drawing number has 24 bits, the handle 40.
    constexpr XoDbObjectId(uint32_t drawing, XoDbHandle handle) : m_value(uint64_t{drawing} << 40 | handle.value()) {}

    constexpr uint64_t value() const { return m_value; }
    constexpr bool isNull() const { return m_value == 0; }
    constexpr uint32_t drawingNumber() const { return static_cast<uint32_t>(m_value >> 40); }
    constexpr XoDbHandle handle() const { return XoDbHandle(m_value & ((uint64_t{1} << 40) - 1)); }
    constexpr auto operator<=>(const XoDbObjectId&) const = default;

    bool isValid() const;  // whether the object exists; true for erased objects
    // Also returns true for an invalid id, and with `throughOwners` if an owner of the object is erased.
    bool isErased(bool throughOwners = false) const;
    XoDbDatabase* database() const;                // null for an invalid id
    XoRxClass* runtimeClass() const;               // doesn't open the object
    bool isKindOf(const XoRxClass* wanted) const;  // also true for derived classes; doesn't open the object

private:
    uint64_t m_value = 0;
};

using XoDbObjectIdArray = XoArray<XoDbObjectId>;

template <>
struct std::hash<XoDbObjectId> {
    size_t operator()(const XoDbObjectId& id) const noexcept { return std::hash<uint64_t>()(id.value()); }
};
