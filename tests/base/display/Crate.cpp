/*
 * Draws the test entity in its own coordinates, starting at the origin: a box for the model view,
 * and an outline with a diagonal for every other view. It also declares one standard
 * representation for each of the two views.
 */
#include "Crate.h"

#include "base/display/StreamVolo.h"
#include "siblings/modeler/Ostrel.h"

XO_CLASS_BODY_NAMED(Crate, L"Crate", L"ZelDbEntity", xorxMake<Crate>, 0, L"CRATE", nullptr)

static constexpr double kSize = 10;

// Constructing these two static objects is all that is needed to declare the views; nothing else
// here uses their names.
static const ZelStandardRepresentation kPlan(L"CratePlan", ZelStandardRepresentation::kPlanSet,
                                             [] { return new ZelDbDispRep(L"Crate", ZelDbDispRep::View::Plan); });
static const ZelStandardRepresentation kModel(L"CrateModel", ZelStandardRepresentation::kModelSet,
                                              [] { return new ZelDbDispRep(L"Crate", ZelDbDispRep::View::Model); });

static XoGePolyhedron box() {
    XoGePolyhedron body;
    // The bits of i choose the corner, bit 0 for x, bit 1 for y and bit 2 for z, so vertex 5 is
    // (10, 0, 10).
    for (int i = 0; i < 8; ++i)
        body.vertices.push_back({i & 1 ? kSize : 0, i & 2 ? kSize : 0, i & 4 ? kSize : 0});
    // Each loop runs counterclockwise when seen from outside, so that the normals point outwards:
    // 0, 2, 3 gives -z for the bottom.
    for (const auto& loop : std::vector<XoGePolyhedron::Loop>{
             {0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
        body.faces.push_back({{loop}});
    return body;
}

void Crate::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    if (representation.view() == ZelDbDispRep::View::Model) {
        items.push_back(std::make_unique<ZelDispItem>(
            id(), L"Body", kBody, [](ZelStreamVolo& stream) { stream.drawBody(Ostrel::Body(box())); }));
        return;
    }
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Outline", kOutline, [](ZelStreamVolo& stream) {
        const XoGePoint3d corners[] = {{0, 0, 0}, {kSize, 0, 0}, {kSize, kSize, 0}, {0, kSize, 0}};
        stream.drawPolyline(corners, 4, true);
    }));
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Diagonal", kDiagonal, [](ZelStreamVolo& stream) {
        stream.drawLineSegment({0, 0, 0}, {kSize, kSize, 0});
    }));
    // Relies on the diagonal being the item added last.
    items.back()->look() = diagonalLook;
}
