// Connects the product with the host's properties palette, for objects in drawings and those being created.
#pragma once

#include <vector>

#include "host/db/ObjectId.h"
#include "system/com/Com.h"
#include "system/com/Identifiers.h"
#include "system/text/Text.h"

// Numbers of the properties that all entities of the product have.
namespace ZelProperty {
inline constexpr int32_t kLayer = 65792, kStyleName = 65793, kRotation = 65798, kLocation = 65799;
inline constexpr int32_t kColor = 65794, kLinetype = 65795, kDescription = 65796;
inline constexpr int32_t kAny = -1;  // in notifications: any property can have changed
}  // namespace ZelProperty

// An additional interface of property handlers that display a value themselves.
class IZelPaletteRefresh : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kPaletteRefresh;
    virtual HRESULT refresh() = 0;
};

// Is notified when a wrapped object changes, for example while the user drags it. Changes that are made through the
// wrapper's properties are not reported.
class ZelPaletteObserver {
public:
    virtual void objectChanged(IUnknown* wrapper, int32_t property) = 0;

protected:
    ~ZelPaletteObserver() = default;
};

class XoRxLibraryRange;

class ZelPalette {
public:
    static ZelPalette& instance();

    // The palette's state for the objects of a class in a drawing. The initial value is 0. It is 2 while an object of
    // the class is being created.
    int32_t classValue(const wchar_t* className, const XoDbDatabase* db) const;
    void setClassValue(const wchar_t* className, const XoDbDatabase* db, int32_t value);

    // Handlers for properties that the wrappers don't have. `handler` accepts an empty class name, which means any
    // class.
    void addHandler(const wchar_t* className, int32_t property, XoComPtr<IUnknown> handler);  // replaces an earlier one
    void removeHandler(const wchar_t* className, int32_t property);
    XoComPtr<IUnknown> handler(const wchar_t* className, int32_t property) const;  // null if there is none

    void addObserver(ZelPaletteObserver* observer) { m_observers.append(observer); }
    void removeObserver(ZelPaletteObserver* observer) { m_observers.remove(observer); }
    void notifyChanged(IUnknown* wrapper, int32_t property) const;
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many handlers and observers those were

private:
    struct Handler {
        std::wstring className;
        int32_t property;
        XoComPtr<IUnknown> object;
    };
    std::vector<Handler> m_handlers;
    XoArray<ZelPaletteObserver*> m_observers;
};
