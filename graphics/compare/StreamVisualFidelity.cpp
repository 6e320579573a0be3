/*
 * Passes streamed lines and arcs as curves, together with the traits in force at that moment, to a
 * snapshot or a spatial tree. Pattern hatches and text can be dropped beforehand, depending on the
 * compare settings. Both circularArc and lineSegment end in record, which chooses the destination
 * anew for each curve.
 */
#include "graphics/compare/StreamVisualFidelity.h"

#include "base/display/DisplayObjects.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "graphics/compare/VisualFile.h"
#include "host/db/Database.h"
#include "host/db/entities/Hatch.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamVisualFidelity, ZelStreamVolo, xorxMake<ZelStreamVisualFidelity>)

static ZelVisualTraits traitsOf(const ZelStreamVolo& stream) {
    const XoGiTraits now = stream.currentTraits();
    return {.marker = now.marker,
            .layer = now.layer.handle(),
            .color = stream.currentColorIndex(),
            .linetype = now.linetype.handle(),
            .lineWeight = now.lineweight,
            .fillType = static_cast<int32_t>(now.fillType),
            .linetypeScale = now.linetypeScale,
            .plotStyleNameType = now.plotStyleType,
            .plotStyleNameId = now.plotStyle.handle(),
            .thickness = now.thickness,
            .displayRep = stream.displayRep() ? stream.displayRep()->handle() : XoDbHandle(),
            .entityClass = stream.currentEntity() ? stream.currentEntity()->isA() : nullptr};
}

ZelStreamVisualFidelity::ZelStreamVisualFidelity() : ZelStreamVolo(xodbWorkingDatabase()) {
    setStreamSwitch3(true);
    setStreamSwitch4(true);
}

// A skipped pattern hatch never reaches the base class, so nothing of it is streamed from here.
// Solid and gradient hatches pass whatever the setting.
void ZelStreamVisualFidelity::streamEntity(XoDbEntity* entity, bool flag) {
    const auto* hatch = xoCast<XoDbHatch>(entity);
    const bool isPattern = hatch && !hatch->isSolidFill() && !hatch->isGradient();
    if (!isPattern || !ZelVisualCompare::ignoreHatch())
        ZelStreamVolo::streamEntity(entity, flag);
}

void ZelStreamVisualFidelity::text(const XoGePoint3d& position, const XoGeVector3d& normal,
                                   const XoGeVector3d& direction, const wchar_t* string, int length, bool isRaw,
                                   double height, double widthFactor, double oblique) {
    if (string && !ZelVisualCompare::ignoreText())
        ZelStreamVolo::text(position, normal, direction, string, length, isRaw, height, widthFactor, oblique);
}

void ZelStreamVisualFidelity::circularArc(const XoGeCircArc3d& arc) {
    record(ZelGraphicsVectorArc(ZelVDiffArcData::of(arc)));
}

int ZelStreamVisualFidelity::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    // Sorting the ends makes a line drawn from A to B the same curve as one drawn from B to A.
    record(ZelGraphicsVectorLine(start, end).sorted());
    return 0;
}

// Does nothing without a target, even if a tree is set. The tree is used only if it is set and
// tree mode is on, and it gets no entity handle. The snapshot gets a default handle when no entity
// is current.
void ZelStreamVisualFidelity::record(const ZelGraphicsVectorCurve& curve) {
    if (!m_target)
        return;
    if (m_tree && ZelVisualCompare::treeMode())
        m_tree->addCurve(curve, traitsOf(*this));
    else
        m_target->recordCurve(curve, currentEntity() ? currentEntity()->handle() : XoDbHandle(), traitsOf(*this));
}
