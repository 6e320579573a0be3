// The jigs by which commands create the product's objects. The new object lives in its automation wrapper for as long
// as the jig: the properties palette shows it there, and what the user changes in the palette interrupts the running
// drag, which then goes on with the changed object. What gets placed are copies.
//
//   class ZelUiPromptPolygonCreateEx : public ZelUiPromptCreateStyleBasedEx<ZelDbPolygon, IZelPolygon> {
//       int32_t sampler() override;
//       bool update() override;   // moves object(), then reportChange(ZelProperty::kLocation)
//       void doDrag() override;   // asks, places copies, until the user is done
//   };
//   ZelUiPromptPolygonCreateEx prompt;
//   prompt.initStyleName();
//   prompt.run();
#pragma once

#include "base/data/Dictionaries.h"
#include "base/data/ObjectPtr.h"
#include "host/ed/input/Jig.h"
#include "ui/prompts/create/CreatedObject.h"

class ZelDbEntity;

// What doesn't depend on the object's class.
class ZelUiPromptCreate : public XoEdJig, public XoComObject<IPropertyNotifySink> {
public:
    ~ZelUiPromptCreate() override;

    // The whole interaction. `initialises` is false after setFromObject. Commands that talk to the command line only
    // leave the palette alone.
    void run(bool initialises = true, bool usesPalette = true);
    // Starts with the properties of an object in the drawing; with those of a new one when it is of another class.
    virtual void setFromObject(XoDbObjectId id);
    XoDbEntity* entity() const override;  // null without a wrapper

protected:
    ZelUiPromptCreate(XoRxClass* entityClass, const XoGuid& wrapperClass, const XoGuid& typedInterface);

    // Asks and places until the user is done. A drag that answers kModeless was interrupted by the palette: ask again.
    virtual void doDrag() = 0;

    // --- Steps of the start, in this order; the defaults do what their names say ---
    virtual void prepareObject();               // the working drawing's defaults, the layer of its key
    virtual void loadSaveSettings(bool loads);  // how it bounds spaces; saved only when it wasn't set from an object
    virtual void prepareHook() {}
    virtual void snapshotSettings();  // the values that count as unchanged when the settings are saved

    virtual const wchar_t* toolName() const { return L"DefltPromptEx"; }                // under which settings are kept
    virtual void afterMatch(const ZelDbEntity& /*source*/, ZelDbEntity& /*object*/) {}  // setFromObject copied it

    // The palette changed a property. Overrides call it: it interrupts the drag.
    HRESULT OnChanged(int32_t propertyId) override;
    HRESULT OnRequestEdit(int32_t) override { return S_OK; }
    virtual void refreshProperty(int32_t propertyId);  // the palette's own handlers of it

    // For changes that the jig makes itself: the palette follows, the drag goes on.
    void reportChange(int32_t propertyId) const;
    void reportChange() const;  // of anything

    template <class Class>
    ZelObjExPtr<Class> objectAs() const {  // null when it is no such object
        return ZelObjExPtr<Class>(m_created.base.get());
    }
    const ZelUiCreatedObject& created() const { return m_created; }
    XoApDocument* document() const { return m_document; }             // gets the objects
    XoDbObjectId sourceObjectId() const { return m_sourceObjectId; }  // null unless it was set from an object

private:
    void initialise();

    XoRxClass* m_entityClass;
    XoApDocument* m_document;
    ZelUiCreatedObject m_created;
    XoDbObjectId m_sourceObjectId;
    int32_t m_boundSpaces = 0;
};

// For a class of entities and the interface through which its wrapper offers properties.
template <class TDb, class TCom>
class ZelUiPromptCreateEx : public ZelUiPromptCreate {
public:
    ZelUiPromptCreateEx() : ZelUiPromptCreate(TDb::desc(), TDb().automationClass(), TCom::kIid) {}

protected:
    ZelObjExPtr<TDb> object() const { return objectAs<TDb>(); }
    TCom* properties() const { return static_cast<TCom*>(created().typed.get()); }  // null without a wrapper
};

// For objects that have a style or a definition.
template <class TDb, class TCom>
class ZelUiPromptCreateStyleBasedEx : public ZelUiPromptCreateEx<TDb, TCom> {
public:
    ZelUiPromptCreateStyleBasedEx(const wchar_t* dictionaryKey, XoRxClass* styleClass)
        : m_dictionaryKey(dictionaryKey), m_styleClass(styleClass) {}

    // Commands call it before `run`.
    void initStyleName() {
        initStyleNameProperty(this->document(), m_dictionaryKey, m_styleClass, m_styleNames, this->properties());
    }

protected:
    const ZelStrObjIdList& styleNames() const { return m_styleNames; }  // of the drawing
    const ZelRmCString& dictionaryKey() const { return m_dictionaryKey; }
    XoRxClass* styleClass() const { return m_styleClass; }

private:
    ZelStrObjIdList m_styleNames;
    ZelRmCString m_dictionaryKey;
    XoRxClass* m_styleClass;
};
