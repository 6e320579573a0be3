#include "layers/keys/LayerKeyAPI.h"

#include "app/documents/OverridesMenu.h"
#include "app/subsystems/Layers.h"
#include "layers/keys/SetupChange.h"
#include "layers/standards/StandardsList.h"

using Volo::ErrorStatus;

namespace {

const XoZelUkLayerStandard* standardNamed(XoDbDatabase* database, const ZelRmCString& name) {
    const XoZelUkLayerStandardsList* const list =
        name.isEmpty() ? nullptr : XoZelUkLayerStandardsList::cachedFor(database);
    return list ? list->find(name) : nullptr;
}

// Spells the field as the standard does and gives the value the delimiter that it has in a layer name.
void normalizeOverride(const XoZelUkLayerStandard* standard, ZelRmCString& field, ZelRmCString& value) {
    const auto* const found = standard ? standard->getDescriptiveField(standard->findDescriptiveField(field)) : nullptr;
    if (!found)
        return;
    field = found->getName();
    if (const auto* const first = standard->leadingComponent(*found); first && found->getComponentCount() > 0)
        value = first->normalizedText(value);
}

}  // namespace

ZelDict ZelLayerKeyAPI::styles() const {
    return ZelDict(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), m_database);
}

ErrorStatus ZelLayerKeyAPI::getStyleNames(ZelRmCStringArray& names) const {
    if (!m_database)
        return ErrorStatus::NoDatabase;
    styles().names(names);
    return styles().exists() ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

ErrorStatus ZelLayerKeyAPI::getKeyNames(const ZelRmCString& styleName, ZelRmCStringArray& keys) const {
    ZelRmCString standardName;
    OpenedStyle style;
    const ErrorStatus status = openStyle(styleName, standardName, &style);
    if (style)
        for (const ZelLayerKeyRecord& record : style->records())
            keys.append(record.key);
    return status;
}

ErrorStatus ZelLayerKeyAPI::openStyle(const ZelRmCString& styleName, ZelRmCString& standardName,
                                      OpenedStyle* style) const {
    if (style)
        style->close();
    if (!m_database)
        return ErrorStatus::NoDatabase;
    XoDbObjectId id;
    if (const ErrorStatus status = styles().idOf(styleName.c_str(), id); status != ErrorStatus::Ok)
        return styles().exists() ? status : ErrorStatus::InvalidInput;
    OpenedStyle opened(id, XoDb::OpenMode::ForRead);
    if (!opened)
        return ErrorStatus::NullObjectId;
    standardName = opened->layerStandard();
    if (style)
        *style = std::move(opened);
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayerKeyAPI::openCurrentStyle(OpenedStyle& style) const {
    ZelRmCString name, standardName;
    const ErrorStatus status = getCurrentStyleName(name);
    return status == ErrorStatus::Ok ? openStyle(name, standardName, &style) : status;
}

ErrorStatus ZelLayerKeyAPI::getCurrentStyleName(ZelRmCString& name) const {
    name.clear();
    if (!m_database)
        return ErrorStatus::NoDatabase;
    const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(m_database, true));
    if (!setup)
        return ErrorStatus::ServicesGone;
    name = setup->values().layerKeyStyle;
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayerKeyAPI::storeCurrentStyleName(const ZelRmCString& name) const {
    const ErrorStatus status = Zel::storeSetupValue(m_database, &ZelDwgSetupValues::layerKeyStyle, name);
    updateOverridesMenu();
    return status;
}

ErrorStatus ZelLayerKeyAPI::setCurrentStyle(const ZelRmCString& styleName) const {
    if (!m_database)
        return ErrorStatus::NoDatabase;
    return styles().has(styleName.c_str()) ? storeCurrentStyleName(styleName) : ErrorStatus::KeyNotFound;
}

ErrorStatus ZelLayerKeyAPI::clearCurrentStyle() const {
    return m_database ? storeCurrentStyleName({}) : ErrorStatus::NoDatabase;
}

ErrorStatus ZelLayerKeyAPI::getOverrideFieldNames(const ZelRmCString& styleName, ZelRmCStringArray& fields) const {
    fields.clear();
    ZelRmCString standardName;
    const ErrorStatus status = openStyle(styleName, standardName);
    if (const XoZelUkLayerStandard* const standard = standardNamed(m_database, standardName))
        for (int index = 0; index < standard->getDescriptiveFieldCount(); ++index)
            fields.append(standard->getDescriptiveField(index)->getName());
    return status;
}

ErrorStatus ZelLayerKeyAPI::layerKeyOverride(const ZelRmCString& styleName, const ZelRmCString& field,
                                             XoString& value) const {
    ZelRmCString standardName;
    OpenedStyle style;
    const ErrorStatus status = openStyle(styleName, standardName, &style);
    return style ? style->getOverrideAt(field.c_str(), value) : status;
}

ErrorStatus ZelLayerKeyAPI::setLayerKeyOverride(const ZelRmCString& styleName, const ZelRmCString& field,
                                                const ZelRmCString& value) const {
    ZelDocLockWrite access(m_database);
    access.lock(true);  // The lock reports its own failure.
    ZelRmCString standardName;
    OpenedStyle style;
    if (const ErrorStatus status = openStyle(styleName, standardName, &style); status != ErrorStatus::Ok)
        return status;
    if (const ErrorStatus status = style->upgradeOpen(); status != ErrorStatus::Ok)
        return status;
    ZelRmCString storedField = field, storedValue = value;
    normalizeOverride(standardNamed(m_database, standardName), storedField, storedValue);
    style->setOverride(storedField.c_str(), nullptr);  // An existing entry would keep its own spelling.
    return style->setOverride(storedField.c_str(), storedValue.c_str());
}

ErrorStatus ZelLayerKeyAPI::overridesOn(bool& isOn, bool toggle) const {
    ZelDocLockWrite access(m_database);
    if (toggle)
        access.lock(true);
    OpenedStyle style;
    ErrorStatus status = openCurrentStyle(style);
    if (!style)
        return status;
    if (toggle)
        status = style->upgradeOpen();
    if (toggle && status == ErrorStatus::Ok)
        status = style->setOverridesOn(!style->overridesOn());
    isOn = style->overridesOn();
    style.close();
    if (toggle)
        updateOverridesMenu();
    return status;
}

ZelOverridesMenuState ZelLayerKeyAPI::updateOverridesMenu() const {
    ZelOverridesMenuState state = ZelOverridesMenuState::NotApplicable;
    if (OpenedStyle style; openCurrentStyle(style) == ErrorStatus::Ok) {
        const XoZelUkLayerStandard* const standard = standardNamed(m_database, style->layerStandard());
        if (standard && standard->getDescriptiveFieldCount() > 0)
            state = style->overridesOn() ? ZelOverridesMenuState::On : ZelOverridesMenuState::Off;
    }
    zelSetOverridesMenuItem(state);
    return state;
}

ErrorStatus ZelLayerKeyAPI::getLayer(const ZelRmCString& key, ZelRmCString& layerName) const {
    layerName = key;
    ZelDocLockWrite access(m_database);
    access.lock(true);
    OpenedStyle style;
    const ErrorStatus status = openCurrentStyle(style);
    return style ? style->imp()->resolve(m_database, key.c_str(), layerName) : status;
}

ErrorStatus ZelLayerKeyAPI::getLayerName(const ZelRmCString& key, ZelRmCString& layerName) const {
    layerName = key;
    OpenedStyle style;
    const ErrorStatus status = openCurrentStyle(style);
    if (const ZelLayerKeyRecord* const record = style ? style->find(key.c_str()) : nullptr) {
        layerName = record->layer;
        resolveLayerKeyCallback(m_database, style->imp(), *record, layerName, nullptr);
    }
    return status;
}

// --- For the application ---

void setLayerKeyCallbacks(bool clear) {
    Zel::setEnsureLayerKeyStylesCallback(clear ? nullptr : &ensureLayerKeyStylesCallback);
    Zel::setResolveLayerKeyCallback(clear ? nullptr : &resolveLayerKeyCallback);
}

void layerNameFields(XoDbDatabase* db, const ZelRmCString& layerKeyStyle, ZelRmCStringArray& fields) {
    ZelLayerKeyAPI(db).getOverrideFieldNames(layerKeyStyle, fields);  // A failure leaves no fields.
}

ZelRmCString layerNameFieldValue(XoDbDatabase* db, const ZelRmCString& layerKeyStyle, ZelRmCString field,
                                 ZelRmCString value) {
    ZelRmCString standardName;
    if (ZelLayerKeyAPI(db).openStyle(layerKeyStyle, standardName) == ErrorStatus::Ok)
        normalizeOverride(standardNamed(db, standardName), field, value);
    return value;
}
