// Reads the files that DxfWriter.cpp writes, and those parts of other programs' files that have the same form.
#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/filing/DxfGroups.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/SymbolNames.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// These limits keep a small file from taking all memory, or from flooding the command line.
constexpr int64_t kMostArrayedReferences = 100000;
constexpr size_t kMostReportedKinds = 30, kLongestReportedKind = 32;

using Group = XoDbDxfGroup;

// Converts values of the header variable "$INSUNITS".
constexpr struct {
    int code, unit;
} kUnits[] = {{0, XoDbUnits::None},        {1, XoDbUnits::Inches},      {2, XoDbUnits::Feet},
              {4, XoDbUnits::Millimetres}, {5, XoDbUnits::Centimetres}, {6, XoDbUnits::Metres},
              {14, XoDbUnits::Decimetres}};

// Properties of an entity that are not read, each with the value that means the same as its absence.
constexpr struct {
    int code;
    std::optional<int> neutralValue;
    const wchar_t* kind;
} kUnreadProperties[] = {{370, -1, L"lineweights"},
                         {420, std::nullopt, L"true colours"},
                         {440, std::nullopt, L"transparencies"},
                         {1001, std::nullopt, L"extended data"}};

// Records of the sections TABLES and OBJECTS that only exist if a user created them. They are reported as left out.
constexpr std::string_view kUnreadRecords[] = {"VIEW", "UCS", "GROUP"};

bool isFurtherLayout(const std::wstring& blockName) {
    constexpr std::wstring_view kStem = L"*PAPER_SPACE";
    return xoUpper(blockName).starts_with(kStem) && blockName.size() > kStem.size();
}

class Reader {
public:
    Reader(XoDbDatabase& drawing, const XoDbDxfGroups& file, XoDbDxfReport& report)
        : m_drawing(drawing), m_file(file), m_groups(file.all()), m_report(report) {}

    void read() {
        readVersionAndUnit();
        forEachInSection("TABLES", [&](size_t i) { record(m_groups[i]); });
        forEachInSection("OBJECTS", [&](size_t i) { noteUnreadRecord(m_groups[i]); });
        // All blocks are created first, since the contents of one can refer to any other.
        forEachInSection("BLOCKS", [&](size_t i) { beginBlock(i); });
        readBlockContents();
        forEachInSection("ENTITIES", [&](size_t i) {
            entity(m_groups[i], m_groups[i].integer(67) ? m_drawing.paperSpaceId() : m_drawing.modelSpaceId());
        });
    }

private:
    template <class Call>
    void forEachInSection(std::string_view name, Call call) {
        bool isInside = false;
        for (m_at = 0; m_at < m_groups.size(); ++m_at) {
            const Group& group = m_groups[m_at];
            if (group.name == "SECTION")
                isInside = group.raw(2) == name;
            else if (group.name == "ENDSEC")
                isInside = false;
            else if (isInside)
                call(m_at);
        }
    }

    std::wstring textOf(const Group& group, int code) const { return m_file.decode(group.raw(code)); }

    // The name comes from the file, so only its printable beginning is shown.
    void leaveOut(const Group& group) {
        std::wstring kind = xoFromUtf8(group.name.substr(0, kLongestReportedKind));
        std::erase_if(kind, [](wchar_t character) { return !std::iswprint(character); });
        const bool isListed = m_report.leftOut.contains(kind) || m_report.leftOut.size() < kMostReportedKinds;
        ++m_report.leftOut[isListed ? kind : L"other kinds"];
    }

    // ---- settings ----

    // Files written by DxfWriter.cpp have both in their first comment. Other files have a header section.
    void readVersionAndUnit() {
        int version = 0, unit = 0;
        if (std::sscanf(std::string(m_groups.front().comment).c_str(), "VERSION %9d UNITS %9d", &version, &unit) == 2) {
            m_drawing.parts().originalFileVersion = version;
            return setUnit(std::clamp(unit, 0, 99));
        }
        if (const std::string_view system = m_file.headerValue("$MEASUREMENT"); !system.empty())
            m_drawing.header().keep(XoDbSetting::Measurement, int64_t{Group::number(system) != 0});
        const std::string_view code = m_file.headerValue("$INSUNITS");
        if (code.empty())
            return;
        for (const auto& row : kUnits)
            if (row.code == Group::number(code))
                return setUnit(row.unit);
        setUnit(XoDbUnits::None);
        ++m_report.changed[L"an unknown unit to none"];
    }

