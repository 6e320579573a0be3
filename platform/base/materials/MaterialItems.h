// Display components that are made of a material. An entity with materials overrides `materialComponentCount` and
// builds its items with these functions:
//
//   void ZelDbThing::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
//       Zel::appendBodyItems(*this, {.component = 1, .name = L"Body"}, body(), items);
//   }
#pragma once

#include "base/display/DisplayItems.h"
#include "host/ge/Polyhedron.h"

struct ZelMaterialComponent {
    int component = 1;  // its number among the entity's materials, and its marker
    const wchar_t* name = L"";
    int32_t bodyId = 1;  // the entity's bodies count from 1 in drawing order
};

namespace Zel {

// The marker of a component's surface hatch is this plus the component's number.
inline constexpr int64_t kSurfaceHatchMarkers = 900;
// The stream mode of 2D sections. In it, faces that are seen edge on get no hatch: their lines would pile up on the
// face's outline, and draw the seam between merged bodies again.
inline constexpr int kSection2dStreamMode = 2;

// Appends the body and, if the component has a material, its surface hatch. The material is pushed on the stream while
// they draw, and gives them its colours unless the entity's display properties name one.
void appendBodyItems(const ZelDbEntity& entity, const ZelMaterialComponent& component, const XoGePolyhedron& body,
                     ZelDispItems& items);
// The same for the lines that stand for a component in plan.
void appendOutlineItem(const ZelDbEntity& entity, const ZelMaterialComponent& component, ZelDispItem::Graphics graphics,
                       ZelDispItems& items);

}  // namespace Zel
