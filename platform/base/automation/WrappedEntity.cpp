#include "base/automation/WrappedEntity.h"

#include <array>

#include "base/data/Dictionaries.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

namespace {

std::wstring pointText(const XoGePoint3d& point) {
    std::wstring text;
    for (const double coordinate : {point.x, point.y, point.z})
        text += (text.empty() ? L"" : L",") + XoVariant(coordinate).toText().value_or(L"0");
    return text;
}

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

HRESULT toResult(ErrorStatus status) {
    return status == ErrorStatus::Ok ? S_OK : E_INVALIDARG;
}

HRESULT putStyleName(ZelDbEntity& entity, const std::wstring& name) {
    if (!entity.styleDictionaryKey())
        return DISP_E_MEMBERNOTFOUND;
    const XoDbObjectId style = ZelDict(entity.styleDictionaryKey(), nullptr, entity.database()).idOf(name.c_str());
    return style.isNull() ? E_INVALIDARG : toResult(entity.setStyleId(style));
}

}  // namespace

HRESULT ZelWrappedEntity::create(std::unique_ptr<ZelDbEntity> entity, XoDbObjectId owner) {
    entity->setOwnerId(owner);
    entity->initFromDatabase(owner.database());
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
    object = m_free.release();
    return S_OK;
}

HRESULT ZelWrappedEntity::takeBack(XoDbObject* object) {
    auto* const entity = xoCast<ZelDbEntity>(object);
    if (object && !entity)
        return E_INVALIDARG;
    const bool isResident = entity && entity->isPersistent();
    m_resident = isResident ? entity->id() : XoDbObjectId();
    m_free.reset(isResident ? nullptr : entity);
    return S_OK;
}

HRESULT ZelWrappedEntity::read(const std::function<HRESULT(const ZelDbEntity&)>& call) const {
    if (m_free)
        return call(*m_free);
    const XoDbOpened<ZelDbEntity> entity(m_resident);
    return entity ? call(*entity) : E_FAIL;
}

HRESULT ZelWrappedEntity::write(const std::function<HRESULT(ZelDbEntity&)>& call) {
    if (m_free)
        return call(*m_free);
    const XoDbOpened<ZelDbEntity> entity(m_resident, XoDb::OpenMode::ForWrite);
    return entity ? call(*entity) : E_FAIL;
}

HRESULT ZelWrappedEntity::get(int32_t property, XoVariant& value) const {
    return read([&](const ZelDbEntity& entity) -> HRESULT {
        switch (property) {
            case ZelProperty::kLocation:
                value = pointText(entity.location());
                return S_OK;
            case ZelProperty::kRotation:
                value = entity.rotation();
                return S_OK;
            case ZelProperty::kLayer:
                value = entity.layer();
                return S_OK;
            case ZelProperty::kStyleName: {
                const XoDbOpened<ZelDbStyle> style(entity.styleId());
                value = style ? std::wstring(style->objectName()) : std::wstring();
                return entity.styleDictionaryKey() ? S_OK : DISP_E_MEMBERNOTFOUND;
            }
            default:
                return DISP_E_MEMBERNOTFOUND;
        }
    });
}

HRESULT ZelWrappedEntity::put(int32_t property, const XoVariant& value) {
    return write([&](ZelDbEntity& entity) -> HRESULT {
        switch (property) {
            case ZelProperty::kLocation: {
                const std::optional<XoGePoint3d> location = pointFrom(value);
                return location ? toResult(entity.setLocation(*location)) : E_INVALIDARG;
            }
            case ZelProperty::kRotation: {
                const std::optional<double> rotation = value.toReal();
                return rotation ? toResult(entity.setRotation(*rotation)) : E_INVALIDARG;
            }
            case ZelProperty::kLayer:
                return toResult(entity.setLayer(value.toText().value_or(L"").c_str()));
            case ZelProperty::kStyleName:
                return putStyleName(entity, value.toText().value_or(L""));
            default:
                return DISP_E_MEMBERNOTFOUND;
        }
    });
}