    void setUnit(int unit) {
        m_drawing.header().keep(XoDbSetting::InsertionUnits, int64_t{unit});
        if (unit != XoDbUnits::None)
            m_drawing.header().keep(XoDbSetting::Measurement,
                                    int64_t{unit != XoDbUnits::Inches && unit != XoDbUnits::Feet});
    }

    // ---- records ----

    static std::wstring allowedName(const std::wstring& name) {
        const bool isFine = name.starts_with(L'*') || xodbCheckSymbolName(name, true, true) == XoDbNameProblem::None;
        return isFine ? name : repairSymbolName(name, true);
    }

    // Opens the record of that name for write. Creates it if it doesn't exist.
    template <class Record>
    Record* openRecord(XoDbTable kind, const std::wstring& name) {
        Record* record = nullptr;
        const XoDbObjectId known = xodbFindRecord(m_drawing, kind, allowedName(name).c_str());
        if (xodbOpenObject(record, known, XoDb::OpenMode::ForWrite) == ErrorStatus::Ok)
            return record;
        auto made = std::make_unique<Record>();
        const XoDbWriteScope<XoDbSymbolTable> table(m_drawing.tableId(kind));
        XoDbObjectId id;
        if (allowedName(name) != name)
            ++m_report.changed[L"names that are not allowed"];
        XoDbBlockAccess::keepName(*made, allowedName(name));
        return table && table->add(made.get(), id) == ErrorStatus::Ok ? made.release() : nullptr;
    }

    XoDbObjectId recordId(XoDbTable kind, const Group& group, int code) const {
        return group.has(code) ? xodbFindRecord(m_drawing, kind, allowedName(textOf(group, code)).c_str())
                               : XoDbObjectId();
    }

    // A layer that the table does not list is created.
    XoDbObjectId layerOf(const Group& group) {
        XoDbObjectId id = recordId(XoDbTable::Layers, group, 8);
        if (!id.isNull() || group.raw(8).empty())
            return id;
        if (auto* layer = openRecord<XoDbLayerTableRecord>(XoDbTable::Layers, textOf(group, 8))) {
            id = layer->id();
            layer->close();
        }
        return id;
    }

    void noteUnreadRecord(const Group& group) {
        if (std::find(std::begin(kUnreadRecords), std::end(kUnreadRecords), group.name) != std::end(kUnreadRecords))
            leaveOut(group);
    }

    void record(const Group& group) {
        noteUnreadRecord(group);
        if (group.name == "LTYPE") {
            if (auto* linetype = openRecord<XoDbLinetypeTableRecord>(XoDbTable::Linetypes, textOf(group, 2))) {
                std::vector<double> dashes;
                for (const auto& [code, value] : group.pairs)
                    if (code == 49)
                        dashes.push_back(Group::number(value, 0));
                linetype->setDescription(textOf(group, 3).c_str());
                linetype->setDashes(dashes);
                linetype->close();
            }
        } else if (group.name == "LAYER") {
            if (auto* layer = openRecord<XoDbLayerTableRecord>(XoDbTable::Layers, textOf(group, 2))) {
                const int color = group.integer(62, 7);
                layer->setOff(color < 0);
                layer->setColor(XoCmColor::ofIndex(std::abs(color)));
                layer->setFrozen(group.integer(70) & 1);
                layer->setLocked(group.integer(70) & 4);
                layer->setLinetypeId(recordId(XoDbTable::Linetypes, group, 6));
                layer->close();
            }
        } else if (group.name == "STYLE") {
            if (auto* style = openRecord<XoDbTextStyleTableRecord>(XoDbTable::TextStyles, textOf(group, 2))) {
                style->setFont(textOf(group, 3).c_str());
                style->setTextSize(group.real(40));
                style->setWidthFactor(group.real(41, 1));
                style->setObliquingAngle(group.real(50) / kXoDbDxfDegrees);
                style->close();
            }
        }
    }

