// The constraint commands. They pick edges and points and report them to modules; the host has no solver, so they
// change nothing.
#pragma once

#include "host/db/SubentityPath.h"
#include "host/ed/commands/HostCommands.h"
#include "host/rx/ReactorList.h"

class XoDbObject;

enum class XoConstraintType : int32_t {
    Coincident = 0,
    Collinear = 1,
    Concentric = 2,
    Fix = 3,
    Parallel = 4,
    Perpendicular = 5,
    Horizontal = 6,
    Vertical = 7,
    Tangent = 8,
    Smooth = 9,
    Symmetric = 10,
    Equal = 11,
    LinearDimension = 12,
    HorizontalDimension = 13,
    VerticalDimension = 14,
    AlignedDimension = 15,
    AngularDimension = 16,
    RadiusDimension = 17,
    DiameterDimension = 18,
};

class XoConstraintSelectionCallback : public XoListedReactor {
public:
    static constexpr uint8_t kWantsPoint = 1;  // Without this flag an edge is wanted.

    // Called before each pick, with the last position of the cursor.
    virtual void selectionStarted(const XoGePoint3d& point, XoConstraintType type, uint8_t flags) = 0;
    virtual void subentityPicked(const XoDbFullSubentPath& path) = 0;
};

void xoedRegisterConstraintSelectionCallback(XoConstraintSelectionCallback* callback);
void xoedUnregisterConstraintSelectionCallback(XoConstraintSelectionCallback* callback);

// A protocol extension through which a class decides whether its objects show their constraints.
class xoedConstrBarVisibilityPE : public XoRxObject {
    XO_CLASS(xoedConstrBarVisibilityPE)

public:
    virtual bool isBarVisible(const XoDbObject* object) const = 0;
};

// The keywords of the coincident constraint, in the form that xoedInitGet takes, are this string of this module.
inline constexpr const wchar_t* kXoEdConstraintResources = L"XoCmUiRes";
inline constexpr int32_t kXoEdCoincidentKeywords = 240;

extern const XoEdHostCommands xoedConstraintCommands;
