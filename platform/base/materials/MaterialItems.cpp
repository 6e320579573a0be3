/*
 * Builds the display items that draw an entity's components with their materials. The append
 * functions wrap the graphics in a MaterialItem and, for a body that has a material, add a
 * SurfaceHatchItem. Nothing about the material is resolved at that point: when an item is drawn,
 * it looks up the properties for the stream's display set, decides whether to draw, pushes
 * materials and colour, and calls the virtual drawGraphics. The hatch item overrides that step and
 * hatches the body face by face, from its own copies of the body and the overrides.
 */
#include "base/materials/MaterialItems.h"

#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialOverrides.h"
#include "host/db/Opened.h"
#include "host/gi/HatchLines.h"
#include "siblings/modeler/Ostrel.h"

namespace {

using Props = ZelMaterialDisplayProps;
using HatchOverrides = std::vector<ZelDbSurfaceHatchOverride>;

constexpr size_t kMostLinesOnFace = 20000;  // a denser hatch is not drawn

// Looks up the material's display properties while drawing, because they depend on the stream's display set.
class MaterialItem : public ZelDispItem {
public:
    MaterialItem(ZelDispItem item, XoDbObjectId material, Props::Component component)
        : ZelDispItem(std::move(item)), m_material(material), m_component(component) {}

    // The pushes and pops enclose drawGraphics, so a subclass draws with the material and colour
    // already set and must leave both stacks as it found them.
    void draw(ZelStreamVolo& stream) const override {
        if (m_material.isNull())
            return ZelDispItem::draw(stream);
        // The representation comes from the stream, so the same item can look different in two
        // display sets. It is also passed on, because hatch overrides apply to one representation.
        const XoDbObjectId representation = Zel::materialRepresentation(Zel::displaySetId(stream));
        const XoDbOpened<Props> properties(Zel::materialDisplayProps(m_material, representation));
        const Look ofMaterial = properties ? properties->look(m_component) : Look();
        // The exception covers the body only: a hidden hatch or plan outline ends here in such
        // streams too.
        if (!ofMaterial.isShown && !(m_component == Props::kBodyOutline && stream.streamQuery6()))
            return;  // streams that want only bodies, for quantities or sections, also get those that are not shown

        // Stays unset if the properties can't be opened, because the && below then skips the call
        // that fills it.
        XoDbObjectId renderMaterial;
        const bool isRendered = properties && properties->getRenderMaterialId(renderMaterial) == Volo::ErrorStatus::Ok;
        if (isRendered)
            stream.pushMaterial(renderMaterial);
        // Pushed after the render material, so it is on top of the stack. The number of pops below
        // must match: two with a render material, one without.
        stream.pushMaterial(m_material);
        // A by-block colour means that the item has none of its own, so the material's colour is
        // used. Any other colour of the item wins over the material.
        stream.pushColor(look().color.isByBlock() ? ofMaterial.color : look().color);
        drawGraphics(stream, properties.get(), representation);
        stream.popColor();
        stream.popMaterial();
        if (isRendered)
            stream.popMaterial();
    }

private:
    // The properties are null if the material's could not be opened, so an override must check
    // them before use.
    virtual void drawGraphics(ZelStreamVolo& stream, const Props*, XoDbObjectId /*representation*/) const {
        ZelDispItem::draw(stream);
    }