    // ---- blocks ----

    void beginBlock(size_t i) {
        const Group& group = m_groups[i];
        if (group.name != "BLOCK")
            return;
        constexpr std::string_view kLayoutComment = "LAYOUT ";
        if (isFurtherLayout(textOf(group, 2)))
            return;
        if (group.comment.starts_with(kLayoutComment) && group.raw(2).starts_with("PAPER_SPACE_")) {
            const std::wstring name = m_file.decode(group.comment.substr(kLayoutComment.size()));
            XoDbObjectId layout = xodbLayoutManager().findLayout(name.c_str(), &m_drawing), block;
            if (layout.isNull())
                xodbLayoutManager().createLayout(name.c_str(), layout, block, &m_drawing);
            const auto* found = XoDbObjectAccess::peek<XoDbLayout>(layout);
            m_blocks[i] = found && !found->isModelType() ? found->blockId() : XoDbObjectId();
            return;
        }
        auto* block = openRecord<XoDbBlockTableRecord>(XoDbTable::Blocks, textOf(group, 2));
        if (!block)
            return;
        m_blocks[i] = block->id();
        block->setOrigin(group.point(10));
        if (group.integer(70) & 4)
            XoDbBlockAccess::setReference(*block, XoDbBlockAccess::ReferenceKind::Attached, textOf(group, 1));
        block->close();
    }

    // The layouts of other programs' files are left out, except the one whose objects are in ENTITIES.
    void readBlockContents() {
        XoDbObjectId block;
        bool isInLayout = false, isLayoutCounted = false;
        forEachInSection("BLOCKS", [&](size_t i) {
            const Group& group = m_groups[i];
            if (group.name == "BLOCK") {
                block = m_blocks[i];
                isInLayout = isFurtherLayout(textOf(group, 2));
                isLayoutCounted = false;
            } else if (group.name == "ENDBLK") {
                block = {};
            } else if (!isInLayout) {
                entity(group, block);
            } else if (!std::exchange(isLayoutCounted, true)) {
                ++m_report.leftOut[L"further layouts"];
            }
        });
    }

    // ---- entities ----

    void entity(const Group& group, XoDbObjectId block) {
        if (group.name == "VIEWPORT")
            return viewport(group, block);
        std::unique_ptr<XoDbEntity> made = make(group);
        if (!made)
            return leaveOut(group);
        setProperties(*made, group);
        std::vector<std::unique_ptr<XoDbEntity>> copies = arrayCopies(*made, group);
        append(std::move(made), group, block);
        for (std::unique_ptr<XoDbEntity>& copy : copies)
            append(std::move(copy), group, block);
    }

    // Number 1 is the overall viewport, which the layout already has. Only its view is read.
    void viewport(const Group& group, XoDbObjectId block) {
        const auto* owner = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
        const auto* layout = owner ? XoDbObjectAccess::peek<XoDbLayout>(owner->layoutId()) : nullptr;
        auto made = std::make_unique<XoDbViewport>();
        if (!layout || layout->isModelType() || !fillViewport(*made, group))
            return leaveOut(group);
        if (group.integer(69) == 1) {
            if (const XoDbWriteScope<XoDbViewport> sheet(layout->overallViewportId()); sheet)
                sheet->setView(made->view());
            return;
        }
        setProperties(*made, group);
        append(std::move(made), group, block);
    }

