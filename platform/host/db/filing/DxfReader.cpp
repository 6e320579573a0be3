// Reads what DxfWriter.cpp writes, and as much of other group-code files as has the same form.
#include <charconv>

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/SymbolNames.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

constexpr double kDegrees = 57.295779513082320877;

// All pairs from one code 0 to the next.
struct Group {
    std::string_view name;
    std::vector<std::pair<int, std::string_view>> pairs;

    std::string_view raw(int code) const {
        for (const auto& [own, value] : pairs)
            if (own == code)
                return value;
        return {};
    }
    bool has(int code) const { return raw(code).data() != nullptr; }
    std::wstring text(int code) const {
        std::wstring text;
        const std::wstring line = xoFromUtf8(raw(code));
        for (size_t i = 0; i < line.size(); ++i)
            if (line[i] != L'^' || i + 1 == line.size())
                text += line[i];
            else
                text += line[++i] == L' ' ? L'^' : static_cast<wchar_t>(line[i] & 31);
        return text;
    }
    double real(int code, double otherwise = 0) const { return number(raw(code), otherwise); }
    int integer(int code, int otherwise = 0) const {
        return static_cast<int>(std::clamp(real(code, otherwise), -1e9, 1e9));
    }
    XoGePoint3d point(int code) const { return {real(code), real(code + 10), real(code + 20)}; }
    XoGeVector3d normal() const {
        const XoGeVector3d normal(real(210), real(220), real(230, 1));
        return normal.isZeroLength() ? XoGeVector3d::kZAxis : normal.normal();
    }
    XoGePoint3d flatPoint(int code) const { return XoGeMatrix3d::planeToWorld(normal()) * point(code); }

    static double number(std::string_view text, double otherwise) {
        while (!text.empty() && text.front() == ' ')
            text.remove_prefix(1);
        double value = 0;
        const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
        return result.ec == std::errc() && std::isfinite(value) ? value : otherwise;
    }
};

// False when a code is no number: that is no such file.
bool readGroups(std::string_view text, std::vector<Group>& groups, std::string_view& firstComment) {
    const auto nextLine = [&] {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (!line.empty() && line.back() == '\r')
            line.remove_suffix(1);
        return line;
    };
    while (!text.empty()) {
        std::string_view codeText = nextLine();
        while (!codeText.empty() && codeText.front() == ' ')
            codeText.remove_prefix(1);
        int code = 0;
        const auto result = std::from_chars(codeText.data(), codeText.data() + codeText.size(), code);
        if (result.ec != std::errc())
            return false;
        const std::string_view value = nextLine();
        if (code == 0)
            groups.push_back({value, {}});
        else if (code == 999 && groups.empty())
            firstComment = value;
        else if (code == 999)
            groups.push_back({"comment", {{1, value}}});
        else if (!groups.empty())
            groups.back().pairs.emplace_back(code, value);
    }
    return !groups.empty();
}

class Reader {
public:
    Reader(XoDbDatabase& drawing, const std::vector<Group>& groups) : m_drawing(drawing), m_groups(groups) {}

