// What the wrappers of the product's entities have in common. A kind of entity adds an interface, a table of properties
// and the registration of its wrapper:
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

// The entity behind a wrapper: a free one that belongs to it, or one in a drawing.
class ZelWrappedEntity {
public:
    // Takes a new entity and gives it the defaults of the owner's drawing. It stays free.
    HRESULT create(std::unique_ptr<ZelDbEntity> entity, XoDbObjectId owner);
    HRESULT objectId(XoDbObjectId& id) const;  // E_FAIL while it is free
    HRESULT lend(XoDbObject*& object);         // null for one in a drawing
    // An object that is in a drawing by now, open, is from then on named by its id.
    HRESULT takeBack(XoDbObject* object);

    // Values that every wrapper offers. A location is a text "x,y,z" in world coordinates.
    HRESULT get(int32_t property, XoVariant& value) const;
    HRESULT put(int32_t property, const XoVariant& value);  // E_INVALIDARG for a value that it can't take

    // E_FAIL when there is no entity, or it can't be opened.
    HRESULT read(const std::function<HRESULT(const ZelDbEntity&)>& call) const;
    HRESULT write(const std::function<HRESULT(ZelDbEntity&)>& call);

private:
    std::unique_ptr<ZelDbEntity> m_free;
    XoDbObjectId m_resident;
};

template <class Wrapper, class Interface, class Entity>
class ZelEntityWrapper : public XoAutomationObject<Wrapper, Interface, IVoloBaseObject, IVoloBaseObject2> {
public:
    HRESULT objectId(XoDbObjectId& id) override { return m_entity.objectId(id); }
    HRESULT modified() override { return modified(ZelProperty::kAny); }
    HRESULT modified(int32_t property) override {
        ZelPalette::instance().tellChanged(static_cast<Interface*>(this), property);
        return S_OK;
    }
    HRESULT createObject(XoDbObjectId owner, const wchar_t*) override {
        return m_entity.create(std::make_unique<Entity>(), owner);
    }
    HRESULT getObject(XoDbObject*& object) override { return m_entity.lend(object); }
    HRESULT setObject(XoDbObject* object) override { return m_entity.takeBack(object); }

protected:
    template <int32_t property>
    static constexpr XoAutomationProperty<Wrapper> common(const wchar_t* name) {
        return {name, property,
                [](const Wrapper& wrapper, XoVariant& value) { return wrapper.m_entity.get(property, value); },
                [](Wrapper& wrapper, const XoVariant& value) { return wrapper.m_entity.put(property, value); }};
    }
    static std::span<const XoAutomationProperty<Wrapper>> commonProperties() {
        static constexpr XoAutomationProperty<Wrapper> kProperties[] = {
            common<ZelProperty::kLocation>(L"Location"), common<ZelProperty::kRotation>(L"Rotation"),
            common<ZelProperty::kLayer>(L"Layer"), common<ZelProperty::kStyleName>(L"StyleName")};
        return kProperties;
    }

    ZelWrappedEntity m_entity;
};

// Offers a class to automation clients for as long as the library is loaded.
class ZelAutomationClass {
public:
    ZelAutomationClass(const XoGuid& id, XoComMaker maker) : m_id(id) { xoRegisterComClass(id, maker); }
    ~ZelAutomationClass() { xoRegisterComClass(m_id, nullptr); }
    ZelAutomationClass(const ZelAutomationClass&) = delete;
    ZelAutomationClass& operator=(const ZelAutomationClass&) = delete;

private:
    XoGuid m_id;
};
