// Reads the files that DxfWriter.cpp writes, and those parts of other programs' files that have the same form.
#include <span>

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
#include "host/db/filing/DxfCodes.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/filing/DxfGroups.h"
#include "host/db/objects/HiddenObjects.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/SymbolNames.h"
#include "host/gi/DrawContext.h"
#include "system/text/Format.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;
namespace Code = XoDbDxfCode;
namespace Flag = XoDbDxfFlag;

namespace {

// These limits keep a small file from taking all memory, or from flooding the command line.
constexpr int64_t kMostArrayedReferences = 100000;
// Kinds and numbers come from the file and could all differ. Once this many are listed, further
// ones are counted together under a common name.
constexpr size_t kMostReportedKinds = 30, kLongestReportedKind = 32;

using Group = XoDbDxfGroup;

// Converts values of the header variable "$INSUNITS".
constexpr struct {
    int code, unit;
} kUnits[] = {{0, XoDbUnits::None},        {1, XoDbUnits::Inches},      {2, XoDbUnits::Feet},
              {4, XoDbUnits::Millimetres}, {5, XoDbUnits::Centimetres}, {6, XoDbUnits::Metres},
              {14, XoDbUnits::Decimetres}};

// Properties of entities and layers that are not read, each with the value that means the same as its absence.
constexpr struct {
    int code;
    // Without a value here, the property is reported wherever its code appears.
    std::optional<int> ofEntities, ofLayers;
    const wchar_t* kind;
} kUnreadProperties[] = {
    {Code::Lineweight, XoGiTraits::kLineweightByLayer, XoGiTraits::kLineweightDefault, L"lineweights"},
    {Code::TrueColor, {}, {}, L"true colours"},
    {Code::Transparency, {}, {}, L"transparencies"},
    {Code::ExtendedData::Application, {}, {}, L"extended data"}};

// Records of the sections TABLES and OBJECTS that only exist if a user created them. They are reported as left out.
constexpr std::string_view kUnreadRecords[] = {"VIEW",    "UCS",           "GROUP",         "DIMSTYLE",
                                               "XRECORD", "SORTENTSTABLE", "SPATIAL_FILTER"};

// The extended data that describes the view of a viewport in the oldest files. Each value is found by its code and its
// place among those with the same code.
class ExtendedView {
public:
    // Looks through the data of each application and keeps the first that begins with the mark of
    // a view and has values after it. The values are a view of the group's own pairs, so the group
    // must outlive this object.
    explicit ExtendedView(const Group& group) : m_group(group) {
        const auto isName = [](const auto& pair) { return pair.first == Code::ExtendedData::Application; };
        const auto& pairs = group.pairs;
        for (auto from = std::ranges::find_if(pairs, isName); from != pairs.end() && m_values.empty();) {
            const auto to = std::find_if(from + 1, pairs.end(), isName);
            // The distance is tested first, since an application without data has no pair of its
            // own at from[1].
            if (to - from > 1 && from[1].second == kXoDbDxfView)  // The name of the application differs.
                m_values = {from + 2, to};
            from = to;
        }
    }

    bool isEmpty() const { return m_values.empty(); }
    // The index counts only pairs with this code, as it is lowered only when the code matches:
    // index 2 is the third value with that code. A missing value is 0, but one that is no number
    // counts as a bad coordinate, so the viewport is left out.
    double real(int code, int index) const {
        for (const auto& [own, value] : m_values)
            if (own == code && index-- == 0)
                return m_group.coordinate(value);
        return 0;
    }
    // The three coordinates have separate codes, so the same index finds those that belong
    // together, provided that no point lacks one.
    XoGePoint3d point(int index) const {
        constexpr int kCode = Code::ExtendedData::Point;
        return {real(kCode, index), real(kCode + 10, index), real(kCode + 20, index)};
    }

private:
    const Group& m_group;
    std::span<const std::pair<int, std::string_view>> m_values;
};

// In the oldest files, the spaces are also listed as blocks without contents, which are left out like further layouts.
bool isFurtherLayout(const std::wstring& blockName) {
    // The name must be longer than the stem: "*Paper_Space0" is a further layout, while
    // "*Paper_Space" is the sheet whose objects are in ENTITIES. Letter case does not matter.
    constexpr std::wstring_view kStem = L"*PAPER_SPACE";
    const std::wstring name = xoUpper(blockName);
    return (name.starts_with(kStem) && name.size() > kStem.size()) || name == L"$MODEL_SPACE" ||
           name == L"$PAPER_SPACE";
}

// Builds the drawing from the parsed groups in several passes over the file, one for each section
// and purpose. Records and blocks come before the entities that name them. What cannot be read is
// counted in the report and does not stop the rest. An object of this class serves for one call of
// read().
class Reader {
public:
    Reader(XoDbDatabase& drawing, const XoDbDxfGroups& file, XoDbDxfReport& report)
        : m_drawing(drawing), m_file(file), m_groups(file.all()), m_report(report) {}

    void read() {
        const bool isEmpty = m_drawing.objects().size() == 0;
        // This comes before the default contents are made, so that they do not take handles which
        // entities of the file are to keep. Whether the drawing is empty is asked before either
        // step.
        reserveHandles();
        if (isEmpty)
            xodbFillNewDrawing(m_drawing);
        readVersionAndUnit();
        readLinetypeScaleAndBase();
        // Layers, linetypes and text styles must exist before any entity is read, since entities
        // refer to them by name and would otherwise lose the reference.
        forEachInSection("TABLES", [&](size_t i) { record(m_groups[i]); });
        forEachInSection("OBJECTS", [&](size_t i) { noteUnreadRecord(m_groups[i]); });
        // All blocks are created first, since the contents of one can refer to any other.
        forEachInSection("BLOCKS", [&](size_t i) { beginBlock(i); });
        readBlockContents();
        forEachInSection("ENTITIES", [&](size_t i) {
            entity(m_groups[i],
                   m_groups[i].integer(Code::IsInPaperSpace) ? m_drawing.paperSpaceId() : m_drawing.modelSpaceId());
        });
        if (!m_hidden.isEmpty())
            xodbSetHiddenObjects(m_drawing, m_hidden);  // The file has no such list.
        // Comes last, because each step above can add bad numbers to the shared list.
        reportBadNumbers();
    }

private:
    // The position is a member and not a local variable, so that forParts() can move it past the
    // vertices or attributes of an entity and the loop goes on behind them. For the same reason, a
    // call must not start another pass inside this one.
    template <class Call>
    void forEachInSection(std::string_view name, Call call) {
        bool isInside = false;
        for (m_at = 0; m_at < m_groups.size(); ++m_at) {
            const Group& group = m_groups[m_at];
            if (group.name == "SECTION")
                isInside = group.raw(Code::Name) == name;
            else if (group.name == "ENDSEC")
                isInside = false;
            else if (isInside)
                call(m_at);
        }
    }