    int read() {
        forEachInSection("TABLES", [&](size_t i) { record(m_groups[i]); });
        // All blocks first: their contents may show any of them.
        forEachInSection("BLOCKS", [&](size_t i) { beginBlock(i); });
        XoDbObjectId block;
        forEachInSection("BLOCKS", [&](size_t i) {
            const Group& group = m_groups[i];
            if (group.name == "BLOCK")
                block = m_blocks[i];
            else if (group.name != "ENDBLK" && group.name != "comment")
                entity(i, block);
        });
        forEachInSection("ENTITIES", [&](size_t i) {
            if (m_groups[i].name != "comment")
                entity(i, m_groups[i].integer(67) ? m_drawing.paperSpaceId() : m_drawing.modelSpaceId());
        });
        return m_skipped;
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

    // ---- records ----

    // The one of that name, made when it is missing; open for write.
    template <class Record>
    Record* openRecord(XoDbTable kind, const std::wstring& name) {
        Record* record = nullptr;
        const XoDbObjectId known = xodbFindRecord(m_drawing, kind, name.c_str());
        if (xodbOpenObject(record, known, XoDb::OpenMode::ForWrite) == ErrorStatus::Ok)
            return record;
        auto made = std::make_unique<Record>();
        const XoDbWriteScope<XoDbSymbolTable> table(m_drawing.tableId(kind));
        XoDbObjectId id;
        const bool isNameFine =
            name.starts_with(L'*') || xodbCheckSymbolName(name, true, true) == XoDbNameProblem::None;
        XoDbBlockAccess::keepName(*made, isNameFine ? name : repairSymbolName(name, true));
        return table && table->add(made.get(), id) == ErrorStatus::Ok ? made.release() : nullptr;
    }

    XoDbObjectId recordId(XoDbTable kind, const Group& group, int code) const {
        return group.has(code) ? xodbFindRecord(m_drawing, kind, group.text(code).c_str()) : XoDbObjectId();
    }

    void record(const Group& group) {
        if (group.name == "LTYPE") {
            if (auto* linetype = openRecord<XoDbLinetypeTableRecord>(XoDbTable::Linetypes, group.text(2))) {
                std::vector<double> dashes;
                for (const auto& [code, value] : group.pairs)
                    if (code == 49)
                        dashes.push_back(Group::number(value, 0));
                linetype->setDescription(group.text(3).c_str());
                linetype->setDashes(dashes);
                linetype->close();
            }
        } else if (group.name == "LAYER") {
            if (auto* layer = openRecord<XoDbLayerTableRecord>(XoDbTable::Layers, group.text(2))) {
                const int color = group.integer(62, 7);
                layer->setOff(color < 0);
                layer->setColor(XoCmColor::ofIndex(std::abs(color)));
                layer->setFrozen(group.integer(70) & 1);
                layer->setLocked(group.integer(70) & 4);
                layer->setLinetypeId(recordId(XoDbTable::Linetypes, group, 6));
                layer->close();
            }
        } else if (group.name == "STYLE") {
            if (auto* style = openRecord<XoDbTextStyleTableRecord>(XoDbTable::TextStyles, group.text(2))) {
                style->setFont(group.text(3).c_str());
                style->setTextSize(group.real(40));
                style->setWidthFactor(group.real(41, 1));
                style->setObliquingAngle(group.real(50) / kDegrees);
                style->close();
            }
        }
    }

    // ---- blocks ----

    void beginBlock(size_t i) {
        const Group& group = m_groups[i];
        if (group.name != "BLOCK")
            return;
        const bool isNamedLayout =
            i > 0 && m_groups[i - 1].name == "comment" && m_groups[i - 1].raw(1).starts_with("LAYOUT ");
        if (isNamedLayout && group.raw(2).starts_with("PAPER_SPACE_")) {
            const std::wstring name = m_groups[i - 1].text(1).substr(7);
            XoDbObjectId layout = xodbLayoutManager().findLayout(name.c_str(), &m_drawing), block;
            if (layout.isNull())
                xodbLayoutManager().createLayout(name.c_str(), layout, block, &m_drawing);
            const auto* found = XoDbObjectAccess::peek<XoDbLayout>(layout);
            m_blocks[i] = found && !found->isModelType() ? found->blockId() : XoDbObjectId();
            return;
        }
        auto* block = openRecord<XoDbBlockTableRecord>(XoDbTable::Blocks, group.text(2));
        if (!block)
            return;
        m_blocks[i] = block->id();
        block->setOrigin(group.point(10));
        if (group.integer(70) & 4)
            XoDbBlockAccess::setReference(*block, XoDbBlockAccess::ReferenceKind::Attached, group.text(1));
        block->close();
    }

    // ---- entities ----

    void entity(size_t i, XoDbObjectId block) {
        const Group& group = m_groups[i];
        std::unique_ptr<XoDbEntity> made = make(group);
        const XoDbWriteScope<XoDbBlockTableRecord> owner(made ? block : XoDbObjectId());
        if (made) {
            made->setLayerId(recordId(XoDbTable::Layers, group, 8));
            made->setLinetypeId(recordId(XoDbTable::Linetypes, group, 6));
            if (group.has(62))
                made->setColorIndex(group.integer(62));
        }
        XoDbObjectId id;
        if (owner && owner->append(made.get(), id) == ErrorStatus::Ok)
            made.release()->close();
        else
            ++m_skipped;
    }

    // Groups up to the sequence end belong to the entity before them.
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
                                                   group.real(50) / kDegrees, group.real(51) / kDegrees),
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
        if (name == "TEXT") {
            auto text = std::make_unique<XoDbText>();
            fillText(*text, group, 73);
            return text;
        }
        if (name == "ATTDEF") {
            auto definition = std::make_unique<XoDbAttributeDefinition>();
            fillText(*definition, group, 74);
            definition->setTag(group.text(2).c_str());
            definition->setPrompt(group.text(3).c_str());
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
            flat.push_back({points.back().convert2d(), vertex.real(42), vertex.real(40), vertex.real(41)});
        });
        if (points.size() < 2 || (flags & (16 | 64)))  // meshes have other vertices
            return nullptr;
        if (flags & 8)
            return std::make_unique<XoDb3dPolyline>(points, flags & 1);
        auto made = std::make_unique<XoDbPolyline>();
        made->setVertices(std::move(flat));
        made->setClosed(flags & 1);
        made->setLinetypeGeneration(flags & 128);
        made->setElevation(group.real(30));
        made->setThickness(group.real(39));
        made->setNormal(group.normal());
        return made;
    }

    void fillText(XoDbText& text, const Group& group, int verticalModeCode) const {
        text.setNormal(group.normal());
        text.setTextString(group.text(1).c_str());
        if (group.real(40) > 0)
            text.setHeight(group.real(40));
        if (group.real(41) > 0)
            text.setWidthFactor(group.real(41));
        text.setRotation(group.real(50) / kDegrees);
        text.setOblique(group.real(51) / kDegrees);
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
        reference->setRotation(group.real(50) / kDegrees);
        if (group.integer(66) != 0)
            forParts("ATTRIB", [&](const Group& part) {
                auto attribute = std::make_unique<XoDbAttribute>();
                fillText(*attribute, part, 74);
                attribute->setTag(part.text(2).c_str());
                attribute->setInvisible(part.integer(70) & 1);
                attribute->setLayerId(recordId(XoDbTable::Layers, part, 8));
                reference->appendAttribute(attribute.release());
            });
        if (block.isNull())
            return nullptr;
        return reference;
    }

    XoDbDatabase& m_drawing;
    const std::vector<Group>& m_groups;
    std::unordered_map<size_t, XoDbObjectId> m_blocks;  // by the group that begins them
    size_t m_at = 0;
    int m_skipped = 0;
};

}  // namespace

