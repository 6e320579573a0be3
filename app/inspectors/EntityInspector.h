// Inspectors tell, for the classes that they serve, what the tooltip of an object says.
//
//   registry.addInspector(&inspector, {ZelDbMassElem::desc()});   // also for derived classes
#pragma once

#include "base/session/Rollover.h"
#include "host/rx/Class.h"

class XoDbObject;

class ZelEntityInspectorBase {
public:
    virtual ~ZelEntityInspectorBase() = default;

    // Anything but Ok means that the inspector has nothing to say.
    //   containers    references to other drawings around the object, outermost first
    //   properties    empty at first
    //   title         shared by all inspectors that are asked; each may change it
    //   stop          no further inspector is asked; if this one answered, what the former ones said is dropped
    virtual Volo::ErrorStatus inspect(const XoDbObject& object, const XoDbObjectIdArray& containers,
                                      const XoDbObjectIdArray& picked, const XoArray<XoDbObjectIdArray>& nestedPicked,
                                      XoArray<ZelInspectorProperty>& properties, ZelRmCString& title, bool& stop) = 0;
    virtual void notify(void*) {}

    // Lines for a title. An empty one among them gives a blank line; an empty first one leaves the text as it was.
    static void joinLines(const ZelRmCStringArray& lines, ZelRmCString& text);
};

// Owns none of them: whoever adds an inspector removes it before its end.
class ZelEntityInspectorRegistry {
public:
    bool isBusy = false;        // while inspectors are asked
    bool isOverridden = false;  // an inspector says the whole tooltip by itself: the text below
    ZelRmCString overrideText;

    Volo::ErrorStatus addInspector(ZelEntityInspectorBase* inspector, const XoArray<XoRxClass*>& classes);
    Volo::ErrorStatus removeInspector(const ZelEntityInspectorBase* inspector);  // KeyNotFound
    // In order of adding, each once. InvalidInput without a class, NotApplicable when nobody serves it.
    Volo::ErrorStatus inspectorsFor(const XoRxClass* objectClass, XoArray<ZelEntityInspectorBase*>& found) const;
    void notifyAll(void* argument) const;

private:
    struct Entry {
        ZelEntityInspectorBase* inspector;
        XoArray<XoRxClass*> classes;
    };
    std::vector<Entry> m_entries;
};

// Shows what the inspectors say of the object under the cursor.
class ZelEntityInspectorPointMonitor : public ZelRolloverPointMonitorBase {
public:
    int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;  // does nothing
    int monitor(ZelRolloverContext& context) override;                                                 // shows it

    // The object that is meant by what lies under the cursor: a product object wherever it lies, else the outermost
    // one that is no reference to another drawing. NotApplicable without one.
    static Volo::ErrorStatus selectInspectedEntity(const XoDbObjectIdArray& picked,
                                                   const XoArray<XoDbObjectIdArray>& nestedPicked, XoDbObjectId& id,
                                                   XoDbObjectIdArray& containers);

private:
    ZelRmCString m_text;
};
