// Layer keys: short names by which the product's objects find their layer. The drawing's current style says which layer
// belongs to a key and what it looks like.
#pragma once

#include <map>

#include "base/data/Dictionaries.h"
#include "host/gi/Color.h"

class XoDbEntity;
class ZelDbLayerKeyStyle;

struct ZelLayerKeyRecord {
    static constexpr int kWhite = 7, kDefaultLineweight = -3;

    ZelRmCString key, layer;
    XoCmColor color = XoCmColor::ofIndex(kWhite);
    ZelRmCString linetype;  // empty: continuous
    int32_t lineweight = kDefaultLineweight;
    ZelRmCString plotStyle;    // empty: normal
    ZelRmCStringArray fields;  // descriptive parts of the layer's name that can be overridden

    bool mayOverride(const wchar_t* field) const;
};

using ZelLayerOverrides = std::map<ZelRmCString, ZelRmCString, XoLessNoCase>;  // field and value

// The part of a style with which layer standards work. It belongs to the style.
class ZelImpLayerKeyStyle {
public:
    explicit ZelImpLayerKeyStyle(ZelDbLayerKeyStyle& style) : m_style(style) {}

    bool overridesOn() const { return m_overridesOn; }
    const ZelRmCString& layerStandard() const { return m_layerStandard; }  // empty for none
    int overrideCount() const { return static_cast<int>(m_overrides.size()); }
    bool getOverrideAt(int index, ZelRmCString& field, ZelRmCString& value) const;
    const ZelRmCString& text() const { return m_text; }
    Volo::ErrorStatus setText(const wchar_t* text);

    // Gets the layer of a key, and makes it if the drawing lacks it. Returns KeyNotFound for an unknown key.
    Volo::ErrorStatus resolve(XoDbDatabase* db, const wchar_t* key, ZelRmCString& layer);

private:
    friend class ZelDbLayerKeyStyle;
    ZelDbLayerKeyStyle& m_style;
    ZelRmCString m_layerStandard, m_text;
    ZelLayerOverrides m_overrides;
    bool m_overridesOn = true;
};

class ZelDbLayerKeyStyle : public ZelDbStyle {
    XO_CLASS(ZelDbLayerKeyStyle)

public:
    bool isFoundByName() const override { return true; }
    static constexpr const wchar_t* kDictionary = L"ZEL_LAYERKEY_STYLES";

    const ZelRmCString& layerStandard() const { return m_imp.m_layerStandard; }
    Volo::ErrorStatus setLayerStandard(const wchar_t* name);
    const std::vector<ZelLayerKeyRecord>& records() const { return m_records; }
    const ZelLayerKeyRecord* find(const wchar_t* key) const;  // ignores case; null if there is none
    Volo::ErrorStatus setRecords(std::vector<ZelLayerKeyRecord> records);
    bool overridesOn() const { return m_imp.m_overridesOn; }
    Volo::ErrorStatus setOverridesOn(bool on);
    Volo::ErrorStatus getOverrideAt(const wchar_t* field, XoString& value) const;  // empty if there is none
    Volo::ErrorStatus setOverride(const wchar_t* field, const wchar_t* value);     // an empty value removes it
    ZelImpLayerKeyStyle* imp() { return &m_imp; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::vector<ZelLayerKeyRecord> m_records;
    ZelImpLayerKeyStyle m_imp{*this};
};

namespace Zel {

// Callbacks of the library that manages layer standards. The first one imports styles into a drawing that lacks them.
// The second one can change the name of a layer before it is used; if it returns false, the name stays.
using EnsureLayerKeyStyles = void (*)(XoDbDatabase* db);
using ResolveLayerKey = bool (*)(XoDbDatabase* db, ZelImpLayerKeyStyle* style, const ZelLayerKeyRecord& record,
                                 ZelRmCString& layer, const ZelLayerOverrides* extra);
void setEnsureLayerKeyStylesCallback(EnsureLayerKeyStyles callback);  // null for none
void setResolveLayerKeyCallback(ResolveLayerKey callback);
void ensureLayerKeyStyles(XoDbDatabase* db);  // calls the first callback

// Puts the entity on the layer of the key. Without a style, or if the style has no such key, that is the layer with the
// name of the key.
Volo::ErrorStatus applyLayerKey(XoDbEntity& entity, const wchar_t* key, XoDbDatabase* db,
                                const ZelLayerOverrides* extra = nullptr);

}  // namespace Zel
