// The common part of the automation wrappers of product entities. Each kind of entity adds an interface, a table of
// properties and the registration of its wrapper:
//
//   class PolygonWrapper final : public ZelEntityWrapper<PolygonWrapper, IZelPolygon, ZelDbPolygon> {
//   public:
//       static std::span<const XoAutomationProperty<PolygonWrapper>> properties() { return commonProperties(); }
//   };
//   const ZelAutomationClass kRegistered(XoIds::kPolygonWrapper, ...);
#pragma once

#include <functional>

#include "base/automation/Palette.h"
#include "base/entity/DbEntity.h"
#include "host/ap/Automation.h"
#include "system/com/Automation.h"

// The entity of a wrapper. Either the wrapper owns it, while it is not in a drawing yet, or it belongs to a drawing.
class ZelWrappedEntity {
public:
    // Converts a status to the result of an automation call and back. E_INVALIDARG is InvalidInput.
    static HRESULT resultOf(Volo::ErrorStatus status);
    static Volo::ErrorStatus statusOf(HRESULT result);

    // Takes ownership of a new entity and gives it the defaults of the owner's drawing, without adding it there.
    HRESULT create(std::unique_ptr<ZelDbEntity> entity, XoDbObjectId owner);
    HRESULT objectId(XoDbObjectId& id) const;  // E_FAIL if the entity is not in a drawing
    HRESULT lend(XoDbObject*& object);         // passes ownership to the caller; null if the entity is in a drawing
    // Takes back an object that was lent. If it has been added to a drawing in the meantime, only its id is stored.
    HRESULT takeBack(XoDbObject* object);

    // The properties of ZelProperty. Both return DISP_E_MEMBERNOTFOUND for one that the entity lacks.
    HRESULT get(int32_t property, XoVariant& value) const;
    HRESULT put(int32_t property, const XoVariant& value);  // E_INVALIDARG if the value is not valid

    // Both return the status of opening the entity if that fails.
    HRESULT read(const std::function<HRESULT(const XoDbEntity&)>& call) const;
    HRESULT write(const std::function<HRESULT(XoDbEntity&)>& call);

private:
    std::unique_ptr<XoDbEntity> m_free;
    XoDbObjectId m_resident;
};

template <class Wrapper, class Interface, class Entity>
class ZelEntityWrapper : public XoAutomationObject<Wrapper, Interface, IVoloBaseObject, IVoloBaseObject2> {
public:
    HRESULT objectId(XoDbObjectId& id) override { return m_entity.objectId(id); }
    HRESULT modified() override { return modified(ZelProperty::kAny); }
    HRESULT modified(int32_t property) override {
        ZelPalette::instance().notifyChanged(static_cast<Interface*>(this), property);
        return S_OK;
    }
    HRESULT createObject(XoDbObjectId owner, const wchar_t*) override {
        return m_entity.create(std::make_unique<Entity>(), owner);
    }
    HRESULT getObject(XoDbObject*& object) override { return m_entity.lend(object); }
    HRESULT setObject(XoDbObject* object) override { return m_entity.takeBack(object); }
    bool isInDrawing() const {
        XoDbObjectId id;
        return m_entity.objectId(id) == S_OK;
    }

protected:
    template <int32_t property>
    static constexpr XoAutomationProperty<Wrapper> common(const wchar_t* name,
                                                          XoPropertyKind kind = XoPropertyKind::Text) {
        return {name, property,
                [](const Wrapper& wrapper, XoVariant& value) { return wrapper.m_entity.get(property, value); },
                [](Wrapper& wrapper, const XoVariant& value) { return wrapper.m_entity.put(property, value); }, kind};
    }
    static std::span<const XoAutomationProperty<Wrapper>> commonProperties() {
        using namespace ZelProperty;
        static constexpr XoAutomationProperty<Wrapper> kProperties[] = {
            common<kLayer>(L"Layer"),
            common<kLinetype>(L"Linetype"),
            common<kColor>(L"Color"),
            common<kStyleName>(L"StyleName"),
            common<kDescription>(L"Description"),
            common<kLocation>(L"Location", XoPropertyKind::Point),
            common<kRotation>(L"Rotation", XoPropertyKind::Direction)};
        return kProperties;
    }
    // The common properties, followed by those of the class.
    static std::vector<XoAutomationProperty<Wrapper>> withCommonProperties(
        std::initializer_list<XoAutomationProperty<Wrapper>> own) {
        std::vector<XoAutomationProperty<Wrapper>> all(commonProperties().begin(), commonProperties().end());
        all.insert(all.end(), own);
        return all;
    }

    ZelWrappedEntity m_entity;
};

// Registers a class for automation clients during its lifetime. It is used as a static object.
class ZelAutomationClass {
public:
    ZelAutomationClass(const XoGuid& id, XoComMaker maker) : m_id(id) { xoRegisterComClass(id, maker); }
    ~ZelAutomationClass() { xoRegisterComClass(m_id, nullptr); }
    ZelAutomationClass(const ZelAutomationClass&) = delete;
    ZelAutomationClass& operator=(const ZelAutomationClass&) = delete;

private:
    XoGuid m_id;
};