    // Entities keep their handles, by which drawings that show this file recognise them in its next version.
    void reserveHandles() {
        std::set<XoDbHandle> handles;
        for (const char* section : {"BLOCKS", "ENTITIES"})
            forEachInSection(section, [&](size_t i) {
                // No object is made for a VERTEX group, since its values go into the polyline.
                if (m_groups[i].name != "VERTEX")
                    handles.insert(handleOf(m_groups[i]));
            });
        m_drawing.objects().reserve(handles);
        // New objects get no handle that an erased one had in the file, since tags would take them for it.
        m_drawing.objects().skipHandlesTo(usableHandle(m_file.headerValue("$HANDSEED")));
    }

    static XoDbHandle toHandle(std::string_view text) { return XoDbHandle::fromText(xoTrimmed(xoFromUtf8(text))); }
    // Returns null if the handle is missing or so high that few would be left for new objects.
    static XoDbHandle usableHandle(std::string_view text) {
        const XoDbHandle handle = toHandle(text);
        return handle.value() < xodbHandleLimit / 2 ? handle : XoDbHandle();
    }
    static XoDbHandle handleOf(const Group& group) { return usableHandle(group.raw(Code::Handle)); }

    std::wstring textOf(const Group& group, int code) const { return m_file.decode(group.raw(code)); }

    void leaveOut(const Group& group) { countLeftOut(L"%s", group.name, L"other kinds"); }

    // The text comes from the file, so only its printable beginning is shown.
    void countLeftOut(const wchar_t* format, std::string_view text, const wchar_t* others) {
        // The cut is made in bytes before the text is converted, so a huge value costs nothing.
        // Characters that cannot be printed would disturb the command line and are removed.
        std::wstring shown = xoFromUtf8(text.substr(0, kLongestReportedKind));
        std::erase_if(shown, [](wchar_t character) { return !std::iswprint(character); });
        const std::wstring kind = xoFormat(format, shown);
        // A kind that is already listed goes on being counted when the list is full. Only new
        // kinds then fall under `others`.
        const bool isListed = m_report.leftOut.contains(kind) || m_report.leftOut.size() < kMostReportedKinds;
        ++m_report.leftOut[isListed ? kind : others];
    }

    void reportBadNumbers() {
        // Compares the places of the values in the file and not their texts. A flag that is read
        // three times counts once, but the same wrong text at two places counts twice. parse()
        // accepts no file without groups, so the first group exists.
        std::set<const char*> reported;
        for (const std::string_view value : m_groups.front().badNumbers->values)
            if (reported.insert(value.data()).second)
                countLeftOut(L"the number \"%s\"", value, L"other numbers");
    }

    // Returns whether a coordinate has been read since the last call that is no number.
    bool takeBadCoordinate() { return std::exchange(m_groups.front().badNumbers->hasCoordinate, false); }

    // ---- settings ----

    // Files written by DxfWriter.cpp have both in their first comment. Other files have a header section.
    void readVersionAndUnit() {
        int version = 0, unit = 0;
        // Both numbers must be there, or the comment is ignored and the header decides. Nine
        // digits fit into an int.
        if (std::sscanf(std::string(m_groups.front().comment).c_str(), "VERSION %9d UNITS %9d", &version, &unit) == 2) {
            m_drawing.parts().originalFileVersion = version;
            return setUnit(std::clamp(unit, 0, 99));
        }
        // This is set before the unit, because setUnit() replaces it when the file names a unit
        // that is known.
        if (const std::string_view system = m_file.headerValue("$MEASUREMENT"); !system.empty())
            m_drawing.header().setSilently(XoDbSetting::Measurement, int64_t{m_groups.front().number(system) != 0});
        const std::string_view code = m_file.headerValue("$INSUNITS");  // The oldest files lack it.
        // A missing variable counts as 0, which is the code for no unit, and so is not reported as
        // changed. The same holds for a text that is no number, though that is listed among the
        // bad numbers.
        const double number = code.empty() ? 0 : m_groups.front().number(code);
        for (const auto& row : kUnits)
            if (row.code == number)
                return setUnit(row.unit);
        // Reached only with a code that the table lacks. The numbers in the drawing stay as they
        // are, but they no longer have a unit.
        setUnit(XoDbUnits::None);
        ++m_report.changed[L"an unknown unit to none"];
    }

    // The unit also decides the measurement system: inches and feet give 0, other units 1. Without
    // a unit, the system that was set before remains.
    void setUnit(int unit) {
        m_drawing.header().setSilently(XoDbSetting::InsertionUnits, int64_t{unit});
        if (unit != XoDbUnits::None)
            m_drawing.header().setSilently(XoDbSetting::Measurement,
                                           int64_t{unit != XoDbUnits::Inches && unit != XoDbUnits::Feet});
    }

    void readLinetypeScaleAndBase() {
        // A point in the header is three values of one variable. Each one that is missing falls
        // back to its own substitute, 0 for the base point and 1 for the scale.
        const auto value = [&](std::string_view variable, size_t index, double otherwise) {
            return m_groups.front().number(m_file.headerValue(variable, index), otherwise);
        };
        XoDbDrawingHeader& header = m_drawing.header();
        header.set(XoDbSetting::InsertionBase,
                   XoGePoint3d(value("$INSBASE", 0, 0), value("$INSBASE", 1, 0), value("$INSBASE", 2, 0)));
        // The header can refuse a scale. The drawing is then read without it and the loss is
        // counted.
        if (header.set(XoDbSetting::LinetypeScale, value("$LTSCALE", 0, 1)) != ErrorStatus::Ok)
            ++m_report.leftOut[L"the linetype scale of the drawing"];
    }

