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
    int component = 1;  // the component's number, which is also its marker
    const wchar_t* name = L"";
    int32_t bodyId = 1;  // bodies are numbered from 1 in drawing order
};

namespace Zel {

// The marker of a component's surface hatch is this value plus the component's number.
inline constexpr int64_t kSurfaceHatchMarkers = 900;
// The stream mode of 2D sections. In this mode, faces seen edge-on get no hatch, because its lines would coincide with
// the face's outline and would redraw the seam between merged bodies.
inline constexpr int kSection2dStreamMode = 2;

// Appends the body and, if the component has a material, its surface hatch. The material is pushed on the stream while
// they are drawn. They get its colours, unless the entity's display properties set one.
void appendBodyItems(const ZelDbEntity& entity, const ZelMaterialComponent& component, const XoGePolyhedron& body,
                     ZelDispItems& items);
// Appends the lines that represent a component in plan, with the material's colours as above.
void appendOutlineItem(const ZelDbEntity& entity, const ZelMaterialComponent& component, ZelDispItem::Graphics graphics,
                       ZelDispItems& items);

}  // namespace Zel
