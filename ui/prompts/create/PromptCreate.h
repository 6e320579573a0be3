// The base classes of the jigs with which commands create the product's objects. During the jig, the new object is kept
// in its automation wrapper, where the properties palette shows it. If the user changes a property in the palette, the
// running drag is interrupted and continues with the changed object. The objects that are placed in the drawing are
// copies.
//
//   class ZelUiPromptPolygonCreateEx : public ZelUiPromptCreateStyleBasedEx<ZelDbPolygon, IZelPolygon> {
//       int32_t sampler() override;
//       bool update() override;   // moves object(), then reportChange(ZelProperty::kLocation)
//       void doDrag() override;   // asks, places copies, until the user is done
//   };
//   ZelUiPromptPolygonCreateEx prompt;
//   prompt.initStyleName();
//   prompt.run();
//
// The layers, styles and other things that a prompt prepares stay in the drawing only if an object was placed.
#pragma once

#include "base/data/Dictionaries.h"
#include "base/data/ObjectPtr.h"
#include "host/ed/input/Jig.h"
#include "ui/prompts/create/CreatedObject.h"
#include "util/documents/PreparedChanges.h"

class ZelDbEntity;

// The part that doesn't depend on the object's class.
class ZelUiPromptCreate : public XoEdJig, public XoComObject<IPropertyNotifySink> {
public:
    ~ZelUiPromptCreate() override;

    // Runs the whole interaction. Pass `initialises` as false after setFromObject, and `usesPalette` as false in
    // commands that only use the command line.
    void run(bool initialises = true, bool usesPalette = true);
    // Copies the properties of an object in the drawing. If that has another class, the new object keeps its defaults.
    virtual void setFromObject(XoDbObjectId id);
    XoDbEntity* entity() const override;  // null if there is no wrapper

protected:
    ZelUiPromptCreate(XoRxClass* entityClass, const XoGuid& wrapperClass, const XoGuid& typedInterface);

    // Asks and places objects until the user is done. If a drag returns kModeless, the palette has interrupted it, and
    // the override must start it again.
    virtual void doDrag() = 0;

    // --- Steps of the initialisation, in this order ---
    virtual void prepareObject();               // applies the working drawing's defaults and the layer key
    virtual void loadSaveSettings(bool loads);  // by default, whether it bounds spaces; not saved after setFromObject
    virtual void prepareHook() {}
    virtual void snapshotSettings();  // remembers the settings, so that only changed ones are saved

    virtual const wchar_t* toolName() const { return L"DefltPromptEx"; }  // the key for the settings
    // Called after setFromObject has copied the source.
    virtual void afterMatch(const ZelDbEntity& /*source*/, ZelDbEntity& /*object*/) {}

    // Called when the palette has changed a property; interrupts the drag. Overrides must call it.
    HRESULT OnChanged(int32_t propertyId) override;
    // Called before the palette changes a property. Forbids those that the drag sets from the cursor anyway.
    HRESULT OnRequestEdit(int32_t propertyId) override;
    virtual void refreshProperty(int32_t propertyId);  // updates the property in the palette

    // Updates the palette after a change by the jig itself, without interrupting the drag.
    void reportChange(int32_t propertyId) const;
    void reportChange() const;  // any property may have changed

    // Places an object in the current space of the document, and copies the data that is attached to the source object.
    // Locks the document; if that fails, the reason is printed and placing may still succeed.
    Volo::ErrorStatus addToDrawing(std::unique_ptr<XoDbEntity> entity, XoDbObjectId& id) const;

    template <class Class>
    ZelObjExPtr<Class> objectAs() const {  // null if the object has another class
        return ZelObjExPtr<Class>(m_created.base.get());
    }
    const ZelUiCreatedObject& created() const { return m_created; }
    XoApDocument* document() const { return m_document; }             // the document in which objects are placed
    XoDbObjectId sourceObjectId() const { return m_sourceObjectId; }  // null unless setFromObject has copied one

private:
    void initialise();

    ZelPreparedChanges m_preparations;  // the first member, since the constructor already prepares styles
    XoRxClass* m_entityClass;
    XoApDocument* m_document;
    ZelUiCreatedObject m_created;
    XoDbObjectId m_sourceObjectId;
    int32_t m_boundSpaces = 0;
};

// `TDb` is the class of the entities, and `TCom` the interface to the properties in its wrapper.
template <class TDb, class TCom>
class ZelUiPromptCreateEx : public ZelUiPromptCreate {
public:
    ZelUiPromptCreateEx() : ZelUiPromptCreate(TDb::desc(), TDb().automationClass(), TCom::kIid) {}

protected:
    ZelObjExPtr<TDb> object() const { return objectAs<TDb>(); }
    TCom* properties() const { return static_cast<TCom*>(created().typed.get()); }  // null if there is no wrapper
};

// The base for objects that have a style or a definition.
template <class TDb, class TCom>
class ZelUiPromptCreateStyleBasedEx : public ZelUiPromptCreateEx<TDb, TCom> {
public:
    ZelUiPromptCreateStyleBasedEx(const ZelRmCString& dictionaryKey, XoRxClass* styleClass)
        : m_dictionaryKey(dictionaryKey), m_styleClass(styleClass) {}

    // Commands must call this before `run`.
    void initStyleName() {
        initStyleNameProperty(this->document(), m_dictionaryKey, m_styleClass, m_styleNames, this->properties());
    }

protected:
    const ZelStrObjIdList& styleNames() const { return m_styleNames; }  // all styles of the drawing
    const ZelRmCString& dictionaryKey() const { return m_dictionaryKey; }
    XoRxClass* styleClass() const { return m_styleClass; }

private:
    ZelStrObjIdList m_styleNames;
    ZelRmCString m_dictionaryKey;
    XoRxClass* m_styleClass;
};
