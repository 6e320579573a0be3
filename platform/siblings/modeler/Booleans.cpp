// Boolean operations are computed in the planes of the faces by the planar engine; nothing is clipped in space.
//
// 1. A face that stays clear of the other body's box is kept or dropped as it is.
// 2. The other faces are sorted into their planes. Both bodies are sliced just below and just above each such plane.
// 3. The result has a face where it is solid on one side of the plane and empty on the other. The face gets the tag of
//    the face that was there before. If both bodies had one, that of the first body is used.
// 4. The builder joins the faces. A result that is not closed is refused.
#include "siblings/modeler/BodyBuilder.h"
#include "siblings/modeler/Slicer.h"

namespace Ostrel {

namespace {

using Level = Slicer::Level;

enum class Operation { Unite, Subtract, Intersect };

bool isSolid(Operation operation, bool isInFirst, bool isInSecond) {
    switch (operation) {
        case Operation::Unite:
            return isInFirst || isInSecond;
        case Operation::Subtract:
            return isInFirst && !isInSecond;
        case Operation::Intersect:
            break;
    }
    return isInFirst && isInSecond;
}

bool isCovered(const int* windings) {
    return windings[0] != 0;
}

// The groups of one plane's arrangement. Each kind of face in the plane adds one.
enum Group : int32_t { kFirstBelow, kSecondBelow, kFirstAbove, kSecondAbove, kFirstKind };

class Boolean {
public:
    Boolean(const XoGePolyhedron& first, const XoGePolyhedron& second, Operation operation)
        : m_operands{&first, &second}, m_operation(operation) {
        m_builder.addSource(first);
        m_builder.addSource(second);
    }

    Body run() {
        sortOutFaces(0);
        sortOutFaces(1);
        // The largest face gives the most exact plane.
        std::sort(m_pending.begin(), m_pending.end(),
                  [](const Pending& a, const Pending& b) { return a.area < b.area; });
        while (!m_pending.empty())
            workOutPlaneOf(m_pending.back());
        return m_builder.finish();
    }

private:
    struct Pending {
        int operand;
        const XoGePolyhedron::Face* face;
        XoGeVector3d areaVector;
        double area;
    };
    struct Kind {
        BodyBuilder::FaceKind face;
        bool looksUp;  // in the result
        bool operator==(const Kind&) const = default;
    };

    void sortOutFaces(int operand) {
        const XoGePolyhedron& shape = *m_operands[operand];
        const XoDbExtents otherBox = m_operands[1 - operand]->extents();
        const bool keepsOutside = isSolid(m_operation, operand == 0, operand == 1);
        for (const XoGePolyhedron::Face& face : shape.faces) {
            const XoGePolyhedron::Loop& outline = face.loops.front();
            const XoGePoint3d& origin = shape.vertices[outline.front()];
            XoDbExtents box(origin, origin);
            XoGeVector3d areaVector;
            for (size_t i = 1; i < outline.size(); ++i) {
                box.addPoint(shape.vertices[outline[i]]);
                areaVector +=
                    (shape.vertices[outline[i - 1]] - origin).crossProduct(shape.vertices[outline[i]] - origin);
            }
            if (box.meets(otherBox, absoluteTolerance) && areaVector.lengthSqrd() > 0)
                m_pending.push_back({operand, &face, areaVector, areaVector.length()});
            else if (keepsOutside)
                m_builder.keepFace(operand, face);
        }
    }

    // Removes the face and all others in its plane from the pending ones.
    void workOutPlaneOf(const Pending largest) {
        const XoGePoint3d& origin = m_operands[largest.operand]->vertices[largest.face->loops.front().front()];
        const XoGePlane plane(origin, largest.areaVector / largest.area);
        const Slicer slicers[] = {{*m_operands[0], plane}, {*m_operands[1], plane}};
        const auto isInPlane = [&](const Pending& pending) {
            return pending.face == largest.face || slicers[pending.operand].isInPlane(*pending.face);
        };

        std::vector<XoGeEdge2d> edges;
        std::vector<Kind> kinds;
        for (const int operand : {0, 1}) {
            slicers[operand].slice(Level::JustBelow, kFirstBelow + operand, edges);
            slicers[operand].slice(Level::JustAbove, kFirstAbove + operand, edges);
            for (const Pending& pending : m_pending)
                if (pending.operand == operand && isInPlane(pending))
                    addOutline(pending, plane, kinds, edges);
        }
        std::erase_if(m_pending, isInPlane);

        const XoGeArrangement2d arrangement(edges, absoluteTolerance);
        for (size_t i = 0; i < kinds.size(); ++i)
            m_builder.addFaces(
                arrangement, [&](const int* windings) { return isFaceOfKind(windings, kinds, i); }, plane,
                kinds[i].face, kinds[i].looksUp);
    }

