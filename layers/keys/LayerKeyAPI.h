// The module's front for layer key styles (base/layerkeys): it lists and opens them, sets their overrides, and keeps a
// drawing supplied with the style of its layer key file. Make one on the stack where it is needed.
//
// All operations return NoDatabase without a database. Those that need a style return InvalidInput if the drawing has
// no style dictionary, KeyNotFound for an unknown name, and NullObjectId if the entry is no layer key style.
#pragma once

#include "base/data/ObjectPtr.h"
#include "base/layerkeys/LayerKeys.h"

enum class ZelOverridesMenuState;

class ZelLayerKeyAPI {
public:
    using OpenedStyle = ZelObjExPtr<ZelDbLayerKeyStyle>;
    static constexpr bool kSkipEnsure = true;

    // Runs ensureLayerKeyStyle, unless that is skipped or another check is running.
    explicit ZelLayerKeyAPI(XoDbDatabase* database, bool skipEnsure = false);
    virtual ~ZelLayerKeyAPI() = default;

    // These two append to the array.
    Volo::ErrorStatus getStyleNames(ZelRmCStringArray& names) const;
    Volo::ErrorStatus getKeyNames(const ZelRmCString& styleName, ZelRmCStringArray& keys) const;

    // Returns the name of the style's layer standard and, if asked for, the style open for read.
    Volo::ErrorStatus openStyle(const ZelRmCString& styleName, ZelRmCString& standardName,
                                OpenedStyle* style = nullptr) const;
    Volo::ErrorStatus openCurrentStyle(OpenedStyle& style) const;
    Volo::ErrorStatus getCurrentStyleName(ZelRmCString& name) const;
    Volo::ErrorStatus setCurrentStyle(const ZelRmCString& styleName) const;
    Volo::ErrorStatus clearCurrentStyle() const;

    // An override replaces the value of a descriptive field in the layer names of those keys that allow it.
    Volo::ErrorStatus getOverrideFieldNames(const ZelRmCString& styleName, ZelRmCStringArray& fields) const;
    Volo::ErrorStatus layerKeyOverride(const ZelRmCString& styleName, const ZelRmCString& field, XoString& value) const;
    // Stores the field as the standard spells it, and the value with its delimiter.
    Volo::ErrorStatus setLayerKeyOverride(const ZelRmCString& styleName, const ZelRmCString& field,
                                          const ZelRmCString& value) const;
    // Reads the switch of the current style, after flipping it if `toggle` is set.
    Volo::ErrorStatus overridesOn(bool& isOn, bool toggle) const;
    ZelOverridesMenuState updateOverridesMenu() const;

    // Both return the key itself if the current style does not know it. Only getLayer makes a missing layer, and only
    // it returns KeyNotFound for an unknown key.
    Volo::ErrorStatus getLayer(const ZelRmCString& key, ZelRmCString& layerName) const;
    Volo::ErrorStatus getLayerName(const ZelRmCString& key, ZelRmCString& layerName) const;

    // Imports a style with its standard. Null arguments mean the current style and the drawing's layer key file. With
    // `check`, nothing is imported into a drawing that has styles, unless this is the first check since the drawing was
    // opened, auto-import is on, and the file has changed. Returns FileNotFound if the file is missing.
    Volo::ErrorStatus ensureLayerKeyStyle(const wchar_t* styleName, XoDbDatabase* source, bool check) const;
    // Replaces a style of the same name, whose overrides are kept, and makes it current. A style that the source lacks
    // is ignored.
    Volo::ErrorStatus importStyle(XoDbDatabase* source, const ZelRmCString& styleName) const;
    // Replaces a standard of the same name. A standard that the source lacks is ignored.
    Volo::ErrorStatus copyLayerStandard(XoDbDatabase* source, const ZelRmCString& standardName) const;

private:
    ZelDict styles() const;
    Volo::ErrorStatus storeCurrentStyleName(const ZelRmCString& name) const;
    bool hasUsableStyles(const ZelRmCString& styleName) const;
    Volo::ErrorStatus importWithStandard(XoDbDatabase* source, const ZelRmCString& styleName) const;
    Volo::ErrorStatus importFromFile(const ZelRmCString& path, const ZelRmCString& styleName) const;
    void copyTextIntoCurrentStyle(ZelDbLayerKeyStyle& source) const;

    XoDbDatabase* m_database;
    bool m_skipsEnsure;
};

// The base library calls these two while it resolves a key; see setLayerKeyCallbacks in app/subsystems/Layers.h.
void ensureLayerKeyStylesCallback(XoDbDatabase* database);
// Rebuilds the layer name with the overrides of the style and then those of `extra`. Returns false and leaves the name
// if the style's standard is missing, or if the old or the new name does not fit it.
bool resolveLayerKeyCallback(XoDbDatabase* database, ZelImpLayerKeyStyle* style, const ZelLayerKeyRecord& key,
                             ZelRmCString& layerName, const ZelLayerOverrides* extra);
