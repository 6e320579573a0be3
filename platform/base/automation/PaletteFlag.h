// Switches that the properties palette shows for a class of objects, such as "set the scale on screen". They belong to
// the class and the drawing, not to one object, and are off at first.
#pragma once

#include "base/automation/Palette.h"
#include "system/com/Automation.h"

// A handler of ZelPalette that holds the value of its property.
class IZelPaletteProperty : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{3B0D7A52-6C1F-4E0B-9A47-51C2E8D0F6A3}"};
    virtual HRESULT get(const XoDbDatabase* db, XoVariant& value) = 0;
    virtual HRESULT put(const XoDbDatabase* db, const XoVariant& value) = 0;
};

// Registers the handler of one switch for as long as it lives; a static object beside the class's wrapper:
//   const ZelPaletteFlagHandler kOnScreen(L"ZelDbBlockRef", ZelBlockProperty::kScaleOnScreen);
class ZelPaletteFlagHandler {
public:
    ZelPaletteFlagHandler(const wchar_t* className, int32_t property);
    ~ZelPaletteFlagHandler();
    ZelPaletteFlagHandler(const ZelPaletteFlagHandler&) = delete;
    ZelPaletteFlagHandler& operator=(const ZelPaletteFlagHandler&) = delete;

private:
    const wchar_t* m_className;
    int32_t m_property;
};

// Reads and sets one switch in the working drawing. Without a handler it is always off.
class ZelPaletteFlag {
public:
    ZelPaletteFlag(const wchar_t* className, int32_t property);  // an empty name finds the handler of any class

    bool isOn() const;
    HRESULT set(const XoVariant& value) const;

    // The row of a wrapper's property table through which the user reaches the switch.
    template <class Wrapper, int32_t property>
    static constexpr XoAutomationProperty<Wrapper> row(const wchar_t* name) {
        return {name, property,
                [](const Wrapper&, XoVariant& value) {
                    value = ZelPaletteFlag(L"", property).isOn();
                    return S_OK;
                },
                [](Wrapper&, const XoVariant& value) { return ZelPaletteFlag(L"", property).set(value); }};
    }

private:
    XoComPtr<IZelPaletteProperty> m_handler;
};
