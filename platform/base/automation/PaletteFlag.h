// Flags that the properties palette shows while an object of a class is being created, such as "specify the scale on
// screen". Each drawing has one value for all objects of the class. The flags are off by default.
#pragma once

#include "base/automation/Palette.h"
#include "system/com/Automation.h"

// A property handler of ZelPalette that stores the value itself.
class IZelPaletteProperty : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid{"{3B0D7A52-6C1F-4E0B-9A47-51C2E8D0F6A3}"};
    virtual HRESULT get(const XoDbDatabase* db, XoVariant& value) = 0;
    virtual HRESULT put(const XoDbDatabase* db, const XoVariant& value) = 0;
};

// Registers the handler of a flag during its lifetime. It is used as a static object beside the wrapper of the class:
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

// Reads and sets a flag in the working drawing. If no handler is registered, the flag is always off.
class ZelPaletteFlag {
public:
    ZelPaletteFlag(const wchar_t* className, int32_t property);  // an empty name means the handler of any class

    bool isOn() const;
    HRESULT set(const XoVariant& value) const;

    // Returns the entry for the flag in a wrapper's table of properties.
    template <class Wrapper, int32_t property>
    static constexpr XoAutomationProperty<Wrapper> row(const wchar_t* name) {
        return {name, property,
                [](const Wrapper& wrapper, XoVariant& value) {
                    if (wrapper.isInDrawing())
                        return DISP_E_MEMBERNOTFOUND;
                    value = ZelPaletteFlag(L"", property).isOn();
                    return S_OK;
                },
                [](Wrapper& wrapper, const XoVariant& value) {
                    return wrapper.isInDrawing() ? DISP_E_MEMBERNOTFOUND : ZelPaletteFlag(L"", property).set(value);
                },
                XoPropertyKind::Flag};
    }

private:
    XoComPtr<IZelPaletteProperty> m_handler;
};
