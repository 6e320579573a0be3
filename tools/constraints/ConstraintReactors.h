// One reactor for each of the host's constraint commands. While the command runs, it keeps the picking support of
// ConstraintPicking.h and the watch for the Tab key in place.
#pragma once

#include "host/ed/EditorReactors.h"

class ZelCommandReactorConstraintBase : public XoEdCommandReactor {
    XO_CLASS(ZelCommandReactorConstraintBase)

public:
    void commandWillStart(XoEdCommand* command) override;
    void commandEnded(XoEdCommand* command) override;

    virtual const wchar_t* commandName() const = 0;
    virtual void attachTo(XoEdCommand* command);  // Does nothing for a command of another name.
    virtual void detachFromCommandStack();
};

class ZelCommandReactorGeomConstraint : public ZelCommandReactorConstraintBase {
    XO_CLASS(ZelCommandReactorGeomConstraint)

public:
    void commandWillStart(XoEdCommand* command) override;
    const wchar_t* commandName() const override { return L"GeomConstraint"; }
};

class ZelCommandReactorDimConstraint : public ZelCommandReactorConstraintBase {
    XO_CLASS(ZelCommandReactorDimConstraint)

public:
    void commandWillStart(XoEdCommand* command) override;
    const wchar_t* commandName() const override { return L"DimConstraint"; }
};

class ZelCommandReactorAutoConstraint : public ZelCommandReactorConstraintBase {
    XO_CLASS(ZelCommandReactorAutoConstraint)

public:
    void commandWillStart(XoEdCommand* command) override;
    const wchar_t* commandName() const override { return L"AutoConstrain"; }
};

// The reactor of one kind of constraint differs from that of its family only in the name of its command.
#define ZEL_CONSTRAINT_REACTOR(Family, Kind, prefix)                                                   \
    class ZelCommandReactor##Family##Constraint##Kind : public ZelCommandReactor##Family##Constraint { \
        XO_CLASS(ZelCommandReactor##Family##Constraint##Kind)                                          \
    public:                                                                                            \
        const wchar_t* commandName() const override { return prefix #Kind; }                           \
    };

ZEL_CONSTRAINT_REACTOR(Geom, Horizontal, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Vertical, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Perpendicular, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Tangent, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Parallel, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Smooth, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Coincident, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Collinear, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Concentric, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Symmetric, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Equal, L"gc")
ZEL_CONSTRAINT_REACTOR(Geom, Fix, L"gc")
ZEL_CONSTRAINT_REACTOR(Dim, Linear, L"dc")
ZEL_CONSTRAINT_REACTOR(Dim, Aligned, L"dc")
ZEL_CONSTRAINT_REACTOR(Dim, Horizontal, L"dc")
ZEL_CONSTRAINT_REACTOR(Dim, Vertical, L"dc")
ZEL_CONSTRAINT_REACTOR(Dim, Angular, L"dc")
ZEL_CONSTRAINT_REACTOR(Dim, Radius, L"dc")
ZEL_CONSTRAINT_REACTOR(Dim, Diameter, L"dc")

#undef ZEL_CONSTRAINT_REACTOR

// Attaches the reactors to their commands as the host adds them.
class ZelCoreConstraintCommandStackReactor : public XoEdCommandStackReactor {
    XO_CLASS(ZelCoreConstraintCommandStackReactor)

public:
    void commandAdded(XoEdCommand* command) override;
    void commandEnded(XoEdCommand* command) override;
};

// The module registers this class, and never makes an object of it.
class ZelCommandReactorDim : public XoEdCommandReactor {
    XO_CLASS(ZelCommandReactorDim)
};

void attachConstraintCommandReactor(XoEdCommand* command);