    // ---- records ----

    static std::wstring allowedName(const std::wstring& name) {
        // Names with an asterisk belong to special blocks such as the spaces, and must stay as
        // they are to be found. Other names are repaired if the check objects. Lookups go through
        // this function too, so a reference by the old name still finds the repaired record.
        const bool isFine = name.starts_with(L'*') || xodbCheckSymbolName(name, true, true) == XoDbNameProblem::None;
        return isFine ? name : repairSymbolName(name, true);
    }

    // Opens the record of that name for write. Creates it if it doesn't exist.
    template <class Record>
    Record* openRecord(XoDbTable kind, const std::wstring& name) {
        Record* record = nullptr;
        // Default records and those read earlier are reused and overwritten, so two names that
        // become equal when repaired share one record.
        const XoDbObjectId known = xodbFindRecord(m_drawing, kind, allowedName(name).c_str());
        if (xodbOpenObject(record, known, XoDb::OpenMode::ForWrite) == ErrorStatus::Ok)
            return record;
        auto made = std::make_unique<Record>();
        const XoDbWriteScope<XoDbSymbolTable> table(m_drawing.tableId(kind));
        XoDbObjectId id;
        if (allowedName(name) != name)
            ++m_report.changed[L"names that are not allowed"];
        // The name has been checked or repaired by now, and one with an asterisk is to pass
        // without a check.
        XoDbBlockAccess::setNameUnchecked(*made, allowedName(name));
        // Ownership passes on only when the table has taken the record. Otherwise it is deleted
        // here and the caller gets null. A record that is returned is open, and the caller must
        // close it.
        return table && table->add(made.get(), id) == ErrorStatus::Ok ? made.release() : nullptr;
    }

    // Returns a null id both if the group lacks the code and if no record has that name. Callers
    // that must tell these apart ask has() as well.
    XoDbObjectId recordId(XoDbTable kind, const Group& group, int code) const {
        return group.has(code) ? xodbFindRecord(m_drawing, kind, allowedName(textOf(group, code)).c_str())
                               : XoDbObjectId();
    }

    // A layer that the table does not list is created.
    XoDbObjectId layerOf(const Group& group) {
        XoDbObjectId id = recordId(XoDbTable::Layers, group, Code::Layer);
        // A group without a layer name gets the null id, and no layer with an empty name is made
        // for it.
        if (!id.isNull() || group.raw(Code::Layer).empty())
            return id;
        // The new layer is closed again at once, so the next entity on it finds it by name in the
        // usual way.
        if (auto* layer = openRecord<XoDbLayerTableRecord>(XoDbTable::Layers, textOf(group, Code::Layer))) {
            id = layer->id();
            layer->close();
        }
        return id;
    }

    // Every file has the dimension style "Standard", and some have a draw order without entities.
    void noteUnreadRecord(const Group& group) {
        if ((group.name == "DIMSTYLE" && xoEqualNoCase(textOf(group, Code::Name), L"Standard")) ||
            (group.name == "SORTENTSTABLE" && !group.has(Code::DrawOrder::Entity)))
            return;
        if (std::find(std::begin(kUnreadRecords), std::end(kUnreadRecords), group.name) != std::end(kUnreadRecords))
            leaveOut(group);
    }

    void record(const Group& group) {
        noteUnreadRecord(group);
        if (group.name == "LTYPE") {
            if (auto* linetype = openRecord<XoDbLinetypeTableRecord>(XoDbTable::Linetypes, textOf(group, Code::Name))) {
                std::vector<double> dashes;
                // The dashes are collected in the order of the file, since their sequence is the
                // pattern.
                for (const auto& [code, value] : group.pairs)
                    if (code == Code::LinetypeRecord::Dash)
                        dashes.push_back(group.number(value));
                linetype->setDescription(textOf(group, Code::LinetypeRecord::Description).c_str());
                linetype->setDashes(dashes);
                linetype->close();
                // The lengths of such dashes are kept, so the line is still broken at the same
                // places, but what stood in the gaps is lost.
                if (std::ranges::any_of(group.pairs, [&](const auto& pair) {
                        return pair.first == Code::LinetypeRecord::DashContent && group.number(pair.second) != 0;
                    }))
                    ++m_report.leftOut[L"texts and shapes in linetypes"];
            }
        } else if (group.name == "LAYER") {
            if (auto* layer = openRecord<XoDbLayerTableRecord>(XoDbTable::Layers, textOf(group, Code::Name))) {
                constexpr int kWhite = 7;
                const int color = group.integer(Code::Color, kWhite);
                // The sign of the colour says whether the layer is on: -3 is colour 3 on a layer
                // that is off.
                layer->setOff(color < 0);
                layer->setColor(XoCmColor::ofIndex(std::abs(color)));
                layer->setFrozen(group.integer(Code::Flags) & Flag::Layer::Frozen);
                layer->setFrozenInNewViewports(group.integer(Code::Flags) & Flag::Layer::FrozenInNewViewports);
                layer->setLocked(group.integer(Code::Flags) & Flag::Layer::Locked);
                layer->setPlottable(group.integer(Code::LayerRecord::IsPlottable, 1) != 0);
                // The linetype is looked up by name and must have been read already. If it is
                // unknown, the id is null.
                layer->setLinetypeId(recordId(XoDbTable::Linetypes, group, Code::Linetype));
                // Viewports name their frozen layers by these handles. A layer may have another
                // handle in this drawing, so the one from the file is kept as a key only. It need
                // not be usable for a new object, hence toHandle().
                if (group.has(Code::Handle))
                    m_layers[toHandle(group.raw(Code::Handle))] = layer->id();
                layer->close();
                noteUnreadProperties(group);
            }
        } else if (group.name == "STYLE") {
            if (auto* style = openRecord<XoDbTextStyleTableRecord>(XoDbTable::TextStyles, textOf(group, Code::Name))) {
                style->setFont(textOf(group, Code::TextStyleRecord::Font).c_str());
                style->setTextSize(group.real(Code::TextStyleRecord::Height));
                style->setWidthFactor(group.real(Code::TextStyleRecord::WidthFactor, 1));
                // The file has degrees and the drawing radians: 15 becomes about 0.262.
                style->setObliquingAngle(group.real(Code::TextStyleRecord::ObliqueAngle) / kXoDbDxfDegrees);
                style->close();
                if (!xoTrimmed(textOf(group, Code::TextStyleRecord::AsianFont)).empty())
                    ++m_report.leftOut[L"fonts for Asian letters"];
            }
        }
    }

