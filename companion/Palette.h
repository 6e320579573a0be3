// The properties palette without its window. It shows the wrapper of the object that a command is creating in the
// current drawing, or else the selected objects. Scripts change properties through it.
#pragma once

#include <map>

#include "base/automation/Palette.h"
#include "ui/styles/StyleHelper.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/PaletteDialog.h"

class XoApDocument;

class ZelCompanionPalette : private ZelPaletteObserver, private ZelStyleHelperReactor {
public:
    static ZelCompanionPalette* current();  // null unless the companion runs

    ZelCompanionPalette();  // Registers it with the host.
    ~ZelCompanionPalette() override;
    ZelCompanionPalette(const ZelCompanionPalette&) = delete;
    ZelCompanionPalette& operator=(const ZelCompanionPalette&) = delete;

    bool isShown = false, isAnchored = false;  // as the user has placed it
    IUnknown* object() const;                  // The wrapper that it shows; null if it shows the selection.
    int updates() const { return m_updates; }  // How often the shown object has reported a change.

    std::vector<std::wstring> lines() const;  // "NAME=VALUE" for each property, as they can be typed
    // Changes a property as the user would, and prints which objects do not accept it. Returns false if none does.
    bool changeProperty(const std::wstring& property, const std::wstring& value);
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many objects those were

private:
    // What the palette shows while a command of that drawing creates an object.
    struct Creation {
        XoComPtr<IUnknown> object;
        XoComPtr<IUnknown> former;  // The object to show again after this one.
    };

    Creation& created();  // In the current drawing.
    Volo::ErrorStatus answer(ZelUiPropertiesPaletteParams& request);
    XoComPtr<IUnknown> show(const XoComPtr<IUnknown>& object);
    void objectChanged(IUnknown* wrapper, int32_t property) override;
    void creatingObjectChanged(IVoloBaseObject2* previous, IVoloBaseObject2* current) override;

    std::map<const XoApDocument*, Creation> m_creations;
    int m_updates = 0;
};
