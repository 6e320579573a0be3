// The factories of the grips of multi-view block references: one for each edit state, and one for references in none.
#pragma once

#include "base/grip/GripFactory.h"
#include "blocks/grips/MvBlockAttributeGrips.h"

// All of them return NullObject for an object that is no multi-view block reference.
class ZelGripFactoryMvBlockRefBase : public ZelGripFactory {
public:
    ZelGripFactoryMvBlockRefBase();

    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    // Makes only the location grip, in every edit state.
    Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                   ZelGripPointArray2& grips) override;

protected:
    // In a layout this is called once for each scale of an annotative reference, with that scale current.
    virtual void addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) = 0;
    virtual bool servesEachScale() const { return true; }
};

// The location, and a button that starts the editing of attributes.
class ZelGripFactoryMvBlockRef : public ZelGripFactoryMvBlockRefBase {
public:
    void gripClasses(XoArray<XoRxClass*>& classes) override;

protected:
    void addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) override;
};

// The base of the factories whose grips belong to the attributes that are shown.
class ZelGripFactoryMvBlockRefAttribute : public ZelGripFactoryMvBlockRefBase {
protected:
    using Records = std::vector<ZelMvAttributeRecord>;

    void addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) final;
    virtual void makeAttributeGrips(const ZelMvGripRequest& request, const Records& records,
                                    ZelGripPointArray2& grips) = 0;
};

class ZelGripFactoryMvBlockRefEditAttributes : public ZelGripFactoryMvBlockRefAttribute {
public:
    void gripClasses(XoArray<XoRxClass*>& classes) override;

protected:
    void makeAttributeGrips(const ZelMvGripRequest& request, const Records& records,
                            ZelGripPointArray2& grips) override;
};

class ZelGripFactoryMvBlockRefEditAttributeJustification : public ZelGripFactoryMvBlockRefAttribute {
public:
    void gripClasses(XoArray<XoRxClass*>& classes) override;

protected:
    void makeAttributeGrips(const ZelMvGripRequest& request, const Records& records,
                            ZelGripPointArray2& grips) override;
};

class ZelGripFactoryMvBlockRefViewBlockOffset : public ZelGripFactoryMvBlockRefBase {
public:
    void gripClasses(XoArray<XoRxClass*>& classes) override;

protected:
    void addGrips(const ZelMvGripRequest& request, ZelGripPointArray2& grips) override;
    bool servesEachScale() const override { return false; }
};