    // ---- blocks ----

    void beginBlock(size_t i) {
        // Creates the block of a BLOCK group without its contents and stores its id under the
        // index of the group. readBlockContents() passes the same groups again and finds the block
        // by that index. Further layouts get no entry.
        const Group& group = m_groups[i];
        if (group.name != "BLOCK")
            return;
        constexpr std::string_view kLayoutComment = "LAYOUT ";
        if (isFurtherLayout(textOf(group, Code::Name)))
            return;
        // Here the comment carries the real name of the layout, and the name of the block only
        // marks it as one: "LAYOUT Plan" stands for the layout "Plan".
        if (group.comment.starts_with(kLayoutComment) && group.raw(Code::Name).starts_with("PAPER_SPACE_")) {
            const std::wstring name = m_file.decode(group.comment.substr(kLayoutComment.size()));
            XoDbObjectId layout = xodbLayoutManager().findLayout(name.c_str(), &m_drawing), block;
            // A layout that the drawing already has is filled and not created again.
            if (layout.isNull())
                xodbLayoutManager().createLayout(name.c_str(), layout, block, &m_drawing);
            const auto* found = XoDbObjectAccess::peek<XoDbLayout>(layout);
            // A layout of the model is not accepted as a sheet. The id is then null, and append()
            // counts the entities of the block as left out.
            m_blocks[i] = found && !found->isModelType() ? found->blockId() : XoDbObjectId();
            return;
        }
        auto* block = openRecord<XoDbBlockTableRecord>(XoDbTable::Blocks, textOf(group, Code::Name));
        if (!block)
            return;
        m_blocks[i] = block->id();
        // Drops a mark that something read earlier may have left, so that the next test speaks
        // only of this origin.
        takeBadCoordinate();
        block->setOrigin(group.point(Code::Block::Origin));
        // point() also marks an origin that is missing altogether. That is taken as 0,0,0 without
        // a report, so a loss is counted only if x or y is there.
        if (takeBadCoordinate() && (group.has(Code::Block::Origin) || group.has(Code::Block::Origin + 10)))
            ++m_report.leftOut[L"base points of blocks"];
        if (group.integer(Code::Flags) & Flag::Block::ExternalReference)
            XoDbBlockAccess::setReference(*block, XoDbBlockAccess::ReferenceKind::Attached,
                                          textOf(group, Code::Block::ReferencePath));
        block->close();
    }

    // The layouts of other programs' files are left out, except the one whose objects are in ENTITIES.
    void readBlockContents() {
        XoDbObjectId block;
        bool isInLayout = false, isLayoutCounted = false;
        forEachInSection("BLOCKS", [&](size_t i) {
            const Group& group = m_groups[i];
            if (group.name == "BLOCK") {
                // A block that could not be created has no entry, which gives a null id here. Its
                // contents are then reported and not added to the block before it.
                block = m_blocks[i];
                isInLayout = isFurtherLayout(textOf(group, Code::Name));
                isLayoutCounted = false;
            } else if (group.name == "ENDBLK") {
                block = {};
            } else if (!isInLayout) {
                entity(group, block);
            } else if (!std::exchange(isLayoutCounted, true)) {
                // Counted at the first group inside the layout, and once for each layout, so those
                // without contents go unmentioned.
                ++m_report.leftOut[L"further layouts"];
            }
        });
    }

    // ---- entities ----

    void entity(const Group& group, XoDbObjectId block) {
        if (group.name == "VIEWPORT")
            return viewport(group, block);
        // make() cannot return that a coordinate was bad, so the mark is cleared before it and
        // taken after it. One bad or missing coordinate is enough to leave out the whole entity,
        // as it would otherwise appear in a wrong place.
        takeBadCoordinate();
        std::unique_ptr<XoDbEntity> made = make(group);
        if (takeBadCoordinate() || !made)
            return leaveOut(group);
        setProperties(*made, group);
        // The copies are cloned after the properties are set, so they have them too, and before
        // append(), which gives the first reference away.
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
        takeBadCoordinate();
        // A viewport needs a sheet. In the model or in an ordinary block it is left out, as is one
        // without a size, without a usable view or with a bad coordinate.
        if (!layout || layout->isModelType() || !fillViewport(*made, group) || takeBadCoordinate())
            return leaveOut(group);
        // `made` only serves to carry the view over to the viewport that the layout has, and is
        // then deleted.
        if (group.integer(Code::Viewport::Number) == XoDbViewportNumber::Sheet) {
            if (const XoDbWriteScope<XoDbViewport> sheet(layout->overallViewportId()); sheet)
                sheet->setView(made->view());
            return;
        }
        if (!toHandle(group.raw(Code::Viewport::ClipBoundary)).isNull())
            ++m_report.leftOut[L"clip boundaries of viewports"];
        setProperties(*made, group);
        append(std::move(made), group, block);
    }

