/*
 * Gives automation wrappers access to an entity that is either owned here or resident in a
 * drawing. A property call goes through read or write, which pick the owned entity or open the
 * resident one, and then looks up the property's number in a table of getters and setters. Setters
 * report a drawing status, which is converted to an HRESULT on the way out. Creating, lending and
 * taking back an entity move it between the two states, which m_free and m_resident record.
 */
#include "base/automation/WrappedEntity.h"

#include <array>

#include "base/data/Dictionaries.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

namespace {

// Writes the coordinates separated by commas without spaces, the form that pointFrom reads.
std::wstring pointText(const XoGePoint3d& point) {
    std::wstring text;
    for (const double coordinate : {point.x, point.y, point.z})
        text += (text.empty() ? L"" : L",") + XoVariant(coordinate).toText().value_or(L"0");
    return text;
}

// Needs exactly three numbers. The added comma lets the last number end like the others: "1,2,3"
// becomes "1,2,3,", and three passes leave nothing. "1,2" runs out of commas in the third pass,
// and "1,2,3,4" leaves "4,", so both give no point, as does an empty part.
std::optional<XoGePoint3d> pointFrom(const XoVariant& value) {
    std::wstring text = value.toText().value_or(L"") + L",";
    std::array<double, 3> coordinates;
    for (double& coordinate : coordinates) {
        const size_t end = text.find(L',');
        const std::optional<double> number =
            end == 0 || end == std::wstring::npos ? std::nullopt : XoVariant(text.substr(0, end)).toReal();
        if (!number)
            return std::nullopt;
        coordinate = *number;
        text.erase(0, end + 1);
    }
    return text.empty() ? std::optional(XoGePoint3d(coordinates[0], coordinates[1], coordinates[2])) : std::nullopt;
}

ErrorStatus setColor(XoDbEntity& entity, const std::wstring& text) {
    // Accepts an index from kByBlock to kByLayer, both included, as digits, or the display name of
    // such a color in upper or lower case.
    for (int index = XoCmColor::kByBlock; index <= XoCmColor::kByLayer; ++index)
        if (text == std::to_wstring(index) || xoEqualNoCase(text, XoCmColor::ofIndex(index).colorNameForDisplay()))
            return entity.setColorIndex(index);
    return ErrorStatus::InvalidInput;
}

ErrorStatus setStyleName(ZelDbEntity& entity, const std::wstring& name) {
    // The name is looked up in the entity's own drawing, and an unknown name leaves the present
    // style in place.
    const XoDbObjectId style = ZelDict(entity.styleDictionaryKey(), nullptr, entity.database()).idOf(name.c_str());
    return style.isNull() ? ErrorStatus::KeyNotFound : entity.setStyleId(style);
}

std::wstring styleName(const ZelDbEntity& entity) {
    const XoDbOpened<ZelDbStyle> style(entity.styleId());
    return style ? style->objectName() : L"";
}

std::wstring textOf(const XoVariant& value) {
    return value.toText().value_or(L"");
}

bool always(const XoDbEntity&) {
    return true;
}
bool isOfProduct(const XoDbEntity& entity) {
    return entity.isKindOf(ZelDbEntity::desc());
}
bool hasStyles(const XoDbEntity& entity) {
    const auto* const product = xoCast<ZelDbEntity>(&entity);
    return product && product->styleDictionaryKey();
}

// These casts check nothing. A table row may use them only if its isOf function has established
// that the entity belongs to the product.
const ZelDbEntity& productOf(const XoDbEntity& entity) {
    return static_cast<const ZelDbEntity&>(entity);
}
ZelDbEntity& productOf(XoDbEntity& entity) {
    return static_cast<ZelDbEntity&>(entity);
}

struct CommonProperty {
    int32_t id;
    bool (*isOf)(const XoDbEntity& entity);  // must be true for the two that follow
    XoVariant (*get)(const XoDbEntity& entity);
    ErrorStatus (*put)(XoDbEntity& entity, const XoVariant& value);
};
// The rows that take text pass on an empty string if the value has no text form. Location and
// rotation instead refuse a value that they can't convert.
constexpr CommonProperty kCommonProperties[] = {
    {ZelProperty::kLayer, &always, [](const XoDbEntity& entity) -> XoVariant { return entity.layer(); },
     [](XoDbEntity& entity, const XoVariant& value) { return entity.setLayer(textOf(value).c_str()); }},
    {ZelProperty::kColor, &always,
     [](const XoDbEntity& entity) -> XoVariant { return entity.color().colorNameForDisplay(); },
     [](XoDbEntity& entity, const XoVariant& value) { return setColor(entity, textOf(value)); }},
    {ZelProperty::kLinetype, &always, [](const XoDbEntity& entity) -> XoVariant { return entity.linetype(); },
     [](XoDbEntity& entity, const XoVariant& value) { return entity.setLinetype(textOf(value).c_str()); }},
    {ZelProperty::kStyleName, &hasStyles,
     [](const XoDbEntity& entity) -> XoVariant { return styleName(productOf(entity)); },
     [](XoDbEntity& entity, const XoVariant& value) { return setStyleName(productOf(entity), textOf(value)); }},
    {ZelProperty::kDescription, &isOfProduct,
     [](const XoDbEntity& entity) -> XoVariant { return productOf(entity).description(); },
     [](XoDbEntity& entity, const XoVariant& value) {
         return productOf(entity).setDescription(textOf(value).c_str());
     }},
    {ZelProperty::kLocation, &isOfProduct,
     [](const XoDbEntity& entity) -> XoVariant { return pointText(productOf(entity).location()); },
     [](XoDbEntity& entity, const XoVariant& value) {
         const std::optional<XoGePoint3d> location = pointFrom(value);
         return location ? productOf(entity).setLocation(*location) : ErrorStatus::InvalidInput;
     }},
    {ZelProperty::kRotation, &isOfProduct,
     [](const XoDbEntity& entity) -> XoVariant { return productOf(entity).rotation(); },
     [](XoDbEntity& entity, const XoVariant& value) {
         const std::optional<double> rotation = value.toReal();
         return rotation ? productOf(entity).setRotation(*rotation) : ErrorStatus::InvalidInput;
     }},
};

// Returns null if the entity lacks the property.
const CommonProperty* commonPropertyOf(const XoDbEntity& entity, int32_t id) {
    // The search ends at the first row with the number, so a second row with the same number would
    // never be reached.
    for (const CommonProperty& property : kCommonProperties)
        if (property.id == id)
            return property.isOf(entity) ? &property : nullptr;
    return nullptr;
}

// Statuses without an HRESULT of their own are added to this base, so a status with the number 5
// becomes 0x80041005, and statusOf subtracts the base again.
constexpr HRESULT kStatusCodes = static_cast<HRESULT>(0x80041000);

}  // namespace

