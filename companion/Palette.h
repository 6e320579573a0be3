// The properties palette without its window. It shows the wrapper of one object, mostly of one that a command is
// creating, else what is selected; scripts change properties there.
#pragma once

#include "base/automation/Palette.h"
#include "ui/styles/StyleHelper.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/PaletteDialog.h"

class ZelCompanionPalette : private ZelPaletteObserver, private ZelStyleHelperReactor {
public:
    static ZelCompanionPalette* current();  // null unless the companion runs

    ZelCompanionPalette();  // takes its place in the host
    ~ZelCompanionPalette() override;
    ZelCompanionPalette(const ZelCompanionPalette&) = delete;
    ZelCompanionPalette& operator=(const ZelCompanionPalette&) = delete;

    bool isShown = false, isAnchored = false;  // as the user has placed it
    IUnknown* object() const { return m_object.get(); }
    int updates() const { return m_updates; }  // how often the shown object told that it had changed on its own

    // What the user does there. False when nothing shown has the property, or none takes the value.
    bool changeProperty(const std::wstring& property, const std::wstring& value);

private:
    Volo::ErrorStatus answer(ZelUiPropertiesPaletteParams& request);
    XoComPtr<IUnknown> show(const XoComPtr<IUnknown>& object);
    void objectChanged(IUnknown* wrapper, int32_t property) override;
    void creatingObjectChanged(IVoloBaseObject2* previous, IVoloBaseObject2* current) override;

    XoComPtr<IUnknown> m_object;
    XoComPtr<IUnknown> m_former;  // shown before an object was being created; it comes back afterwards
    int m_updates = 0;
};
