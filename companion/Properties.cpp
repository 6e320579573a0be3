/*
 * Reads and changes the properties of an object as typed text, by way of its automation wrapper.
 * The constructors fetch the wrapper's descriptions once, and the kind in each description decides
 * how textOf writes a value and how read parses it, so these two have to stay counterparts. values
 * lists what can be shown, while set finds a property by name, parses the text, stores the value
 * and turns a failure into a reason for the user. zelSharedProperties merges the lists of several
 * entities by comparing their texts.
 */
#include "companion/Properties.h"

#include "base/automation/WrappedEntity.h"
#include "base/data/ObjectPtr.h"
#include "base/geometry/Constants.h"
#include "base/units/Ucs.h"
#include "companion/dialogs/TypedValues.h"
#include "host/db/Opened.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/UnitText.h"
#include "host/ed/script/ScriptText.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;
using Kind = XoPropertyKind;

namespace {

constexpr const wchar_t *kVaries = L"*varies*", *kFollowsFromPicks = L"it follows from what you pick";

// The kinds for which set explains a rejected value by its being zero or negative. Directions are
// not among them.
bool isSize(Kind kind) {
    return kind == Kind::Number || kind == Kind::Count || kind == Kind::Length || kind == Kind::Angle;
}

// The wrapper's points are texts "x,y,z" in world coordinates.
XoGePoint3d pointFrom(const XoVariant& value) {
    XoGePoint3d point;
    bool hasZ = false;
    // The wrapper's texts carry all three coordinates, so hasZ only satisfies the call.
    xoedReadPoint(value.toText().value_or(L""), point, hasZ);
    return point;
}

XoVariant variantOf(const XoGePoint3d& point) {
    // 17 significant digits bring back exactly the same double, so 0.1 is written as
    // 0.10000000000000001 and loses nothing on the way.
    return xoFormat(L"%.17g,%.17g,%.17g", point.x, point.y, point.z);
}

template <class Value>
std::optional<XoVariant> variantOf(const std::optional<Value>& value) {
    // Keeps "could not be read" apart from a value, even from zero or false.
    return value ? std::optional(XoVariant(*value)) : std::nullopt;
}

}  // namespace

XoComPtr<IVoloBaseObject2> ZelObjectProperties::wrap(XoDbObject* object) {
    const auto* const product = xoCast<ZelDbEntity>(object);
    // An object that is no ZelDbEntity, or one that names no class of its own, gets the general
    // entity wrapper.
    const XoGuid own = product ? product->automationClass() : XoGuid();
    XoComPtr<IVoloBaseObject2> wrapper;
    CoCreateInstance(own == XoGuid() ? XoIds::kEntityWrapper : own, 1, IVoloBaseObject2::kIid, wrapper.receive());
    // A failed creation leaves the pointer null, so this one test covers it together with a
    // wrapper that rejects the object.
    return wrapper && wrapper->setObject(object) >= 0 ? wrapper : XoComPtr<IVoloBaseObject2>();
}

// The entity is open only while it is being wrapped and is closed before the wrapper is asked for
// its properties. If it can't be opened, the list stays empty, so values returns nothing and set
// finds no property.
ZelObjectProperties::ZelObjectProperties(XoDbObjectId id) {
    if (const XoDbOpened<XoDbEntity> entity(id); entity)
        m_wrapper = wrap(entity.get()).query<IDispatch>();
    if (m_wrapper)
        m_properties = m_wrapper->describe();
}

ZelObjectProperties::ZelObjectProperties(IUnknown* wrapper)
    : m_wrapper(XoComPtr<IUnknown>(wrapper).query<IDispatch>()) {
    if (m_wrapper)
        m_properties = m_wrapper->describe();
}

bool ZelObjectProperties::isOffered(const XoPropertyInfo& property) const {
    return m_hasPlace || (property.id != ZelProperty::kLocation && property.id != ZelProperty::kRotation &&
                          property.kind != Kind::Flag);
}

const XoPropertyInfo* ZelObjectProperties::find(const std::wstring& property) const {
    // The result points into m_properties and is valid as long as that list is not changed.
    const auto found = std::ranges::find_if(
        m_properties, [&](const XoPropertyInfo& info) { return xoIsPropertyName(info.name, property); });
    return found == m_properties.end() ? nullptr : &*found;
}

// Returns the direction of the UCS X axis as a rotation of the object.
double ZelObjectProperties::angleOfUcs() const {
    // An object in a drawing is opened by its id, and a free one is reached through its wrapper.
    // An object that can't be had as a ZelDbEntity counts as not turned.
    XoDbObjectId id;
    if (const auto resident = m_wrapper.query<IVoloBaseObject>(); resident && resident->objectId(id) >= 0) {
        const XoDbOpened<ZelDbEntity> entity(id);
        return entity ? -Zel::ucsAngle(entity->normal()) : 0;
    }
    const ZelObjExPtr<ZelDbEntity> entity(m_wrapper.get());
    return entity ? -Zel::ucsAngle(entity->normal()) : 0;
}

// --- Showing ---