    // Returns false if the viewport has no size or no view.
    bool fillViewport(XoDbViewport& window, const Group& group) const {
        using namespace XoDbDxfViewportFlag;
        if (!(group.real(40) > 0 && group.real(41) > 0))
            return false;
        const int flags = group.integer(90);
        XoDbViewData view;
        view.centre = group.point(12).convert2d();
        view.direction = group.point(16) - XoGePoint3d::kOrigin;
        view.target = group.point(17);
        view.lensLength = group.real(42, view.lensLength);
        view.frontClip = group.real(43);
        view.backClip = group.real(44);
        view.height = group.real(45);
        view.width = view.height * group.real(40) / group.real(41);
        view.twist = group.real(51) / kXoDbDxfDegrees;
        view.isPerspective = flags & kPerspective;
        view.isFrontClipOn = flags & kFrontClip;
        view.isBackClipOn = flags & kBackClip;
        view.isFrontClipAtEye = !(flags & kFrontClipAwayFromEye);
        window.setCenterPoint(group.point(10));
        window.setWidth(group.real(40));
        window.setHeight(group.real(41));
        window.setOn(group.integer(68) != 0);
        window.setLocked(flags & kLocked);
        for (const auto& [code, name] : group.pairs)
            if (code == 1003)
                if (const XoDbObjectId layer = xodbLayerId(m_drawing, allowedName(m_file.decode(name)).c_str());
                    !layer.isNull())
                    window.freezeLayersInViewport({layer});
        return view.isSound() && window.setView(view) == ErrorStatus::Ok;
    }

    void append(std::unique_ptr<XoDbEntity> made, const Group& group, XoDbObjectId block) {
        const XoDbWriteScope<XoDbBlockTableRecord> owner(block);
        XoDbObjectId id;
        if (owner && owner->append(made.get(), id) == ErrorStatus::Ok)
            made.release()->close();
        else
            leaveOut(group);
    }

    // The attributes of an INSERT keep their own layers.
    void setProperties(XoDbEntity& made, const Group& group) {
        const bool hasAttributes = group.name == "INSERT";
        made.setLayerId(layerOf(group), !hasAttributes);
        const XoDbObjectId linetype = recordId(XoDbTable::Linetypes, group, 6);
        made.setLinetypeId(linetype);
        if (group.has(6) && linetype.isNull())
            ++m_report.changed[L"undefined linetypes to ByLayer"];
        if (group.has(62))
            made.setColorIndex(group.integer(62));
        if (group.integer(60) != 0)
            made.setVisible(false);
        const bool listsFrozenLayers = group.name == "VIEWPORT" && group.raw(1001) == "VOLO";
        for (const auto& property : kUnreadProperties)
            if (group.has(property.code) && !(listsFrozenLayers && property.code == 1001) &&
                group.integer(property.code) != property.neutralValue)
                ++m_report.leftOut[property.kind];
    }

    // An INSERT with rows and columns stands for one reference in each cell. Returns all but the first.
    std::vector<std::unique_ptr<XoDbEntity>> arrayCopies(const XoDbEntity& first, const Group& group) {
        const int64_t columns = std::max(group.integer(70), 1), rows = std::max(group.integer(71), 1);
        if (group.name != "INSERT" || columns * rows == 1)
            return {};
        const int64_t cost = std::min(columns * rows, kMostArrayedReferences + 1) *
                             (1 + static_cast<const XoDbBlockReference&>(first).attributeCount());
        if (m_arrayedReferences + cost > kMostArrayedReferences) {
            ++m_report.changed[L"oversized arrays to a single reference"];
            return {};
        }
        m_arrayedReferences += cost;
        const XoGeMatrix3d axes = XoGeMatrix3d::planeToWorld(group.normal()) *
                                  XoGeMatrix3d::rotation(group.real(50) / kXoDbDxfDegrees, XoGeVector3d::kZAxis);
        std::vector<std::unique_ptr<XoDbEntity>> copies;
        for (int64_t cell = 1; cell < columns * rows; ++cell) {
            const int64_t column = cell % columns, row = cell / columns;
            const XoGeVector3d offset(static_cast<double>(column) * group.real(44),
                                      static_cast<double>(row) * group.real(45), 0);
            copies.emplace_back(static_cast<XoDbEntity*>(first.clone()));
            copies.back()->transformBy(XoGeMatrix3d::translation(axes * offset));
        }
        return copies;
    }

