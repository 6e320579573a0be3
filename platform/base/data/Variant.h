#pragma once

#include <cstdint>
#include <memory>
#include <variant>
#include <vector>

#include "system/text/Text.h"

class XoRxObject;

// A value of any type that the product's properties can have.
class ZelVariant {
public:
    // The codes that automation clients use for the types.
    enum Type : uint16_t {
        kEmpty = 0,
        kInt16 = 2,
        kInt32 = 3,
        kFloat = 4,  // never returned by type(): floating-point numbers are stored as kReal
        kReal = 5,
        kText = 8,
        kBool = 11,
        kObject = 13,
        kInt64 = 20,
        kArray = 8204,
    };
    using Array = std::vector<ZelVariant>;

    ZelVariant() = default;
    ZelVariant(int16_t number) : m_value(number) {}
    ZelVariant(int32_t number) : m_value(number) {}
    ZelVariant(int64_t number) : m_value(number) {}
    ZelVariant(double number) : m_value(number) {}
    ZelVariant(bool flag) : m_value(flag) {}
    ZelVariant(const wchar_t* text) : m_value(ZelRmCString(text)) {}
    ZelVariant(const ZelRmCString& text) : m_value(text) {}
    ZelVariant(const Array& values) : m_value(values) {}
    ZelVariant(std::shared_ptr<XoRxObject> object) : m_value(std::move(object)) {}

    Type type() const;
    bool isEmpty() const { return m_value.index() == 0; }
    void clear() { m_value = std::monostate(); }

    // These return false if the value has another type.
    bool getInt16(int16_t& number) const { return get(number); }
    bool getInt32(int32_t& number) const { return get(number); }
    bool getDouble(double& number) const { return get(number); }
    bool getBool(bool& flag) const { return get(flag); }
    bool getText(ZelRmCString& text) const { return get(text); }
    bool getObject(std::shared_ptr<XoRxObject>& object) const { return get(object); }
    void setDouble(double number) { m_value = number; }

    bool operator==(const ZelVariant&) const = default;

private:
    template <class T>
    bool get(T& out) const {
        const T* const value = std::get_if<T>(&m_value);
        if (value)
            out = *value;
        return value;
    }

    std::variant<std::monostate, int16_t, int32_t, int64_t, double, bool, ZelRmCString, Array,
                 std::shared_ptr<XoRxObject>>
        m_value;
};

inline bool compareZelVariantType(ZelVariant::Type type, uint16_t code) {
    return type == code;
}
