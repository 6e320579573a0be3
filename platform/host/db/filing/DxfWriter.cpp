// Writes a drawing as a ".dxf" file in the oldest common form: ASCII with CR LF, without a header section and a version
// name. The first comment has the version code and the units, for DxfReader.cpp.
//
//   TABLES    linetypes, layers, text styles
//   BLOCKS    all blocks, and the paper layouts except the one shown last. A layout is called "PAPER_SPACE_<n>", and
//             the comment before it contains its name.
//   ENTITIES  the entities of model space, and those of the paper layout shown last, which have the code 67
//
// An entity that the format doesn't support is exploded. Its parts are written as an anonymous block with one reference
// to it. Angles are in degrees. The points of flat entities are in the coordinate system of their normal.
#include <charconv>

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/filing/DxfGroups.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/Styles.h"
#include "host/gi/DrawRecorder.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

constexpr int kChords = 128;  // number of segments of a polyline that replaces an ellipse or spline

class Writer {
public:
    Writer(XoDbDatabase& drawing, int precision, XoDbDxfReport& report)
        : m_drawing(drawing), m_precision(std::clamp(precision, 1, 17)), m_report(report) {}

    std::string write(int version) {
        // The entities are written first, since some of them add blocks. In the file, the blocks come before them.
        std::string entities;
        std::swap(m_out, entities);
        section("ENTITIES", [&] {
            space(m_drawing.modelSpaceId(), false);
            space(m_drawing.paperSpaceId(), true);
        });
        std::swap(m_out, entities);
        const std::string blocks = blocksSection();
        noteObjectsOfModules();

        put(999, "VERSION " + std::to_string(version) + " UNITS " +
                     std::to_string(m_drawing.header().integer(XoDbSetting::InsertionUnits)));
        section("TABLES", [&] { tables(); });
        m_out += blocks + entities;
        put(0, "EOF");
        return std::move(m_out);
    }

private:
    // ---- pairs ----