std::wstring ZelObjectProperties::textOf(const XoPropertyInfo& property, const XoVariant& value) const {
    // A value that can't be converted is shown as 0, "no" or an empty text instead of failing.
    switch (property.kind) {
        case Kind::Number:
            return xoScriptNumber(value.toReal().value_or(0));
        case Kind::Length:
            return xodbRToS(value.toReal().value_or(0));
        case Kind::Angle:
            return xodbSweepToS(value.toReal().value_or(0));
        case Kind::Direction:
            // The reverse of the addition in read: if the UCS X axis stands at 30 degrees, a
            // rotation of 75 is shown as 45, and typing 45 stores 75 again.
            return xodbAngToS(value.toReal().value_or(0) - angleOfUcs());
        case Kind::Point:
            return ZelTyped::pointText(pointFrom(value));
        case Kind::Choice:
            return ZelTyped::choiceText(value.toInt().value_or(0), property.choices);
        case Kind::Flag:
            return value.toBool().value_or(false) ? L"yes" : L"no";
        case Kind::Text:
        case Kind::Count:
            break;
    }
    return value.toText().value_or(L"");
}

std::vector<ZelObjectProperties::Value> ZelObjectProperties::values() const {
    std::vector<Value> values;
    // A wrapper may describe a property that it can't give for this object; such a one is left
    // out.
    for (const XoPropertyInfo& property : m_properties)
        if (XoVariant value; isOffered(property) && m_wrapper->get(property.id, value) >= 0)
            values.push_back({property.name, textOf(property, value)});
    return values;
}

// Starts with the properties of the first entity and drops those that another one lacks, so a
// single entity that can't be opened empties the result. The texts are compared, not the values:
// numbers that are displayed alike count as equal.
std::vector<std::wstring> zelSharedProperties(const XoDbObjectIdArray& entities) {
    std::vector<ZelObjectProperties::Value> shared;
    if (!entities.isEmpty())
        shared = ZelObjectProperties(entities.front()).values();
    for (const XoDbObjectId id : entities) {
        const std::vector<ZelObjectProperties::Value> values = ZelObjectProperties(id).values();
        std::erase_if(shared, [&](ZelObjectProperties::Value& common) {
            const auto own = std::ranges::find(values, common.name, &ZelObjectProperties::Value::name);
            // The mark stays once it is set, because later texts differ from it too: 4, 6, 4 ends
            // as varying although the first and last agree.
            if (own != values.end() && own->text != common.text)
                common.text = kVaries;
            return own == values.end();
        });
    }
    std::vector<std::wstring> lines;
    for (const auto& [name, text] : shared)
        lines.push_back(name + L"=" + text);
    return lines;
}

// --- Changing ---

std::optional<XoVariant> ZelObjectProperties::read(const XoPropertyInfo& property, const std::wstring& typed) const {
    // An empty result means that the text does not suit the kind. Plain text is taken as it is.
    switch (property.kind) {
        case Kind::Number:
        case Kind::Length:
            return variantOf(ZelTyped::number(typed));
        case Kind::Count:
            return variantOf(ZelTyped::integer(typed));
        case Kind::Angle:
            return variantOf(ZelTyped::angle(typed));
        case Kind::Direction: {
            const std::optional<double> angle = ZelTyped::angle(typed);
            return angle ? std::optional(XoVariant(*angle + angleOfUcs())) : std::nullopt;
        }
        case Kind::Point: {
            XoVariant present;
            // The result needs no check, since set has already read this property before it calls
            // read.
            m_wrapper->get(property.id, present);
            const std::optional<XoGePoint3d> point = ZelTyped::point(typed, pointFrom(present));
            return point ? std::optional(variantOf(*point)) : std::nullopt;
        }
        case Kind::Choice:
            return variantOf(ZelTyped::choice(typed, property.choices));
        case Kind::Flag:
            return variantOf(ZelTyped::flag(typed));
        case Kind::Text:
            break;
    }
    return XoVariant(typed);
}

std::wstring ZelObjectProperties::set(const std::wstring& name, const std::wstring& typed) {
    const XoPropertyInfo* const property = find(name);
    XoVariant present;
    // Reading first tells whether the object has the property at present; one that is described
    // but can't be read is refused like an unknown name.
    if (!property || m_wrapper->get(property->id, present) < 0)
        return ZelTyped::reasonFor(ErrorStatus::NotApplicable);
    // Comes before parsing, so that the user learns that the place can't be typed at all and not
    // that the text is malformed.
    if (!isOffered(*property))
        return kFollowsFromPicks;
    const std::optional<XoVariant> value = read(*property, typed);
    if (!value)
        return ZelTyped::complaint(property->kind, property->choices);
    // The tolerance lets a typed full turn pass in spite of rounding. A value without a real
    // number compares as less, so it is not refused here.
    if (property->kind == Kind::Angle && value->toReal() > ZelGe::fullTurn + ZelGe::smallLength)
        return L"it is more than a full turn";
    const HRESULT result = m_wrapper->put(property->id, *value);
    // The wrapper denies access to what can't be set directly, which is told in the same words as
    // a place that is left out.
    if (result == E_ACCESSDENIED)
        return kFollowsFromPicks;
    const ErrorStatus status = ZelWrappedEntity::statusOf(result);
    // The status alone does not say what is wrong with a size. For a rejected length of -5 the
    // reason names the sign; if the value is neither zero nor negative, the general reason for the
    // status is used.
    const wchar_t* const reason = status == ErrorStatus::InvalidInput && isSize(property->kind)
                                      ? xoedWhyForbidden(*value->toReal(), XoInit::NoZero | XoInit::NoNegative)
                                      : nullptr;
    // Success also passes through here, so reasonFor must give an empty text for Ok, which callers
    // take as success.
    return reason ? reason : ZelTyped::reasonFor(status);
}
