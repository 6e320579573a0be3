/*
 * Stores on/off flags as class values of ZelPalette. A ZelPaletteFlagHandler puts a handler into
 * the palette, and a ZelPaletteFlag looks it up once, when constructed, and then calls it for the
 * working drawing.
 */
#include "base/automation/PaletteFlag.h"

#include "host/db/Database.h"

namespace {

class FlagHandler final : public XoComObject<IZelPaletteProperty> {
public:
    // The key joins both parts, so "ZelDbBlockRef" and 12 give "ZelDbBlockRef|12". This keeps the
    // flag apart from the state stored under the class name alone.
    FlagHandler(const wchar_t* className, int32_t property)
        : m_key(std::wstring(className) + L"|" + std::to_wstring(property)) {}

    HRESULT get(const XoDbDatabase* db, XoVariant& value) override {
        value = ZelPalette::instance().classValue(m_key.c_str(), db) != 0;
        return S_OK;
    }

    HRESULT put(const XoDbDatabase* db, const XoVariant& value) override {
        const std::optional<bool> isOn = value.toBool();
        if (!isOn)
            return DISP_E_TYPEMISMATCH;
        ZelPalette::instance().setClassValue(m_key.c_str(), db, *isOn);
        return S_OK;
    }

private:
    std::wstring m_key;
};

}  // namespace

// The pointer to the name is kept and used again in the destructor, so the name must outlive this
// object, as a string literal does.
ZelPaletteFlagHandler::ZelPaletteFlagHandler(const wchar_t* className, int32_t property)
    : m_className(className), m_property(property) {
    ZelPalette::instance().addHandler(className, property, XoComPtr<IUnknown>(new FlagHandler(className, property)));
}

ZelPaletteFlagHandler::~ZelPaletteFlagHandler() {
    ZelPalette::instance().removeHandler(m_className, m_property);
}

ZelPaletteFlag::ZelPaletteFlag(const wchar_t* className, int32_t property)
    : m_handler(ZelPalette::instance().handler(className, property).query<IZelPaletteProperty>()) {}

bool ZelPaletteFlag::isOn() const {
    XoVariant value;
    return m_handler && m_handler->get(xodbWorkingDatabase(), value) >= 0 && value.toBool().value_or(false);
}

HRESULT ZelPaletteFlag::set(const XoVariant& value) const {
    return m_handler ? m_handler->put(xodbWorkingDatabase(), value) : DISP_E_MEMBERNOTFOUND;
}