    // These return the flags of the view.
    static int readView(const Group& group, XoDbViewData& view) {
        view.centre = group.point(Code::Viewport::ViewCenter).convert2d();
        view.direction = group.point(Code::Viewport::ViewDirection) - XoGePoint3d::kOrigin;
        view.target = group.point(Code::Viewport::ViewTarget);
        // A missing lens length leaves the default of the view. The other numbers become 0 if they
        // are missing.
        view.lensLength = group.real(Code::Viewport::LensLength, view.lensLength);
        view.frontClip = group.real(Code::Viewport::FrontClip);
        view.backClip = group.real(Code::Viewport::BackClip);
        view.height = group.real(Code::Viewport::ViewHeight);
        view.twist = group.real(Code::Viewport::Twist) / kXoDbDxfDegrees;
        return group.integer(Code::Viewport::ViewFlags);
    }
    static int readOldView(const ExtendedView& extended, XoDbViewData& view) {
        constexpr double kFullTurn = 360 / kXoDbDxfDegrees;
        constexpr int kMode = 1;  // The first number is the version of the data.
        // The order of the values is fixed: the first point is the target and the second the
        // direction. Of the reals, the fifth is the lens length and the last two are the clip
        // distances.
        view.target = extended.point(0);
        view.direction = extended.point(1) - XoGePoint3d::kOrigin;
        double* const values[] = {&view.twist,      &view.height,    &view.centre.x, &view.centre.y,
                                  &view.lensLength, &view.frontClip, &view.backClip};
        for (int i = 0; double* const value : values)
            *value = extended.real(Code::ExtendedData::Real, i++);
        // A full turn is about 6.283 in radians, so a larger value must be degrees: 90 becomes
        // about 1.571.
        if (std::abs(view.twist) > kFullTurn)
            view.twist /= kXoDbDxfDegrees;  // Some programs write degrees here.
        // The limits keep the cast in range and make a negative number 0, which means no flags.
        return static_cast<int>(std::clamp(extended.real(Code::ExtendedData::Short, kMode), 0.0, 1e9));
    }

    // Returns false if the viewport has no size or no view.
    bool fillViewport(XoDbViewport& window, const Group& group) {
        const double width = group.real(Code::Viewport::Width), height = group.real(Code::Viewport::Height);
        // Also protects the division by the height below. Missing numbers are 0 and end here too.
        if (!(width > 0 && height > 0))
            return false;
        XoDbViewData view;
        const ExtendedView extended(group);
        // The newer codes win if both are there. A group with neither takes the newer path, where
        // the missing points are marked as bad coordinates.
        const bool isOld = !group.has(Code::Viewport::ViewHeight) && !extended.isEmpty();
        const int flags = isOld ? readOldView(extended, view) : readView(group, view);
        // The files give only the height of the view, and the width follows from the shape of the
        // window: a view 20 high in a window of 200 by 100 is 40 wide.
        view.width = view.height * width / height;
        view.isPerspective = flags & Flag::View::Perspective;
        view.isFrontClipOn = flags & Flag::View::FrontClip;
        view.isBackClipOn = flags & Flag::View::BackClip;
        // The file marks the opposite case, so the bit is inverted.
        view.isFrontClipAtEye = !(flags & Flag::View::FrontClipAwayFromEye);
        window.setCenterPoint(group.point(Code::Viewport::Center));
        window.setWidth(width);
        window.setHeight(height);
        window.setOn(group.integer(Code::Viewport::Status) != 0);
        XoDbObjectIdArray frozen;
        // Older data name the frozen layers in the extended data, newer ones list their handles.
        // Both forms are collected in one pass.
        for (const auto& [code, value] : group.pairs)
            if (code == Code::ExtendedData::Layer)
                frozen.append(xodbLayerId(m_drawing, allowedName(m_file.decode(value)).c_str()));
            else if (code == Code::Viewport::FrozenLayer)
                frozen.append(m_layers[toHandle(value)]);
        // Layers that were not found have left null ids in the list.
        std::erase(frozen, XoDbObjectId());
        window.freezeLayersInViewport(frozen);
        // A view that is not sound is not handed to the viewport at all. The caller then leaves
        // the viewport out.
        const bool isShown = view.isSound() && window.setView(view) == ErrorStatus::Ok;
        window.setLocked(flags & Flag::View::Locked);
        return isShown;
    }

    // Puts an entity into its block and takes over ownership. If the block cannot be opened or
    // refuses the entity, the entity is deleted on return and counted as left out.
    void append(std::unique_ptr<XoDbEntity> made, const Group& group, XoDbObjectId block) {
        const XoDbWriteScope<XoDbBlockTableRecord> owner(block);
        XoDbObjectId id;
        // The handle must be chosen before the block takes the entity, since that is when it
        // enters the drawing.
        XoDbObjectAccess::chooseHandle(*made, handleOf(group));
        if (!owner || owner->append(made.get(), id) != ErrorStatus::Ok)
            return leaveOut(group);
        // Only what is invisible on a layout is listed as hidden. Inside ordinary blocks, the
        // entity itself just stays invisible.
        if (owner->isLayout() && !made->isVisible())
            m_hidden.append(id);
        made.release()->close();
    }

    // The attributes of an INSERT keep their own properties, but are hidden with it.
    void setProperties(XoDbEntity& made, const Group& group) {
        // insert() has already given each attribute its own properties when this is called for the
        // reference. Passing them on to the parts would overwrite them.
        const bool doParts = group.name != "INSERT";
        made.setLayerId(layerOf(group), doParts);
        const XoDbObjectId linetype = recordId(XoDbTable::Linetypes, group, Code::Linetype);
        made.setLinetypeId(linetype, doParts);
        // A file that names no linetype is in order. Only a name that leads nowhere counts as a
        // change.
        if (group.has(Code::Linetype) && linetype.isNull())
            ++m_report.changed[L"undefined linetypes to ByLayer"];
        // Without this code the colour of the new entity stays, and nothing is reported.
        if (group.has(Code::Color))
            made.setColorIndex(group.integer(Code::Color), doParts);
        if (made.setLinetypeScale(group.real(Code::LinetypeScale, 1), doParts) != ErrorStatus::Ok)
            ++m_report.leftOut[L"linetype scales"];
        if (group.integer(Code::IsInvisible) != 0)
            made.setVisible(false);
        noteUnreadProperties(group);
    }

