// The properties palette without its window. It shows the wrapper of the object that a command is creating, or else of
// the selected object. Scripts change properties through it.
#pragma once

#include "base/automation/Palette.h"
#include "ui/styles/StyleHelper.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/PaletteDialog.h"

class ZelCompanionPalette : private ZelPaletteObserver, private ZelStyleHelperReactor {
public:
    static ZelCompanionPalette* current();  // null unless the companion runs

    ZelCompanionPalette();  // Registers it with the host.
    ~ZelCompanionPalette() override;
    ZelCompanionPalette(const ZelCompanionPalette&) = delete;
    ZelCompanionPalette& operator=(const ZelCompanionPalette&) = delete;

    bool isShown = false, isAnchored = false;  // as the user has placed it
    IUnknown* object() const { return m_object.get(); }
    int updates() const { return m_updates; }  // How often the shown object has reported a change.

    // Changes a property as the user would. Returns false if no shown object has it or accepts the value.
    bool changeProperty(const std::wstring& property, const std::wstring& value);

private:
    Volo::ErrorStatus answer(ZelUiPropertiesPaletteParams& request);
    XoComPtr<IUnknown> show(const XoComPtr<IUnknown>& object);
    void objectChanged(IUnknown* wrapper, int32_t property) override;
    void creatingObjectChanged(IVoloBaseObject2* previous, IVoloBaseObject2* current) override;

    XoComPtr<IUnknown> m_object;
    XoComPtr<IUnknown> m_former;  // The object to show again after the one that is being created.
    int m_updates = 0;
};
