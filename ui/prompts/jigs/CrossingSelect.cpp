/*
 * Turns a picked window into a map from object ids to their transforms. The base class asks for
 * the corners and calls onRectangle(), which runs a nested selection with the window and sorts its
 * entries: wanted objects are stored directly, and block references that are not wanted themselves
 * are searched for wanted objects.
 */
#include "ui/prompts/jigs/CrossingSelect.h"

#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "ui/prompts/PrNestedEntitySet.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

namespace {
constexpr int32_t kCrossingFirstCorner = 12109, kCrossingSecondCorner = 12110;
}

ZelUiPrNestedEntCrossingSelect::ZelUiPrNestedEntCrossingSelect(XoRxClass* wantedClass)
    : ZelUiPrNestedEntCrossingSelect(zelText(kCrossingFirstCorner), zelText(kCrossingSecondCorner), wantedClass) {}

ZelUiPrNestedEntCrossingSelect::ZelUiPrNestedEntCrossingSelect(const ZelRmCString& firstMessage,
                                                               const ZelRmCString& secondMessage,
                                                               XoRxClass* wantedClass)
    : ZelUiPromptCorners(firstMessage, secondMessage, L"") {
    XoGeMatrix3d matrix;
    setPlane(Zelu::elevationMatrix(matrix));
    addClass(wantedClass);
}

ZelUiPrNestedEntCrossingSelect::ZelUiPrNestedEntCrossingSelect(const ZelRmCString& message,
                                                               const XoGePoint2d& firstCorner, XoRxClass* wantedClass)
    : ZelUiPrNestedEntCrossingSelect(message, message, wantedClass) {
    // With one corner already present, the base class shows the second message, and the next point
    // completes the rectangle.
    corners.append(firstCorner);
}

void ZelUiPrNestedEntCrossingSelect::onRectangle() {
    selected.clear();
    // The result is empty if both corners coincide.
    if (result.length() < 2)
        return;
    ZelUiPrNestedEntitySet prompt(nullptr);
    // The first two results are opposite corners in world coordinates, but the window is passed in
    // the UCS.
    prompt.setCrossingWindow(true, Zel::wcsToUcs(result[0]), Zel::wcsToUcs(result[1]));
    for (XoRxClass* objectClass : m_wantedClasses.classes())
        prompt.addAllowedClass(objectClass);
    // Block references must be selectable even if they are not wanted, since the loop below looks
    // into them.
    prompt.addAllowedClass(XoDbBlockReference::desc());
    prompt.setKeepPickfirst(true);
    if (prompt.go() != PromptResult::Value)
        return;
    for (const ZelObjectEntry& entry : prompt.nestedPicks().entries) {
        if (isWantedClass(entry.id)) {
            selected.try_emplace(entry.id, Selected{!entry.path.isEmpty(), entry.toWorld()});
            continue;
        }
        const XoDbOpened<XoDbBlockReference> reference(entry.id);
        // If the reference can't be opened, the block is null too and the loop has no ids, so
        // `reference` is not used below when it is null.
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        // Looks one level deep: a reference inside this block is stored if its class is wanted,
        // but it is not opened in turn.
        for (XoDbObjectId id : block ? block->entityIds() : XoDbObjectIdArray())
            if (isWantedClass(id))
                selected.try_emplace(id, Selected{true, entry.toWorld() * reference->blockTransform()});
    }
}