HRESULT ZelWrappedEntity::resultOf(ErrorStatus status) {
    return status == ErrorStatus::Ok             ? S_OK
           : status == ErrorStatus::InvalidInput ? E_INVALIDARG
                                                 : kStatusCodes + Volo::toNumber(status);
}

ErrorStatus ZelWrappedEntity::statusOf(HRESULT result) {
    constexpr HRESULT kMostStatuses = 0x1000;
    // This range has to be tested first: its codes are negative as HRESULT values, so the cases
    // below would turn them into NotDone and lose the number.
    if (result >= kStatusCodes && result < kStatusCodes + kMostStatuses)
        return static_cast<ErrorStatus>(result - kStatusCodes);
    return result >= 0                       ? ErrorStatus::Ok
           : result == DISP_E_MEMBERNOTFOUND ? ErrorStatus::NotApplicable
           : result == E_INVALIDARG          ? ErrorStatus::InvalidInput
                                             : ErrorStatus::NotDone;
}

HRESULT ZelWrappedEntity::create(std::unique_ptr<ZelDbEntity> entity, XoDbObjectId owner) {
    entity->setOwnerId(owner);
    entity->initFromDatabase(owner.database());
    // An entity that the wrapper still owned is deleted here. Clearing the id keeps the wrapper
    // from referring to a drawing object and a free one at once.
    m_free = std::move(entity);
    m_resident = {};
    return S_OK;
}

HRESULT ZelWrappedEntity::objectId(XoDbObjectId& id) const {
    if (m_resident.isNull())
        return E_FAIL;
    id = m_resident;
    return S_OK;
}

HRESULT ZelWrappedEntity::lend(XoDbObject*& object) {
    // After a free entity is lent, both members are empty until takeBack is called, so reads and
    // writes in between have no entity to work on.
    object = m_free.release();
    return S_OK;
}

HRESULT ZelWrappedEntity::takeBack(XoDbObject* object) {
    auto* const entity = xoCast<XoDbEntity>(object);
    // An object that is no entity is refused before the members change, and its ownership stays
    // with the caller.
    if (object && !entity)
        return E_INVALIDARG;
    const bool isResident = entity && entity->isPersistent();
    m_resident = isResident ? entity->id() : XoDbObjectId();
    // A resident entity belongs to its drawing, so it must not get into m_free, which would delete
    // it.
    m_free.reset(isResident ? nullptr : entity);
    return S_OK;
}

HRESULT ZelWrappedEntity::read(const std::function<HRESULT(const XoDbEntity&)>& call) const {
    // A free entity has no id to open, so it is passed on directly and no open status can arise.
    if (m_free)
        return call(*m_free);
    const XoDbOpened<XoDbEntity> entity(m_resident);
    return entity ? call(*entity) : resultOf(entity.status());
}

HRESULT ZelWrappedEntity::write(const std::function<HRESULT(XoDbEntity&)>& call) {
    if (m_free)
        return call(*m_free);
    const XoDbOpened<XoDbEntity> entity(m_resident, XoDb::OpenMode::ForWrite);
    return entity ? call(*entity) : resultOf(entity.status());
}

HRESULT ZelWrappedEntity::get(int32_t property, XoVariant& value) const {
    return read([&](const XoDbEntity& entity) {
        const CommonProperty* const common = commonPropertyOf(entity, property);
        // If the entity lacks the property, the caller's value stays as it was.
        if (common)
            value = common->get(entity);
        return common ? S_OK : DISP_E_MEMBERNOTFOUND;
    });
}

HRESULT ZelWrappedEntity::put(int32_t property, const XoVariant& value) {
    return write([&](XoDbEntity& entity) {
        const CommonProperty* const common = commonPropertyOf(entity, property);
        return common ? resultOf(common->put(entity, value)) : DISP_E_MEMBERNOTFOUND;
    });
}
