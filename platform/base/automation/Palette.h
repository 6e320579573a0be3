// What the host's properties palette and the product tell one another about objects: those in drawings, and those that
// are being created.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"
#include "system/com/Com.h"
#include "system/com/Identifiers.h"
#include "system/text/Text.h"

// Numbers of the properties that all entities of the product have.
namespace ZelProperty {
inline constexpr int32_t kLayer = 65792, kStyleName = 65793, kRotation = 65798, kLocation = 65799;
inline constexpr int32_t kAny = -1;  // in notices: whichever changed
}  // namespace ZelProperty

// A property handler that shows a value of its own has this interface too.
class IZelPaletteRefresh : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPaletteRefresh;
    virtual HRESULT refresh() = 0;
};

// Hears when a wrapped object changed on its own, as while the user drags it. Whoever put a value knows that already.
class ZelPaletteObserver {
public:
    virtual void objectChanged(IUnknown* wrapper, int32_t property) = 0;

protected:
    ~ZelPaletteObserver() = default;
};

class ZelPalette {
public:
    static ZelPalette& instance();

    // How the palette treats objects of a class in a drawing, 0 at first; 2 while one of them is being created.
    int32_t classValue(const wchar_t* className, const XoDbDatabase* db) const;
    void setClassValue(const wchar_t* className, const XoDbDatabase* db, int32_t value);

    // Handlers of properties that the wrappers don't have themselves. An empty class name finds that of any class.
    void addHandler(const wchar_t* className, int32_t property, XoComPtr<IUnknown> handler);  // replaces an earlier one
    void removeHandler(const wchar_t* className, int32_t property);
    XoComPtr<IUnknown> handler(const wchar_t* className, int32_t property) const;  // null without one

    void addObserver(ZelPaletteObserver* observer) { m_observers.append(observer); }
    void removeObserver(ZelPaletteObserver* observer) { m_observers.remove(observer); }
    void tellChanged(IUnknown* wrapper, int32_t property) const;

private:
    struct Handler {
        std::wstring className;
        int32_t property;
        XoComPtr<IUnknown> object;
    };
    std::vector<Handler> m_handlers;
    XoArray<ZelPaletteObserver*> m_observers;
};