    // Counts the properties whose loss changes something. A lineweight that equals the neutral
    // value of its kind is passed over, while any true colour is counted.
    void noteUnreadProperties(const Group& group) {
        // The extended data of these viewports are not lost, because fillViewport() reads the view
        // or the frozen layers from them.
        const bool describesView = group.name == "VIEWPORT" && (group.raw(Code::ExtendedData::Application) == "VOLO" ||
                                                                !ExtendedView(group).isEmpty());
        for (const auto& property : kUnreadProperties) {
            const std::optional<int>& neutral = group.name == "LAYER" ? property.ofLayers : property.ofEntities;
            if (group.has(property.code) && !(describesView && property.code == Code::ExtendedData::Application) &&
                (!neutral || group.integer(property.code) != neutral))
                ++m_report.leftOut[property.kind];
        }
    }

    // An INSERT with rows and columns stands for one reference in each cell. Returns all but the first.
    std::vector<std::unique_ptr<XoDbEntity>> arrayCopies(const XoDbEntity& first, const Group& group) {
        // Missing, zero or negative counts mean 1. integer() ends at 1e9, so the product is at
        // most 1e18, which fits into 64 bits.
        const int64_t columns = std::max(group.integer(Code::Insert::Columns), 1),
                      rows = std::max(group.integer(Code::Insert::Rows), 1);
        if (group.name != "INSERT" || columns * rows == 1)
            return {};
        // Attributes count as much as references: 10 by 10 cells with 2 attributes each cost 300.
        // The number of cells is cut to one above the limit before it is multiplied, which is
        // still enough to fail the test below and keeps the product small.
        const int64_t cost = std::min(columns * rows, kMostArrayedReferences + 1) *
                             (1 + static_cast<const XoDbBlockReference&>(first).attributeCount());
        // The limit holds for all arrays of the file together. The array that would pass it keeps
        // its first reference, and smaller ones after it can still be read in full.
        if (m_arrayedReferences + cost > kMostArrayedReferences) {
            ++m_report.changed[L"oversized arrays to a single reference"];
            return {};
        }
        m_arrayedReferences += cost;
        // Rows and columns run along the axes of the reference: its rotation is applied first, and
        // then the plane given by its normal.
        const XoGeMatrix3d axes =
            XoGeMatrix3d::planeToWorld(group.normal()) *
            XoGeMatrix3d::rotation(group.real(Code::Insert::Rotation) / kXoDbDxfDegrees, XoGeVector3d::kZAxis);
        const double columnSpacing = group.coordinate(group.raw(Code::Insert::ColumnSpacing)),
                     rowSpacing = group.coordinate(group.raw(Code::Insert::RowSpacing));
        std::vector<std::unique_ptr<XoDbEntity>> copies;
        // With a spacing that is no number, the other cells have no place. Only the first
        // reference remains, as it does not depend on the spacing.
        if (takeBadCoordinate())
            return copies;
        // Cell 0 is the reference itself. With 3 columns, cell 4 is in column 1 and row 1, so
        // spacings of 10 and 5 move it by (10, 5).
        for (int64_t cell = 1; cell < columns * rows; ++cell) {
            const int64_t column = cell % columns, row = cell / columns;
            const XoGeVector3d offset(static_cast<double>(column) * columnSpacing,
                                      static_cast<double>(row) * rowSpacing, 0);
            copies.emplace_back(static_cast<XoDbEntity*>(first.clone()));
            copies.back()->transformBy(XoGeMatrix3d::translation(axes * offset));
        }
        return copies;
    }

    // Calls with the groups called `name` that follow an entity and belong to it, up to the SEQEND group.
    template <class Call>
    void forParts(std::string_view name, Call call) {
        // Looks one group ahead of m_at, which must still be at the entity itself. Each part is
        // passed by moving m_at, so read() does not meet it again as an entity. SEQEND is passed
        // as well, but if it is missing, the group that ends the list is left for the next round.
        while (m_at + 1 < m_groups.size() && (m_groups[m_at + 1].name == name || m_groups[m_at + 1].name == "SEQEND"))
            if (const Group& part = m_groups[++m_at]; part.name == name)
                call(part);
            else
                return;
    }

    // Returns null for a kind that is not supported or that has no usable shape. Bad coordinates
    // do not show in the result. They are marked, and entity() looks at the mark.
    std::unique_ptr<XoDbEntity> make(const Group& group) {
        const std::string_view name = group.name;
        if (name == "LINE") {
            // The ends of a line are in world coordinates even if it has a normal, unlike the
            // centres of circles and arcs, which need flatPoint().
            auto line = std::make_unique<XoDbLine>(group.point(Code::Line::Start), group.point(Code::Line::End));
            line->setThickness(group.real(Code::Thickness));
            line->setNormal(group.normal());
            return line;
        }
        if (name == "POINT")
            return std::make_unique<XoDbPoint>(group.point(Code::Point::Position));
        // A circle or an arc without a positive radius matches none of the names below and ends as
        // null in the last line.
        if (name == "CIRCLE" && group.real(Code::Arc::Radius) > 0)
            return thick(std::make_unique<XoDbCircle>(group.flatPoint(Code::Arc::Center), group.normal(),
                                                      group.real(Code::Arc::Radius)),
                         group);
        if (name == "ARC" && group.real(Code::Arc::Radius) > 0)
            return thick(std::make_unique<XoDbArc>(group.flatPoint(Code::Arc::Center), group.normal(),
                                                   group.real(Code::Arc::Radius),
                                                   group.required(Code::Arc::StartAngle) / kXoDbDxfDegrees,
                                                   group.required(Code::Arc::EndAngle) / kXoDbDxfDegrees),
                         group);
        if (name == "3DFACE") {
            auto face = std::make_unique<XoDbFace>();
            for (int i = 0; i < 4; ++i) {
                face->setVertexAt(i, group.point(cornerCode(group, i)));
                // Bit i hides edge i, so the value 5 hides the first and the third edge.
                face->setEdgeVisible(i, !(group.integer(Code::Face::HiddenEdges) >> i & 1));
            }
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
            // The vertical mode is passed separately, because texts and attributes keep it under
            // different codes.
            fillText(*text, group, group.integer(Code::Text::VerticalMode));
            return text;
        }
        if (name == "ATTDEF") {
            auto definition = std::make_unique<XoDbAttributeDefinition>();
            // Only the common part goes to fillText(). The tag, the prompt, the flags and the
            // vertical mode come from the whole group, as they may stand in what was cut off.
            fillText(*definition, textPartOf(group), group.integer(Code::Attribute::VerticalMode));
            definition->setTag(textOf(group, Code::Attribute::Tag).c_str());
            definition->setPrompt(textOf(group, Code::Attribute::Prompt).c_str());
            definition->setInvisible(group.integer(Code::Flags) & Flag::Attribute::Invisible);
            definition->setConstant(group.integer(Code::Flags) & Flag::Attribute::Constant);
            noteUnreadFlags(group);
            return definition;
        }
        return name == "INSERT" ? insert(group) : nullptr;
    }

