/*
 * Keeps what the host's properties palette needs to know about the product: a number for a class
 * name in a drawing, handlers for extra properties, and the observers of changed objects. The
 * numbers are stored with the session's data for the drawing, while handlers and observers belong
 * to the single palette object.
 */
#include "base/automation/Palette.h"

#include "base/session/Session.h"
#include "host/rx/LibraryRange.h"
#include "system/process/Memory.h"

static const XoRxLeftoverCheck kForgetsHandlers(L"a palette handler", [](const XoRxLibraryRange& library) {
    return ZelPalette::instance().removeThoseOf(library);
});

ZelPalette& ZelPalette::instance() {
    static ZelPalette palette;
    return palette;
}

int32_t ZelPalette::classValue(const wchar_t* className, const XoDbDatabase* db) const {
    const ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(db) : nullptr;
    if (!data)
        return 0;
    // A class name without an entry reads as 0, and so does a drawing without session data, so a
    // caller can't tell these from a stored 0.
    const auto value = data->paletteValues.find(className);
    return value == data->paletteValues.end() ? 0 : value->second;
}

void ZelPalette::setClassValue(const wchar_t* className, const XoDbDatabase* db, int32_t value) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // Destructors restore values.
    if (ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(db) : nullptr)
        data->paletteValues[className] = value;
}

void ZelPalette::addHandler(const wchar_t* className, int32_t property, XoComPtr<IUnknown> handler) {
    // Removing the earlier entry first keeps at most one handler for a pair of class name and
    // property.
    removeHandler(className, property);
    m_handlers.push_back({className, property, std::move(handler)});
}

void ZelPalette::removeHandler(const wchar_t* className, int32_t property) {
    std::erase_if(m_handlers,
                  [&](const Handler& one) { return one.property == property && one.className == className; });
}

XoComPtr<IUnknown> ZelPalette::handler(const wchar_t* className, int32_t property) const {
    // With an empty class name, the first handler in the list that has the property wins, whatever
    // its class.
    for (const Handler& one : m_handlers)
        if (one.property == property && (!*className || one.className == className))
            return one.object;
    return {};
}

size_t ZelPalette::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(m_handlers, &Handler::object) + library.eraseFrom(m_observers);
}

void ZelPalette::notifyChanged(IUnknown* wrapper, int32_t property) const {
    // Iterates over a copy, because observers can be removed during the notification.
    for (ZelPaletteObserver* const observer : XoArray<ZelPaletteObserver*>(m_observers))
        observer->objectChanged(wrapper, property);
}