    // Calls with the groups called `name` that follow an entity and belong to it, up to the SEQEND group.
    template <class Call>
    void forParts(std::string_view name, Call call) {
        while (m_at + 1 < m_groups.size() && (m_groups[m_at + 1].name == name || m_groups[m_at + 1].name == "SEQEND"))
            if (const Group& part = m_groups[++m_at]; part.name == name)
                call(part);
            else
                return;
    }

    std::unique_ptr<XoDbEntity> make(const Group& group) {
        const std::string_view name = group.name;
        if (name == "LINE") {
            auto line = std::make_unique<XoDbLine>(group.point(10), group.point(11));
            line->setThickness(group.real(39));
            line->setNormal(group.normal());
            return line;
        }
        if (name == "POINT")
            return std::make_unique<XoDbPoint>(group.point(10));
        if (name == "CIRCLE" && group.real(40) > 0)
            return thick(std::make_unique<XoDbCircle>(group.flatPoint(10), group.normal(), group.real(40)), group);
        if (name == "ARC" && group.real(40) > 0)
            return thick(std::make_unique<XoDbArc>(group.flatPoint(10), group.normal(), group.real(40),
                                                   group.real(50) / kXoDbDxfDegrees, group.real(51) / kXoDbDxfDegrees),
                         group);
        if (name == "3DFACE") {
            auto face = std::make_unique<XoDbFace>(group.point(10), group.point(11), group.point(12), group.point(13));
            for (int i = 0; i < 4; ++i)
                face->setEdgeVisible(i, !(group.integer(70) >> i & 1));
            return face;
        }
        if (name == "SOLID")
            return area(std::make_unique<XoDbSolid>(), group);
        if (name == "TRACE")
            return area(std::make_unique<XoDbTrace>(), group);
        if (name == "POLYLINE")
            return polyline(group);
        if (name == "LWPOLYLINE")
            return lightPolyline(group);
        if (name == "TEXT") {
            auto text = std::make_unique<XoDbText>();
            fillText(*text, group, 73);
            return text;
        }
        if (name == "ATTDEF") {
            auto definition = std::make_unique<XoDbAttributeDefinition>();
            fillText(*definition, group, 74);
            definition->setTag(textOf(group, 2).c_str());
            definition->setPrompt(textOf(group, 3).c_str());
            definition->setInvisible(group.integer(70) & 1);
            definition->setConstant(group.integer(70) & 2);
            return definition;
        }
        return name == "INSERT" ? insert(group) : nullptr;
    }

    static std::unique_ptr<XoDbEntity> thick(std::unique_ptr<XoDbRoundCurve> curve, const Group& group) {
        curve->setThickness(group.real(39));
        return curve;
    }

    static std::unique_ptr<XoDbEntity> area(std::unique_ptr<XoDbFilledArea> area, const Group& group) {
        for (int i = 0; i < 4; ++i)
            area->setPointAt(i, group.flatPoint(10 + i));
        area->setNormal(group.normal());
        area->setThickness(group.real(39));
        return area;
    }

    std::unique_ptr<XoDbEntity> polyline(const Group& group) {
        const int flags = group.integer(70);
        std::vector<XoDbPolyline::Vertex> flat;
        std::vector<XoGePoint3d> points;
        forParts("VERTEX", [&](const Group& vertex) {
            points.push_back(vertex.point(10));
            flat.push_back({points.back().convert2d(), vertex.real(42), vertex.real(40, group.real(40)),
                            vertex.real(41, group.real(41))});
        });
        if (points.size() < 2 || (flags & (16 | 64)))  // meshes are not supported
            return nullptr;
        if (flags & 8)
            return std::make_unique<XoDb3dPolyline>(points, flags & 1);
        return flatPolyline(std::move(flat), group.real(30), group);
    }