    void noteUnreadFlags(const Group& attribute) {
        if (attribute.has(Code::EmbeddedObject))
            ++m_report.leftOut[L"further lines of attributes"];
        // Any bit besides the two that are read counts, such as 4.
        if (attribute.integer(Code::Flags) & ~(Flag::Attribute::Invisible | Flag::Attribute::Constant))
            ++m_report.leftOut[L"flags of attributes"];
    }

    // In a triangle, the fourth corner is the third one again, or is missing.
    static int cornerCode(const Group& group, int corner) {
        constexpr int kFourth = 3;
        // The corners have the codes 10 to 13. If 13, 23 and 33 are all missing, the fourth corner
        // is read from 12. If only some are there, 13 is kept, and a missing x or y makes the
        // entity fail.
        const int code = Code::Face::FirstCorner + corner;
        const bool isMissing = !group.has(code) && !group.has(code + 10) && !group.has(code + 20);
        return corner == kFourth && isMissing ? code - 1 : code;
    }

    static std::unique_ptr<XoDbEntity> thick(std::unique_ptr<XoDbRoundCurve> curve, const Group& group) {
        curve->setThickness(group.real(Code::Thickness));
        return curve;
    }

    static std::unique_ptr<XoDbEntity> area(std::unique_ptr<XoDbFilledArea> area, const Group& group) {
        // The corners are given in the plane of the normal and converted to world coordinates one
        // by one.
        for (int i = 0; i < 4; ++i)
            area->setPointAt(i, group.flatPoint(cornerCode(group, i)));
        area->setNormal(group.normal());
        area->setThickness(group.real(Code::Thickness));
        return area;
    }

    std::unique_ptr<XoDbEntity> polyline(const Group& group) {
        const int flags = group.integer(Code::Flags);
        std::vector<XoDbPolyline::Vertex> flat;
        std::vector<XoGePoint3d> points;
        bool hasFrame = false;
        // The vertices are read before anything is decided about the polyline. Otherwise those of
        // a refused one would be met again as entities, and each would be reported.
        forParts("VERTEX", [&](const Group& vertex) {
            if (vertex.integer(Code::Flags) & Flag::Vertex::ControlPoint) {
                hasFrame = true;  // The control points of a spline are listed before the points of the curve.
                return;
            }
            points.push_back(vertex.point(Code::Vertex::Position));
            // Each point is kept in both forms, since the flags tell which one is needed. Widths
            // that a vertex lacks come from the polyline.
            flat.push_back({points.back().convert2d(), vertex.real(Code::Vertex::Bulge),
                            vertex.real(Code::Vertex::StartWidth, group.real(Code::Polyline::StartWidth)),
                            vertex.real(Code::Vertex::EndWidth, group.real(Code::Polyline::EndWidth))});
        });
        if (points.size() < 2 ||
            (flags & (Flag::Polyline::PolygonMesh | Flag::Polyline::PolyfaceMesh)))  // meshes are not supported
            return nullptr;
        if (hasFrame)
            ++m_report.changed[L"splines to plain polylines"];
        if (flags & Flag::Polyline::Spatial)
            return std::make_unique<XoDb3dPolyline>(points, flags & Flag::Polyline::Closed);
        // The vertices of a flat polyline have lost their z by now. The height of all of them is
        // the z of the elevation point.
        return flatPolyline(std::move(flat), group.coordinate(group.raw(Code::Polyline::ElevationPoint + 20)), group);
    }

    // The code VertexX begins a vertex, and the codes after it belong to that vertex.
    static std::unique_ptr<XoDbEntity> lightPolyline(const Group& group) {
        // The width for the whole polyline is the start value of each vertex, and its own width
        // codes, which come later, replace it.
        const double width = group.real(Code::LightPolyline::Width);
        std::vector<XoDbPolyline::Vertex> vertices;
        bool lacksY = false;  // the last vertex
        for (const auto& [code, text] : group.pairs) {
            if (code == Code::LightPolyline::VertexX || code == Code::LightPolyline::VertexY) {
                const bool isX = code == Code::LightPolyline::VertexX;
                // x and y must alternate. This refuses an x while the last vertex still waits for
                // its y, and a y without an x before it: 10, 20, 10, 20 passes, but 10, 10 does
                // not.
                if (isX == lacksY)
                    return nullptr;  // A vertex lacks a coordinate.
                if (isX)
                    vertices.push_back({{group.coordinate(text), 0}, 0, width, width});
                else
                    vertices.back().point.y = group.coordinate(text);
                lacksY = isX;
            } else if (vertices.empty()) {
                // Codes before the first vertex describe the whole polyline, and there is no
                // vertex yet that could take them.
                continue;
            } else if (code == Code::LightPolyline::StartWidth) {
                vertices.back().startWidth = group.number(text);
            } else if (code == Code::LightPolyline::EndWidth) {
                vertices.back().endWidth = group.number(text);
            } else if (code == Code::LightPolyline::Bulge) {
                vertices.back().bulge = group.number(text);
            }
        }
        // `lacksY` is tested again because a missing last y has no later x that would reveal it.
        return vertices.size() < 2 || lacksY
                   ? nullptr
                   : flatPolyline(std::move(vertices), group.coordinate(group.raw(Code::LightPolyline::Elevation)),
                                  group);
    }