ErrorStatus xodbReadDxf(XoDbDatabase& database, std::string_view text, int* skippedObjects) {
    std::vector<Group> groups;
    std::string_view comment;
    if (!readGroups(text, groups, comment))
        return ErrorStatus::DamagedDrawing;
    if (database.objects().size() == 0)
        xodbFillNewDrawing(database);
    int version = 0, units = 0;
    if (std::sscanf(std::string(comment).c_str(), "VERSION %d UNITS %d", &version, &units) == 2) {
        database.parts().originalFileVersion = version;
        database.header().keep(XoDbSetting::InsertionUnits, int64_t{std::clamp(units, 0, 99)});
    }
    const int skipped = Reader(database, groups).read();
    if (skippedObjects)
        *skippedObjects = skipped;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbDatabase::dxfIn(const wchar_t* name, int* skippedObjects) {
    XoFile file;
    std::string text;
    if (const auto failed = xodbReadFile(name, file, XoFileShare::Everything, text); failed != ErrorStatus::Ok)
        return failed;
    if (const auto failed = xodbReadDxf(*this, text, skippedObjects); failed != ErrorStatus::Ok)
        return failed;
    if (parts().fileName.empty())
        parts().fileName = name;
    xodbEventSink()->dxfInCompleted(this);
    return ErrorStatus::Ok;
}