    // Code 10 begins a vertex, and the codes after it belong to that vertex.
    static std::unique_ptr<XoDbEntity> lightPolyline(const Group& group) {
        const double width = group.real(43);
        std::vector<XoDbPolyline::Vertex> vertices;
        for (const auto& [code, text] : group.pairs) {
            const double value = Group::number(text);
            if (code == 10)
                vertices.push_back({{value, 0}, 0, width, width});
            else if (vertices.empty())
                continue;
            else if (code == 20)
                vertices.back().point.y = value;
            else if (code == 40)
                vertices.back().startWidth = value;
            else if (code == 41)
                vertices.back().endWidth = value;
            else if (code == 42)
                vertices.back().bulge = value;
        }
        return vertices.size() < 2 ? nullptr : flatPolyline(std::move(vertices), group.real(38), group);
    }

    static std::unique_ptr<XoDbEntity> flatPolyline(std::vector<XoDbPolyline::Vertex> vertices, double elevation,
                                                    const Group& group) {
        auto made = std::make_unique<XoDbPolyline>();
        made->setVertices(std::move(vertices));
        made->setClosed(group.integer(70) & 1);
        made->setLinetypeGeneration(group.integer(70) & 128);
        made->setElevation(elevation);
        made->setThickness(group.real(39));
        made->setNormal(group.normal());
        return made;
    }

    void fillText(XoDbText& text, const Group& group, int verticalModeCode) const {
        text.setNormal(group.normal());
        text.setTextString(textOf(group, 1).c_str());
        if (group.real(40) > 0)
            text.setHeight(group.real(40));
        if (group.real(41) > 0)
            text.setWidthFactor(group.real(41));
        text.setRotation(group.real(50) / kXoDbDxfDegrees);
        text.setOblique(group.real(51) / kXoDbDxfDegrees);
        text.setTextStyle(recordId(XoDbTable::TextStyles, group, 7));
        text.setMirroredInX(group.integer(71) & 2);
        text.setMirroredInY(group.integer(71) & 4);
        text.setThickness(group.real(39));
        text.setPosition(group.flatPoint(10));
        text.setHorizontalMode(group.integer(72));
        text.setVerticalMode(group.integer(verticalModeCode));
        if (!text.isDefaultAlignment())
            text.setAlignmentPoint(group.flatPoint(11));
    }

    std::unique_ptr<XoDbEntity> insert(const Group& group) {
        const XoDbObjectId block = recordId(XoDbTable::Blocks, group, 2);
        auto reference = std::make_unique<XoDbBlockReference>(group.flatPoint(10), block);
        reference->setNormal(group.normal());
        reference->setScaleFactors({group.real(41, 1), group.real(42, 1), group.real(43, 1)});
        reference->setRotation(group.real(50) / kXoDbDxfDegrees);
        if (group.integer(66) != 0)
            forParts("ATTRIB", [&](const Group& part) {
                auto attribute = std::make_unique<XoDbAttribute>();
                fillText(*attribute, part, 74);
                attribute->setTag(textOf(part, 2).c_str());
                attribute->setInvisible(part.integer(70) & 1);
                attribute->setLayerId(layerOf(part));
                reference->appendAttribute(attribute.release());
            });
        if (block.isNull())
            return nullptr;
        return reference;
    }

    XoDbDatabase& m_drawing;
    const XoDbDxfGroups& m_file;
    const std::vector<Group>& m_groups;
    XoDbDxfReport& m_report;
    std::unordered_map<size_t, XoDbObjectId> m_blocks;  // by the index of their BLOCK group
    size_t m_at = 0;
    int64_t m_arrayedReferences = 0;
};

}  // namespace

ErrorStatus xodbReadDxf(XoDbDatabase& database, std::string_view text, XoDbDxfReport* report) {
    XoDbDxfGroups file;
    if (!file.parse(text))
        return ErrorStatus::DamagedDrawing;
    if (database.objects().size() == 0)
        xodbFillNewDrawing(database);
    XoDbDxfReport unused;
    Reader(database, file, report ? *report : unused).read();
    return ErrorStatus::Ok;
}