    static std::unique_ptr<XoDbEntity> flatPolyline(std::vector<XoDbPolyline::Vertex> vertices, double elevation,
                                                    const Group& group) {
        auto made = std::make_unique<XoDbPolyline>();
        made->setVertices(std::move(vertices));
        made->setClosed(group.integer(Code::Flags) & Flag::Polyline::Closed);
        made->setLinetypeGeneration(group.integer(Code::Flags) & Flag::Polyline::LinetypeGeneration);
        made->setElevation(elevation);
        made->setThickness(group.real(Code::Thickness));
        made->setNormal(group.normal());
        return made;
    }

    // Returns what an attribute has in common with a text. If it has several lines, its own class uses some codes for
    // other values.
    static Group textPartOf(Group attribute) {
        // Takes a copy, since the pairs are cut below and the caller still needs the whole group.
        if (!attribute.has(Code::EmbeddedObject))
            return attribute;
        constexpr int kOwn = 3;  // after the classes of all entities and of texts
        int number = 0;
        const auto isOwnClass = [&](const auto& pair) { return pair.first == Code::ClassName && ++number == kOwn; };
        // The third class mark and all pairs after it are removed, so codes of the attribute's own
        // class are not read as those of a text. With fewer marks, nothing is removed.
        attribute.pairs.erase(std::ranges::find_if(attribute.pairs, isOwnClass), attribute.pairs.end());
        return attribute;
    }

    void fillText(XoDbText& text, const Group& group, int verticalMode) const {
        text.setNormal(group.normal());
        text.setTextString(textOf(group, Code::Text::String).c_str());
        // A height or a width factor that is missing, zero or negative keeps the default of the
        // new text.
        if (group.real(Code::Text::Height) > 0)
            text.setHeight(group.real(Code::Text::Height));
        if (group.real(Code::Text::WidthFactor) > 0)
            text.setWidthFactor(group.real(Code::Text::WidthFactor));
        text.setRotation(group.real(Code::Text::Rotation) / kXoDbDxfDegrees);
        text.setOblique(group.real(Code::Text::ObliqueAngle) / kXoDbDxfDegrees);
        text.setTextStyle(recordId(XoDbTable::TextStyles, group, Code::Text::Style));
        text.setMirroredInX(group.integer(Code::Text::Mirroring) & Flag::Mirroring::Backwards);
        text.setMirroredInY(group.integer(Code::Text::Mirroring) & Flag::Mirroring::UpsideDown);
        text.setThickness(group.real(Code::Thickness));
        text.setPosition(group.flatPoint(Code::Text::Position));
        text.setHorizontalMode(group.integer(Code::Text::HorizontalMode));
        text.setVerticalMode(verticalMode);
        // The alignment depends on both modes, so they must be set before this question. The first
        // point then stands in for a second one that lacks both x and y.
        if (!text.isDefaultAlignment())  // Some programs omit the second point.
            text.setAlignmentPoint(
                group.flatPoint(group.has(Code::Text::AlignmentPoint) || group.has(Code::Text::AlignmentPoint + 10)
                                    ? Code::Text::AlignmentPoint
                                    : Code::Text::Position));
    }

    std::unique_ptr<XoDbEntity> insert(const Group& group) {
        const XoDbObjectId block = recordId(XoDbTable::Blocks, group, Code::Name);
        auto reference = std::make_unique<XoDbBlockReference>(group.flatPoint(Code::Insert::Position), block);
        reference->setNormal(group.normal());
        reference->setScaleFactors({group.real(Code::Insert::ScaleX, 1), group.real(Code::Insert::ScaleY, 1),
                                    group.real(Code::Insert::ScaleZ, 1)});
        reference->setRotation(group.real(Code::Insert::Rotation) / kXoDbDxfDegrees);
        // Taken before the attributes are read, since each of them uses the same mark. So a bad
        // attribute costs only itself and not the reference.
        const bool isPlaced = !takeBadCoordinate();
        if (group.integer(Code::HasParts) != 0)
            forParts("ATTRIB", [&](const Group& part) {
                auto attribute = std::make_unique<XoDbAttribute>();
                fillText(*attribute, textPartOf(part), part.integer(Code::Attribute::VerticalMode));
                if (takeBadCoordinate())
                    return leaveOut(part);
                // The whole attribute group is used from here on, as the common part can lack
                // these codes.
                attribute->setTag(textOf(part, Code::Attribute::Tag).c_str());
                attribute->setInvisible(part.integer(Code::Flags) & Flag::Attribute::Invisible);
                noteUnreadFlags(part);
                setProperties(*attribute, part);
                XoDbObjectAccess::chooseHandle(*attribute, handleOf(part));
                // The reference owns the attribute from here on and takes it along when it is
                // deleted or added to a block.
                reference->appendAttribute(attribute.release());
            });
        // Asked only after the attributes have been passed. An earlier return would leave them to
        // be read as entities of their own.
        if (block.isNull() || !isPlaced)
            return nullptr;
        return reference;
    }

    XoDbDatabase& m_drawing;
    const XoDbDxfGroups& m_file;
    const std::vector<Group>& m_groups;
    XoDbDxfReport& m_report;
    std::unordered_map<size_t, XoDbObjectId> m_blocks;  // by the index of their BLOCK group
    std::map<XoDbHandle, XoDbObjectId> m_layers;        // by their handles in the file
    XoDbObjectIdArray m_hidden;                         // in the model and on the sheets
    // The group that is being read. forEachInSection() and forParts() both move it.
    size_t m_at = 0;
    // What the arrays read so far have cost, attributes included. It does not pass
    // kMostArrayedReferences.
    int64_t m_arrayedReferences = 0;
};

}  // namespace

// The whole text is parsed before the drawing is touched, so a file that is refused leaves it
// unchanged. After that the result is Ok whatever was left out, and only the report tells. The
// groups refer to `text`, which must stay in place during the call.
ErrorStatus xodbReadDxf(XoDbDatabase& database, std::string_view text, XoDbDxfReport* report) {
    XoDbDxfGroups file;
    if (!file.parse(text))
        return ErrorStatus::DamagedDrawing;
    // Stands in when the caller wants no report, so the reader can count without asking.
    XoDbDxfReport unused;
    Reader(database, file, report ? *report : unused).read();
    return ErrorStatus::Ok;
}
