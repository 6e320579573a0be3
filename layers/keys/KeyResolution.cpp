// Rebuilds the layer name of a key with the overrides of its style.
#include "layers/keys/LayerKeyAPI.h"
#include "layers/standards/FieldParse.h"
#include "layers/standards/NameParse.h"
#include "layers/standards/StandardsList.h"

namespace {

using Overrides = std::map<ZelRmCString, ZelRmCString>;  // Field names are compared with case here.

// An override of the style wins over an extra one.
Overrides collectOverrides(const ZelImpLayerKeyStyle& style, const ZelLayerOverrides* extra) {
    Overrides overrides;
    ZelRmCString field, value;
    for (int index = 0; style.getOverrideAt(index, field, value); ++index)
        if (!value.isEmpty())
            overrides.emplace(field, value);
    if (extra)
        overrides.insert(extra->begin(), extra->end());
    return overrides;
}

// Returns an empty text if the field has no override that the key allows and the standard accepts.
ZelRmCString overrideOf(const XoZelUkLayerStandard& standard, int fieldIndex, const ZelLayerKeyRecord& key,
                        const Overrides& overrides) {
    const ZelRmCString& field = standard.getDescriptiveField(fieldIndex)->getName();
    const auto found = overrides.find(field);
    const bool applies = found != overrides.end() && key.mayOverride(field.c_str()) &&
                         XoZelUkLayerFieldParse(&standard, found->second, fieldIndex, false).isMatched();
    return applies ? found->second : ZelRmCString();
}

// A field without a value takes its required defaults, but only if a later field has a value.
ZelRmCString rebuiltName(const XoZelUkLayerStandard& standard, const XoZelUkLayerNameParse& parse,
                         const ZelLayerKeyRecord& key, const Overrides& overrides) {
    std::wstring name, pendingDefaults;
    XoZelUkLayerStandard::Components components;
    int parsedIndex = 0;
    for (int field = 0; field < standard.getDescriptiveFieldCount(); ++field) {
        std::wstring current, defaults;
        standard.getComponentsOfDescriptiveField(field, components);
        for (const XoZelUkLayerComponentField* const component : components) {
            current += parse.getValue(parsedIndex++);
            if (!component->isOptional())
                defaults += component->getDefaultText();
        }
        const std::wstring overridden = overrideOf(standard, field, key, overrides);
        const std::wstring& value = overridden.empty() ? current : overridden;
        if (value.empty())
            pendingDefaults += defaults;
        else
            name += std::exchange(pendingDefaults, {}) + value;
    }
    return name;
}

}  // namespace

bool resolveLayerKeyCallback(XoDbDatabase* database, ZelImpLayerKeyStyle* style, const ZelLayerKeyRecord& key,
                             ZelRmCString& layerName, const ZelLayerOverrides* extra) {
    if (!style || !style->overridesOn() || style->layerStandard().isEmpty())
        return true;
    const XoZelUkLayerStandardsList* const list = XoZelUkLayerStandardsList::cachedFor(database);
    const XoZelUkLayerStandard* const standard = list ? list->find(style->layerStandard()) : nullptr;
    if (!standard)
        return false;
    const XoZelUkLayerNameParse parse(standard, layerName);
    if (!parse.isMatched())
        return false;
    const ZelRmCString name = rebuiltName(*standard, parse, key, collectOverrides(*style, extra));
    if (name != layerName && !XoZelUkLayerNameParse(standard, name).isMatched())
        return false;
    layerName = name;
    return true;
}
