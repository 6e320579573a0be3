// Inspectors supply the tooltips of objects. Each is registered for the classes that it can describe.
//
//   registry.addInspector(&inspector, {ZelDbMassElem::desc()});   // also for derived classes
#pragma once

#include "base/session/Rollover.h"
#include "host/rx/Class.h"
#include "host/rx/ReactorPointer.h"

class XoDbObject;

class ZelEntityInspectorBase : public XoListedReactor {
public:
    // Any status but Ok means that the inspector adds nothing to the tooltip.
    //   containers    the references to other drawings around the object, outermost first
    //   properties    empty at first
    //   title         shared by all inspectors of the object; each can change it
    //   stop          skips the remaining inspectors; with the status Ok, also drops the properties of the earlier ones
    virtual Volo::ErrorStatus inspect(const XoDbObject& object, const XoDbObjectIdArray& containers,
                                      const XoDbObjectIdArray& picked, const XoArray<XoDbObjectIdArray>& nestedPicked,
                                      XoArray<ZelInspectorProperty>& properties, ZelRmCString& title, bool& stop) = 0;
    virtual void notify(void*) {}

    // Joins the lines of a title. An empty line becomes a blank one, but an empty first line keeps the present text.
    static void joinLines(const ZelRmCStringArray& lines, ZelRmCString& text);
};

// Inspectors are not owned. They are removed when they are destroyed or their library is unloaded.
class ZelEntityInspectorRegistry {
public:
    bool isBusy = false;        // while inspectors are being called
    bool isOverridden = false;  // set by an inspector to show only overrideText
    ZelRmCString overrideText;

    Volo::ErrorStatus addInspector(ZelEntityInspectorBase* inspector, const XoArray<XoRxClass*>& classes);
    Volo::ErrorStatus removeInspector(const ZelEntityInspectorBase* inspector);  // KeyNotFound if it isn't listed
    // Gets the inspectors for a class or any of its parents, in the order in which they were added. Returns
    // InvalidInput for a null class and NotApplicable if there are none.
    Volo::ErrorStatus inspectorsFor(const XoRxClass* objectClass, XoArray<ZelEntityInspectorBase*>& found) const;
    void notifyAll(void* argument) const;

private:
    struct Entry {
        XoReactorPointer<ZelEntityInspectorBase> inspector;
        XoArray<XoRxClass*> classes;
    };
    std::vector<Entry> m_entries;
};

// Shows the tooltip of the object under the cursor.
class ZelEntityInspectorPointMonitor : public ZelRolloverPointMonitorBase {
public:
    int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;  // does nothing
    int monitor(ZelRolloverContext& context) override;                                                 // shows it

    // Chooses the object to describe from those under the cursor: the innermost one if it is a product object,
    // otherwise the outermost one that is not a reference to another drawing. Returns NotApplicable if there is none.
    static Volo::ErrorStatus selectInspectedEntity(const XoDbObjectIdArray& picked,
                                                   const XoArray<XoDbObjectIdArray>& nestedPicked, XoDbObjectId& id,
                                                   XoDbObjectIdArray& containers);

private:
    ZelRmCString m_text;
};