    XoDbObjectId m_material;
    Props::Component m_component;
};

// Assigns a direction to one of six sides by its largest component. For example, (0.6, 0, 0.8) is
// top because 0.8 > 0.6. Ties go to the later tests: (0, 1, 1) is not steep enough for top and
// becomes back, and so does (1, 1, 0).
Props::Sides sideOf(const XoGeVector3d& normal) {
    if (std::abs(normal.z) > std::max(std::abs(normal.x), std::abs(normal.y)))
        return normal.z > 0 ? Props::kTop : Props::kBottom;
    if (std::abs(normal.x) > std::abs(normal.y))
        return normal.x > 0 ? Props::kRight : Props::kLeft;
    return normal.y > 0 ? Props::kBack : Props::kFront;
}

// Converts the face's loops to rings of edges in plane coordinates, one ring per loop and in the
// same order. The modulo closes the ring: with four vertices, the last edge runs from vertex 3 to
// vertex 0.
std::vector<XoGeRing2d> ringsOf(const XoGePolyhedron& body, const XoGePolyhedron::Face& face, const XoGePlane& plane) {
    std::vector<XoGeRing2d> rings;
    for (const XoGePolyhedron::Loop& loop : face.loops) {
        XoGeRing2d& ring = rings.emplace_back();
        for (size_t i = 0; i < loop.size(); ++i)
            ring.push_back(
                {plane.toPlane(body.vertices[loop[i]]), plane.toPlane(body.vertices[loop[(i + 1) % loop.size()]])});
    }
    return rings;
}

// The pattern starts at the point of the plane that is nearest to `origin`. On upright faces its X axis is horizontal.
void drawFaceHatch(const XoGePolyhedron& body, int index, const ZelHatchSettings& hatch, const XoGePoint3d& origin,
                   double rotation, ZelStreamVolo& stream) {
    const XoGePlane face = body.facePlane(index);
    // The same plane as the face's, but with its 2D origin moved to where the pattern starts. The
    // rings and the resulting lines must both be converted with this plane, or the lines would be
    // shifted on the face.
    const XoGePlane plane(face.closestPoint(origin), face.normal());
    const bool isUserDefined = hatch.type == ZelHatchSettings::kUserDefined;
    const XoGiHatchPattern pattern =
        isUserDefined ? xogiUserHatchPattern(hatch.spacing, hatch.isDouble) : xogiHatchPattern(hatch.patternName);
    std::vector<XoGiHatchLine> lines;
    // A user-defined pattern is already built with its actual spacing, so it gets scale 1 and the
    // hatch's scale is ignored.
    hatchLines(ringsOf(body, body.faces[index], plane), pattern, {}, hatch.angle + rotation,
               isUserDefined ? 1 : hatch.scale, lines, kMostLinesOnFace);
    for (const XoGiHatchLine& line : lines)
        stream.drawLineSegment(plane.toWorld(line.start), plane.toWorld(line.end));
}

// Compares directions in the body's coordinates: the view direction is taken back through the
// model transform and normalized, as that transform can scale. The dot product is then the cosine
// of the angle to the normal, which is 0 for a face seen edge-on. The sign doesn't matter.
bool isEdgeOnInSection(const XoGeVector3d& normal, const ZelStreamVolo& stream) {
    if (stream.currentStreamMode() != Zel::kSection2dStreamMode)
        return false;
    constexpr double kEdgeOn = 1e-6;
    const XoGeVector3d toViewer = (stream.modelTransform().inverse() * stream.viewDirection()).normal();
    return std::abs(toViewer.dotProduct(normal)) < kEdgeOn;
}

class SurfaceHatchItem : public MaterialItem {
public:
    SurfaceHatchItem(ZelDispItem item, XoDbObjectId material, XoGePolyhedron body, HatchOverrides overrides)
        : MaterialItem(std::move(item), material, Props::kSurfaceHatch),
          m_body(std::move(body)),
          m_overrides(std::move(overrides)) {}

private:
    void drawGraphics(ZelStreamVolo& stream, const Props* properties, XoDbObjectId representation) const override {
        // Streams that want only bodies get no hatch, even where the material shows it.
        if (!properties || stream.streamQuery6())
            return;
        const ZelHatchSettings& hatch = properties->hatch(Props::kSurfaceHatch);
        for (int i = 0; i < static_cast<int>(m_body.faces.size()); ++i) {
            if (m_body.faces[i].flags & XoGePolyhedron::kHiddenFacet ||
                isEdgeOnInSection(m_body.facePlane(i).normal(), stream))
                continue;
            // An override decides alone for its face. If it hides the hatch, neither branch below
            // runs, and if it shows one, the material's hatched sides are not consulted. Faces
            // without an override measure the pattern from the entity's origin, so that it doesn't
            // depend on the face's own vertices.
            const ZelDbSurfaceHatchOverride* own = overrideOf(m_body.faces[i], representation);
            if (own && own->isShown)
                drawFaceHatch(m_body, i, hatch, own->point, own->rotation, stream);
            else if (!own && properties->hatchedSides() & sideOf(m_body.facePlane(i).normal()))
                drawFaceHatch(m_body, i, hatch, XoGePoint3d::kOrigin, 0, stream);
        }
    }

    // The override that was added last takes precedence.
    const ZelDbSurfaceHatchOverride* overrideOf(const XoGePolyhedron::Face& face, XoDbObjectId representation) const {
        // Runs from the back, so it relies on the vector being in the entity's order. The returned
        // pointer refers to an element of m_overrides and is valid as long as the item.
        for (auto one = m_overrides.rbegin(); one != m_overrides.rend(); ++one)
            if (one->faceTag == face.tag() && Zel::isSameRepresentation(one->representation, representation))
                return &*one;
        return nullptr;
    }

    XoGePolyhedron m_body;
    HatchOverrides m_overrides;
};

// Copies the overrides of one body and keeps their order, on which the precedence in overrideOf
// depends.
HatchOverrides hatchOverridesOf(const ZelDbEntity& entity, int32_t bodyId) {
    HatchOverrides found;
    for (int i = 0; i < entity.overrideCount(); ++i)
        if (const auto* one = xoCast<ZelDbSurfaceHatchOverride>(entity.overrideAt(i)); one && one->bodyId == bodyId)
            found.push_back(*one);
    return found;
}

}  // namespace

void Zel::appendBodyItems(const ZelDbEntity& entity, const ZelMaterialComponent& component, const XoGePolyhedron& body,
                          ZelDispItems& items) {
    const XoDbObjectId material = entity.componentMaterial(component.component);
    // The lambda captures the body by value, because it runs when the item is drawn, after this
    // function has returned.
    const ZelDispItem solid(entity.id(), component.name, component.component,
                            [body](ZelStreamVolo& stream) { stream.drawBody(Ostrel::Body(body)); });
    items.push_back(std::make_unique<MaterialItem>(solid, material, Props::kBodyOutline));
    // Without a material there are no hatch settings to look up. The body item above is still
    // drawn, as a plain item.
    if (material.isNull())
        return;
    // The offset keeps the hatch's marker apart from the body's: component 2 has marker 2 and its
    // hatch 902.
    const ZelDispItem hatch(entity.id(), L"Surface Hatch", kSurfaceHatchMarkers + component.component);
    items.push_back(
        std::make_unique<SurfaceHatchItem>(hatch, material, body, hatchOverridesOf(entity, component.bodyId)));
}

void Zel::appendOutlineItem(const ZelDbEntity& entity, const ZelMaterialComponent& component,
                            ZelDispItem::Graphics graphics, ZelDispItems& items) {
    const ZelDispItem outline(entity.id(), component.name, component.component, std::move(graphics));
    items.push_back(
        std::make_unique<MaterialItem>(outline, entity.componentMaterial(component.component), Props::kPlanOutline));
}