    void put(int code, std::string_view value) {
        const std::string number = std::to_string(code);
        m_out.append(number.size() < 3 ? 3 - number.size() : 0, ' ');
        m_out.append(number).append("\r\n").append(value).append("\r\n");
    }
    void put(int code, int value) { put(code, std::to_string(value)); }
    void put(int code, double value) {
        char digits[40];
        const auto end =
            std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, m_precision).ptr;
        std::string text(digits, end);
        if (text.find_first_of(".e") == std::string::npos)
            text += ".0";
        put(code, text);
    }
    void put(int code, const std::wstring& value) { put(code, std::string_view(xodbEncodeDxfText(value))); }
    void point(int code, const XoGePoint3d& point) {
        put(code, point.x);
        put(code + 10, point.y);
        put(code + 20, point.z);
    }
    void normal(const XoGeVector3d& normal) {
        if (!normal.isEqualTo(XoGeVector3d::kZAxis))
            point(210, XoGePoint3d(normal.x, normal.y, normal.z));
    }
    void thickness(double thickness) {
        if (thickness != 0)
            put(39, thickness);
    }
    // Converts a point of a flat entity to the coordinate system of its normal.
    static XoGePoint3d flat(const XoGePoint3d& point, const XoGeVector3d& normal) {
        return XoGeMatrix3d::planeToWorld(normal).inverse() * point;
    }
    template <class Content>
    void section(const char* name, Content content) {
        put(0, "SECTION");
        put(2, name);
        content();
        put(0, "ENDSEC");
    }

    // ---- tables ----

    template <class Record, class Content>
    void table(XoDbTable kind, const char* name, Content content) {
        const XoDbObjectIdArray records = XoDbObjectAccess::peek<XoDbSymbolTable>(m_drawing.tableId(kind))->records();
        put(0, "TABLE");
        put(2, name);
        put(70, records.length());
        for (const XoDbObjectId id : records)
            if (const auto* record = XoDbObjectAccess::peek<Record>(id)) {
                put(0, name);
                put(2, std::wstring(record->name()));
                content(*record);
            }
        put(0, "ENDTAB");
    }

    void tables() {
        table<XoDbLinetypeTableRecord>(XoDbTable::Linetypes, "LTYPE", [&](const XoDbLinetypeTableRecord& linetype) {
            put(70, 0);
            put(3, linetype.description());
            put(72, 65);
            put(73, static_cast<int>(linetype.dashes().size()));
            put(40, linetype.patternLength());
            for (const double dash : linetype.dashes())
                put(49, dash);
        });
        table<XoDbLayerTableRecord>(XoDbTable::Layers, "LAYER", [&](const XoDbLayerTableRecord& layer) {
            put(70, layer.isFrozen() + 4 * layer.isLocked());
            put(62, layer.color().colorIndex() * (layer.isOff() ? -1 : 1));
            put(6, nameOf(layer.linetypeId(), L"Continuous"));
        });
        table<XoDbTextStyleTableRecord>(XoDbTable::TextStyles, "STYLE", [&](const XoDbTextStyleTableRecord& style) {
            put(70, 0);
            put(40, style.textSize());
            put(41, style.widthFactor());
            put(50, style.obliquingAngle() * kXoDbDxfDegrees);
            put(71, 0);
            put(3, style.font());
        });
    }

    static std::wstring nameOf(XoDbObjectId id, const wchar_t* otherwise) {
        const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
        return record ? record->name() : otherwise;
    }

    // ---- blocks ----

    // Returns the stem with the next number after `number` that gives an unused block name.
    std::wstring freeBlockName(const wchar_t* stem, int& number) const {
        for (;;) {
            const std::wstring name = stem + std::to_wstring(++number);
            if (xodbFindRecord(m_drawing, XoDbTable::Blocks, name.c_str()).isNull())
                return name;
        }
    }

    std::string blocksSection() {
        std::string others;
        std::swap(m_out, others);
        section("BLOCKS", [&] {
            int layouts = 1;
            for (const XoDbObjectId id :
                 XoDbObjectAccess::peek<XoDbSymbolTable>(m_drawing.tableId(XoDbTable::Blocks))->records()) {
                const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
                if (!record || id == m_drawing.modelSpaceId() || id == m_drawing.paperSpaceId())
                    continue;
                if (const auto* layout = XoDbObjectAccess::peek<XoDbLayout>(record->layoutId())) {
                    put(999, L"LAYOUT " + std::wstring(layout->layoutName()));
                    block(*record, freeBlockName(L"PAPER_SPACE_", layouts));
                } else {
                    block(*record, record->name());
                }
            }
            for (const Picture& picture : m_pictures) {
                beginBlock(picture.name, {}, 1);
                m_isInPicture = true;
                for (const auto& part : picture.parts)
                    entity(*part);
                m_isInPicture = false;
                put(0, "ENDBLK");
            }
        });
        std::swap(m_out, others);
        return others;
    }

    void beginBlock(const std::wstring& name, const XoGePoint3d& origin, int flags) {
        put(0, "BLOCK");
        put(8, "0");
        put(2, name);
        put(70, flags);
        point(10, origin);
    }

    void block(const XoDbBlockTableRecord& record, const std::wstring& name) {
        const bool isReference = record.isFromExternalReference();
        beginBlock(name, record.origin(), record.isAnonymous() + 4 * isReference);
        if (isReference)
            put(1, std::wstring(record.pathName()));
        else
            entitiesOf(record);
        put(0, "ENDBLK");
    }

    void space(XoDbObjectId id, bool isPaper) {
        m_isPaper = isPaper;
        if (const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id))
            entitiesOf(*record);
        m_isPaper = false;
    }

    void entitiesOf(const XoDbBlockTableRecord& record) {
        for (const XoDbObjectId id : record.entityIds())
            if (const auto* found = XoDbObjectAccess::peek<XoDbEntity>(id)) {
                noteLosses(*found);
                entity(*found);
            }
    }

    // ---- losses ----

    void noteLosses(const XoDbEntity& e) {
        if (isSimplified(e))
            ++m_report.changed[e.isA()->name() + std::wstring(L" to plain geometry")];
        if (e.lineweight() != XoGiTraits::kLineweightByLayer)
            ++m_report.leftOut[L"lineweights"];
        if (e.color().method() == XoCmColor::Method::Rgb)
            ++m_report.changed[L"true colours to colour numbers"];
    }

    static bool isSimplified(const XoDbEntity& e) {
        const XoRxClass* const kept[] = {XoDbLine::desc(),       XoDbPoint::desc(),    XoDbArc::desc(),
                                         XoDbCircle::desc(),     XoDbFace::desc(),     XoDbSolid::desc(),
                                         XoDbTrace::desc(),      XoDbPolyline::desc(), XoDb2dPolyline::desc(),
                                         XoDb3dPolyline::desc(), XoDbText::desc(),     XoDbBlockReference::desc(),
                                         XoDbViewport::desc()};
        return std::none_of(std::begin(kept), std::end(kept), [&](const XoRxClass* kind) { return e.isKindOf(kind); });
    }

    void noteObjectsOfModules() {
        m_drawing.forEachObject(XoDbObject::desc(), [&](XoDbObjectId id) {
            const XoRxClass* const kind = id.runtimeClass();
            const bool isOfModule =
                !std::wstring_view(kind->name()).starts_with(L"Xo") || kind == XoDbProxyObject::desc();
            if (isOfModule && !kind->isDerivedFrom(XoDbEntity::desc()))
                ++m_report.leftOut[L"styles, definitions and other data of modules"];
        });
    }

    // ---- entities ----

    void begin(const char* name, const XoDbEntity& entity) {
        put(0, name);
        put(8, nameOf(entity.layerId(), L"0"));
        if (!entity.linetypeId().isNull())
            put(6, entity.linetype());
        if (!entity.color().isByLayer())
            put(62, entity.colorIndex());
        if (!entity.isVisible())
            put(60, 1);
        if (m_isPaper)
            put(67, 1);
    }

    void entity(const XoDbEntity& e) {
        if (const auto* line = xoCast<XoDbLine>(&e)) {
            begin("LINE", e);
            point(10, line->startPoint());
            point(11, line->endPoint());
            thickness(line->thickness());
            normal(line->normal());
        } else if (const auto* place = xoCast<XoDbPoint>(&e)) {
            begin("POINT", e);
            point(10, place->position());
        } else if (const auto* arc = xoCast<XoDbArc>(&e)) {
            begin("ARC", e);
            round(*arc);
            put(50, arc->startAngle() * kXoDbDxfDegrees);
            put(51, arc->endAngle() * kXoDbDxfDegrees);
        } else if (const auto* circle = xoCast<XoDbCircle>(&e)) {
            begin("CIRCLE", e);
            round(*circle);
        } else if (const auto* face = xoCast<XoDbFace>(&e)) {
            begin("3DFACE", e);
            int hidden = 0;
            for (int i = 0; i < 4; ++i) {
                point(10 + i, face->vertexAt(i));
                hidden |= !face->isEdgeVisible(i) << i;
            }
            put(70, hidden);
        } else if (xoCast<XoDbSolid>(&e) || xoCast<XoDbTrace>(&e)) {
            const auto& area = static_cast<const XoDbFilledArea&>(e);
            begin(xoCast<XoDbSolid>(&e) ? "SOLID" : "TRACE", e);
            for (int i = 0; i < 4; ++i)
                point(10 + i, flat(area.pointAt(i), area.normal()));
            thickness(area.thickness());
            normal(area.normal());
        } else if (const auto* polyline = xoCast<XoDbPolyline>(&e)) {
            flatPolyline(*polyline);
        } else if (const auto* old = xoCast<XoDb2dPolyline>(&e)) {
            if (const auto same = old->toPolyline())
                flatPolyline(*same);
        } else if (const auto* spatial = xoCast<XoDb3dPolyline>(&e)) {
            std::vector<XoGePoint3d> points;
            spatial->forEachVertex(XoDb::OpenMode::ForRead,
                                   [&](XoDbPolylineVertex& vertex) { points.push_back(vertex.position()); });
            spatialPolyline(e, points, spatial->isClosed());
        } else if (xoCast<XoDbEllipse>(&e) || xoCast<XoDbSpline>(&e)) {
            chords(static_cast<const XoDbCurve&>(e));
        } else if (const auto* endless = xoCast<XoDbXline>(&e)) {
            acrossTheDrawing(*endless);
        } else if (const auto* definition = xoCast<XoDbAttributeDefinition>(&e)) {
            begin("ATTDEF", e);
            text(*definition, 74);
            attributeData(*definition);
            put(3, definition->prompt());
        } else if (const auto* line = xoCast<XoDbText>(&e)) {
            begin("TEXT", e);
            text(*line, 73);
        } else if (const auto* reference = xoCast<XoDbBlockReference>(&e)) {
            insert(*reference);
        } else if (const auto* window = xoCast<XoDbViewport>(&e)) {
            viewport(*window);
        } else {
            picture(e);
        }
    }

    void round(const XoDbRoundCurve& curve) {
        point(10, flat(curve.center(), curve.normal()));
        put(40, curve.radius());
        thickness(curve.thickness());
        normal(curve.normal());
    }

    void flatPolyline(const XoDbPolyline& polyline) {
        begin("POLYLINE", polyline);
        put(66, 1);
        point(10, {0, 0, polyline.elevation()});
        put(70, polyline.isClosed() + 128 * polyline.hasLinetypeGeneration());
        thickness(polyline.thickness());
        normal(polyline.normal());
        for (int i = 0; i < polyline.vertexCount(); ++i) {
            double startWidth = 0, endWidth = 0;
            polyline.widthsAt(i, startWidth, endWidth);
            begin("VERTEX", polyline);
            const XoGePoint2d place = polyline.pointAt(i);
            point(10, {place.x, place.y, polyline.elevation()});
            put(40, startWidth);
            put(41, endWidth);
            put(42, polyline.bulgeAt(i));
        }
        begin("SEQEND", polyline);
    }

    void spatialPolyline(const XoDbEntity& e, const std::vector<XoGePoint3d>& points, bool isClosed) {
        begin("POLYLINE", e);
        put(66, 1);
        point(10, {});
        put(70, 8 + isClosed);
        for (const XoGePoint3d& place : points) {
            begin("VERTEX", e);
            point(10, place);
            put(70, 32);
        }
        begin("SEQEND", e);
    }

    void chords(const XoDbCurve& curve) {
        double start = 0, end = 0;
        if (curve.startParam(start) != ErrorStatus::Ok || curve.endParam(end) != ErrorStatus::Ok)
            return;
        const bool isClosed = curve.isClosed();
        std::vector<XoGePoint3d> points;
        for (int i = 0; i < kChords + !isClosed; ++i) {
            XoGePoint3d place;
            if (curve.pointAtParam(start + (end - start) * i / kChords, place) == ErrorStatus::Ok)
                points.push_back(place);
        }
        spatialPolyline(curve, points, isClosed);
    }

    // Writes an infinite line or ray as a line that crosses the extents of the drawing.
    void acrossTheDrawing(const XoDbXline& endless) {
        if (m_extents.isEmpty()) {
            m_extents.addPoint(endless.basePoint());
            for (const XoDbObjectId id :
                 XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_drawing.modelSpaceId())->entityIds()) {
                const auto* other = XoDbObjectAccess::peek<XoDbEntity>(id);
                XoDbExtents box;
                if (other && !xoCast<XoDbXline>(other) && other->getGeomExtents(box) == ErrorStatus::Ok)
                    m_extents.addExt(box);
            }
        }
        const XoGeVector3d direction = endless.unitDir();
        const double middle = (m_extents.centre() - endless.basePoint()).dotProduct(direction);
        const double half = std::max(m_extents.size().length(), 1.0);
        const double from = xoCast<XoDbRay>(&endless) ? 0 : middle - half;
        begin("LINE", endless);
        point(10, endless.basePoint() + direction * from);
        point(11, endless.basePoint() + direction * std::max(middle + half, from + half));
    }

    void text(const XoDbText& line, int verticalModeCode) {
        point(10, flat(line.position(), line.normal()));
        put(40, line.height());
        put(1, static_cast<const std::wstring&>(line.textString()));
        put(50, line.rotation() * kXoDbDxfDegrees);
        put(41, line.widthFactor());
        put(51, line.oblique() * kXoDbDxfDegrees);
        put(7, nameOf(line.textStyle(), L"Standard"));
        put(71, 2 * line.isMirroredInX() + 4 * line.isMirroredInY());
        put(72, line.horizontalMode());
        put(verticalModeCode, line.verticalMode());
        if (!line.isDefaultAlignment())
            point(11, flat(line.alignmentPoint(), line.normal()));
        thickness(line.thickness());
        normal(line.normal());
    }
    void attributeData(const XoDbAttributeText& attribute) {
        put(2, static_cast<const std::wstring&>(attribute.tag()));
        put(70, attribute.isInvisible() + 2 * attribute.isConstant());
    }

    void insert(const XoDbBlockReference& reference) {
        begin("INSERT", reference);
        if (reference.attributeCount() > 0)
            put(66, 1);
        put(2, nameOf(reference.blockTableRecord(), L""));
        placement(flat(reference.position(), reference.normal()), reference.scaleFactors(), reference.rotation());
        normal(reference.normal());
        reference.forEachAttribute(XoDb::OpenMode::ForRead, [&](XoDbAttribute& attribute) {
            begin("ATTRIB", attribute);
            text(attribute, 74);
            attributeData(attribute);
        });
        if (reference.attributeCount() > 0)
            begin("SEQEND", reference);
    }

    // The overall viewport is written only if the layout has others. Frozen layers are written as extended data.
    void viewport(const XoDbViewport& window) {
        const auto* owner = XoDbObjectAccess::peek<XoDbBlockTableRecord>(window.ownerId());
        const auto* layout = owner ? XoDbObjectAccess::peek<XoDbLayout>(owner->layoutId()) : nullptr;
        if (window.number() == 1 && layout && layout->viewports().length() == 1)
            return;
        const XoDbViewData& view = window.view();
        begin("VIEWPORT", window);
        point(10, window.centerPoint());
        put(40, window.width());
        put(41, window.height());
        put(68, window.isOn() ? window.number() : 0);
        put(69, window.number());
        put(12, view.centre.x);
        put(22, view.centre.y);
        point(16, XoGePoint3d::kOrigin + view.direction);
        point(17, view.target);
        put(42, view.lensLength);
        put(43, view.frontClip);
        put(44, view.backClip);
        put(45, view.height);
        put(51, view.twist * kXoDbDxfDegrees);
        using namespace XoDbDxfViewportFlag;
        put(90, kPerspective * view.isPerspective + kFrontClip * view.isFrontClipOn + kBackClip * view.isBackClipOn +
                    kFrontClipAwayFromEye * !view.isFrontClipAtEye + kLocked * window.isLocked());
        if (!window.frozenLayers().isEmpty())
            put(1001, "VOLO");
        for (const XoDbObjectId layer : window.frozenLayers())
            if (!layer.isErased())
                put(1003, nameOf(layer, L"0"));
    }

    void placement(const XoGePoint3d& position, const XoGeScale3d& scale, double rotation) {
        point(10, position);
        put(41, scale.sx);
        put(42, scale.sy);
        put(43, scale.sz);
        put(50, rotation * kXoDbDxfDegrees);
    }

    // Writes an exploded entity: a multi-line text as one text for each line, and anything else as a block.
    void picture(const XoDbEntity& e) {
        if (m_isInPicture)
            return outlines(e);
        XoArray<XoDbEntity*> made;
        if (e.explode(made) != ErrorStatus::Ok)
            e.XoDbEntity::explode(made);  // a single facet can't be exploded, but its drawn outline can
        std::vector<std::unique_ptr<XoDbEntity>> parts(made.begin(), made.end());
        if (xoCast<XoDbMText>(&e)) {
            for (const auto& part : parts) {
                part->setVisible(e.isVisible());
                entity(*part);
            }
            return;
        }
        if (parts.empty())
            return;
        const std::wstring name = freeBlockName(L"*X", m_lastPicture);
        m_pictures.push_back({name, std::move(parts)});
        begin("INSERT", e);
        put(2, name);
        placement({}, XoGeScale3d(), 0);
    }

    // Writes the outlines of an entity that remains after exploding, such as an area with many corners.
    void outlines(const XoDbEntity& e) {
        XoGiRecorder recorder(&m_drawing, kXoGiExtentsOrExplode);
        recorder.draw(const_cast<XoDbEntity*>(&e));
        for (const XoGiRecord& record : recorder.records())
            if (record.points.size() > 1)
                spatialPolyline(e, record.points, record.isClosed || record.kind == XoGiRecordKind::Polygon);
    }

    struct Picture {
        std::wstring name;
        std::vector<std::unique_ptr<XoDbEntity>> parts;
    };
    XoDbDatabase& m_drawing;
    const int m_precision;
    XoDbDxfReport& m_report;
    int m_lastPicture = 0;
    std::string m_out;
    std::vector<Picture> m_pictures;
    XoDbExtents m_extents;
    bool m_isPaper = false, m_isInPicture = false;
};

}  // namespace

ErrorStatus xodbWriteDxf(XoDbDatabase& database, int precision, int version, std::string& text, XoDbDxfReport* report) {
    XoDbDxfReport unused;
    text = Writer(database, precision, report ? *report : unused).write(version);
    return ErrorStatus::Ok;
}
