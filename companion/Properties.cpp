#include "companion/Properties.h"

#include "base/data/Dictionaries.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/ed/input/UnitText.h"
#include "host/ed/script/ScriptText.h"
#include "system/com/Automation.h"

using Volo::ErrorStatus;

namespace {

using Text = std::optional<std::wstring>;  // None if the entity lacks the property.

constexpr const wchar_t* kAngles[] = {L"Rotation", L"Angle", L"BayAngle"};

ErrorStatus setColor(XoDbEntity& entity, const std::wstring& value) {
    for (int index = XoCmColor::kByBlock; index <= XoCmColor::kByLayer; ++index)
        if (value == std::to_wstring(index) || xoEqualNoCase(value, XoCmColor::ofIndex(index).colorNameForDisplay()))
            return entity.setColorIndex(index);
    return ErrorStatus::InvalidInput;
}

Text styleName(const XoDbEntity& entity) {
    const auto* const product = xoCast<ZelDbEntity>(&entity);
    return product && product->styleDictionaryKey() ? Text(xoScriptName(product->styleId())) : std::nullopt;
}

ErrorStatus setStyleName(XoDbEntity& entity, const std::wstring& name) {
    auto* const product = xoCast<ZelDbEntity>(&entity);
    if (!product || !product->styleDictionaryKey())
        return ErrorStatus::NotApplicable;
    const XoDbObjectId style = ZelDict(product->styleDictionaryKey(), nullptr, entity.database()).idOf(name.c_str());
    return style.isNull() ? ErrorStatus::KeyNotFound : product->setStyleId(style);
}

Text description(const XoDbEntity& entity) {
    const auto* const product = xoCast<ZelDbEntity>(&entity);
    return product ? Text(product->description()) : std::nullopt;
}

ErrorStatus setDescription(XoDbEntity& entity, const std::wstring& text) {
    auto* const product = xoCast<ZelDbEntity>(&entity);
    return product ? product->setDescription(text.c_str()) : ErrorStatus::NotApplicable;
}

constexpr struct {
    const wchar_t* name;
    Text (*get)(const XoDbEntity&);
    ErrorStatus (*set)(XoDbEntity&, const std::wstring&);
} kCommonProperties[] = {
    {L"Layer", [](const XoDbEntity& entity) -> Text { return entity.layer(); },
     [](XoDbEntity& entity, const std::wstring& name) { return entity.setLayer(name.c_str()); }},
    {L"Linetype", [](const XoDbEntity& entity) -> Text { return entity.linetype(); },
     [](XoDbEntity& entity, const std::wstring& name) { return entity.setLinetype(name.c_str()); }},
    {L"Color", [](const XoDbEntity& entity) -> Text { return entity.color().colorNameForDisplay(); }, &setColor},
    {L"StyleName", &styleName, &setStyleName},
    {L"Description", &description, &setDescription},
};

bool hasProperty(IUnknown* wrapper, const std::wstring& property) {
    const auto properties = XoComPtr<IUnknown>(wrapper).query<IDispatch>();
    int32_t id = 0;
    return properties && properties->idOfName(property, id) >= 0;
}

}  // namespace

XoComPtr<IVoloBaseObject2> zelWrapObject(XoDbObject* object) {
    XoComPtr<IVoloBaseObject2> wrapper;
    if (const auto* const entity = xoCast<ZelDbEntity>(object))
        CoCreateInstance(entity->automationClass(), 1, IVoloBaseObject2::kIid, wrapper.receive());
    if (wrapper)
        wrapper->setObject(object);
    return wrapper;
}

bool zelSetProperty(IUnknown* wrapper, const std::wstring& property, const std::wstring& value) {
    const auto properties = XoComPtr<IUnknown>(wrapper).query<IDispatch>();
    int32_t id = 0;
    if (!properties || properties->idOfName(property, id) < 0)
        return false;
    const bool isAngle = std::any_of(std::begin(kAngles), std::end(kAngles),
                                     [&](const wchar_t* angle) { return xoIsPropertyName(angle, property); });
    if (!isAngle)
        return properties->put(id, value) >= 0;
    double radians = 0;
    return xodbAngToF(value, -1, radians) && properties->put(id, radians) >= 0;
}

bool zelSetProperty(XoDbObjectId id, const std::wstring& property, const std::wstring& value) {
    XoComPtr<IVoloBaseObject2> wrapper;
    if (const XoDbOpened<XoDbEntity> entity(id); entity)
        wrapper = zelWrapObject(entity.get());
    if (wrapper && hasProperty(wrapper.get(), property))
        return zelSetProperty(wrapper.get(), property, value);
    for (const auto& common : kCommonProperties) {
        if (xoIsPropertyName(common.name, property)) {
            const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
            return entity && common.set(*entity, value) == ErrorStatus::Ok;
        }
    }
    return false;
}

std::vector<std::wstring> zelSharedProperties(const XoDbObjectIdArray& entities) {
    std::vector<std::wstring> lines;
    for (const auto& common : kCommonProperties) {
        const auto valueOf = [&](XoDbObjectId id) {
            const XoDbOpened<XoDbEntity> entity(id);
            return entity ? common.get(*entity) : std::nullopt;
        };
        const Text first = entities.empty() ? std::nullopt : valueOf(entities.front());
        if (first &&
            std::all_of(entities.begin(), entities.end(), [&](XoDbObjectId id) { return valueOf(id) == first; }))
            lines.push_back(common.name + (L"=" + *first));
    }
    return lines;
}