    void addOutline(const Pending& pending, const XoGePlane& plane, std::vector<Kind>& kinds,
                    std::vector<XoGeEdge2d>& edges) const {
        const bool isTurnedOver = m_operation == Operation::Subtract && pending.operand == 1;
        const bool looksUp = pending.areaVector.dotProduct(plane.normal()) > 0;
        const Kind kind{m_builder.kindOf(pending.operand, *pending.face), looksUp != isTurnedOver};
        const auto index = static_cast<int32_t>(std::find(kinds.begin(), kinds.end(), kind) - kinds.begin());
        if (index == std::ssize(kinds))
            kinds.push_back(kind);
        const std::vector<XoGePoint3d>& vertices = m_operands[pending.operand]->vertices;
        for (const XoGePolyhedron::Loop& loop : pending.face->loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const XoGePoint3d &from = vertices[loop[i]], &to = vertices[loop[(i + 1) % loop.size()]];
                addFlatEdge(plane, looksUp ? from : to, looksUp ? to : from, kFirstKind + index, edges);
            }
    }

    bool isFaceOfKind(const int* windings, const std::vector<Kind>& kinds, size_t wanted) const {
        const bool isSolidBelow = isSolid(m_operation, windings[kFirstBelow] != 0, windings[kSecondBelow] != 0);
        const bool isSolidAbove = isSolid(m_operation, windings[kFirstAbove] != 0, windings[kSecondAbove] != 0);
        if (isSolidBelow == isSolidAbove)
            return false;
        for (size_t i = 0; i <= wanted; ++i)
            if (windings[kFirstKind + i] != 0 && kinds[i].looksUp == isSolidBelow)
                return i == wanted;
        return false;
    }

    const XoGePolyhedron* m_operands[2];
    Operation m_operation;
    BodyBuilder m_builder;
    std::vector<Pending> m_pending;
};

Body checked(Body result) {
    if (!result.isValid())
        throw ErrorCode(ErrorCode::kNoResult);
    return result;
}

Body combined(const Body& first, const Body& second, Operation operation) {
    if (!first.isValid() || !second.isValid())
        throw ErrorCode(ErrorCode::kNotClosed);
    return checked(Boolean(first.polyhedron(), second.polyhedron(), operation).run());
}

// Adds what lies below the plane of a face that reaches through it.
void addLowerPart(BodyBuilder& builder, const XoGePolyhedron& shape, int index, const Slicer& slicer) {
    const XoGePolyhedron::Face& face = shape.faces[index];
    const XoGePlane plane = shape.facePlane(index);
    std::vector<XoGeEdge2d> edges;
    for (const XoGePolyhedron::Loop& loop : face.loops)
        for (size_t i = 0; i < loop.size(); ++i) {
            const int32_t from = loop[i], to = loop[(i + 1) % loop.size()];
            const bool isFromAbove = slicer.isAbove(from, Level::JustBelow),
                       isToAbove = slicer.isAbove(to, Level::JustBelow);
            if (!isFromAbove || !isToAbove)
                addFlatEdge(plane, isFromAbove ? slicer.crossing(to, from) : shape.vertices[from],
                            isToAbove ? slicer.crossing(from, to) : shape.vertices[to], 0, edges);
        }
    std::vector<Slicer::Segment> cutLines;
    slicer.sliceFace(face, Level::JustBelow, cutLines);
    for (const Slicer::Segment& line : cutLines)
        addFlatEdge(plane, line.end, line.start, 0, edges);
    builder.addFaces(XoGeArrangement2d(edges, absoluteTolerance), isCovered, plane, builder.kindOf(0, face), true);
}

}  // namespace

Body Body::united(const Body& other) const {
    return combined(*this, other, Operation::Unite);
}

Body Body::subtracted(const Body& other) const {
    return combined(*this, other, Operation::Subtract);
}

Body Body::intersected(const Body& other) const {
    return combined(*this, other, Operation::Intersect);
}

Body Body::cut(const XoGePlane& plane, uint8_t capTag) const {
    const XoGePolyhedron& shape = polyhedron();
    const Slicer slicer(shape, plane);
    const auto reachesAbove = [&](const XoGePolyhedron::Face& face) { return slicer.reachesAbovePlane(face); };
    if (std::none_of(shape.faces.begin(), shape.faces.end(), reachesAbove))
        return *this;

    BodyBuilder builder;
    builder.addSource(shape);
    const auto isBelow = [&](int32_t vertex) { return !slicer.isAbove(vertex, Level::JustBelow); };
    for (int i = 0; i < faceCount(); ++i) {
        const XoGePolyhedron::Face& face = shape.faces[i];
        if (std::none_of(face.loops.front().begin(), face.loops.front().end(), isBelow))
            continue;
        if (reachesAbove(face))
            addLowerPart(builder, shape, i, slicer);
        else
            builder.keepFace(0, face);
    }
    if (!isValid())
        return builder.finish();

    // The cap is computed near the body, because the origin of the plane can be far away.
    const XoGePlane capPlane(plane.closestPoint(shape.vertices.front()), plane.xAxis(), plane.yAxis());
    std::vector<Slicer::Segment> outline;
    for (const XoGePolyhedron::Face& face : shape.faces)
        slicer.sliceFace(face, Level::JustBelow, outline);
    std::vector<XoGeEdge2d> edges;
    for (const Slicer::Segment& line : outline)
        addFlatEdge(capPlane, line.start, line.end, 0, edges);
    builder.addFaces(XoGeArrangement2d(edges, absoluteTolerance), isCovered, capPlane, {.flags = capTag}, true);
    return checked(builder.finish());
}

}  // namespace Ostrel
