// Writes a drawing as a ".dxf" file in the oldest common form: ASCII with CR LF, without a version name. The first
// comment has the version code and the units, for DxfReader.cpp.
//
//   HEADER    the code page of the texts, that entities have handles, and the linetype scale and the insertion base, if
//             they are not the usual ones
//   TABLES    linetypes, layers, text styles, and the application whose extended data describes viewports
//   BLOCKS    all blocks, and the paper layouts except the one shown last. A layout is called "PAPER_SPACE_<n>", and
//             the comment before it contains its name.
//   ENTITIES  the entities of model space, and those of the paper layout shown last, which have the code 67
//
// An entity that the format doesn't support is exploded into what the current view shows. Its parts are written as an
// anonymous block with one reference to it. Angles are in degrees. The points of flat entities are in the coordinate
// system of their normal.
//
// Readers of this old form expect the view of a viewport in extended data. Others find it in the group codes that came
// later, so both are written.
#include <charconv>

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/ExplodeInView.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DxfCodes.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/filing/DxfGroups.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/objects/Layout.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/Styles.h"
#include "host/gi/DrawRecorder.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;
namespace Code = XoDbDxfCode;
namespace Flag = XoDbDxfFlag;

namespace {

// Within its scope, a hidden entity draws what it would show. This is no change of the drawing.
class ShownScope {
public:
    // The cast is needed because drawing and exploding take a const entity, while the flag lives
    // in it. The old state is remembered before the flag changes, so the destructor can put it
    // back on each way out of the scope. The entity has to outlive the scope.
    explicit ShownScope(const XoDbEntity& entity)
        : m_entity(const_cast<XoDbEntity&>(entity)), m_wasVisible(entity.isVisible()) {
        setVisible(true);
    }
    ~ShownScope() { setVisible(m_wasVisible); }
    ShownScope(const ShownScope&) = delete;
    ShownScope& operator=(const ShownScope&) = delete;

private:
    // An entity that already has the wanted state isn't touched, so for a visible entity both
    // constructor and destructor do nothing.
    void setVisible(bool isVisible) {
        XoDbObjectSlot* const slot = XoDbObjectAccess::slotOf(m_entity);  // null outside a drawing
        if (m_entity.isVisible() == isVisible)
            return;
        // The mark is set just around the change and cleared right after it, so that later changes
        // of the same object are not taken for restoring.
        if (slot)
            slot->set(XoDbObjectSlot::kRestoring);
        // Subentities keep their own flags, since this scope remembers one flag and could not
        // restore theirs.
        m_entity.setVisible(isVisible, /*doSubentities=*/false);
        if (slot)
            slot->set(XoDbObjectSlot::kRestoring, false);
    }

    XoDbEntity& m_entity;
    bool m_wasVisible;
};

// A closed curve gets 128 points and an open one 129, because its last point has to be written
// too.
constexpr int kChords = 128;  // number of segments of a polyline that replaces an ellipse or spline

// The pages that other programs know, for western, central European, Cyrillic, Greek, Turkish, Hebrew, Arabic, Baltic,
// Thai, Japanese, Chinese, Korean and traditional Chinese texts.
constexpr const char* kCodePages[] = {"1252", "1250", "1251", "1253", "1254", "1255", "1256",
                                      "1257", "874",  "932",  "936",  "949",  "950"};

// Returns the first code page that has the names of all records. Other programs refuse names with codes for letters.
// Returns the western one if none has them all.
std::string codePageFor(const XoDbDatabase& drawing, XoDbDxfReport& report) {
    // Names of layouts and contents of texts are not collected here. In these, a letter that the
    // page lacks may be written as a code, but in a record name it would be refused.
    std::vector<std::wstring> names;
    for (const XoDbTable kind : {XoDbTable::Linetypes, XoDbTable::Layers, XoDbTable::TextStyles, XoDbTable::Blocks})
        for (const XoDbObjectId id : XoDbObjectAccess::peek<XoDbSymbolTable>(drawing.tableId(kind))->records())
            if (const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id))
                names.emplace_back(record->name());
    // The order of the pages decides: names in plain ASCII fit the first page, so they give 1252.
    // One Cyrillic layer name rules out 1252 and 1250 and leads to 1251. If Greek and Japanese
    // names need pages that exclude each other, the loop may end without a result, and the report
    // gets lacksCodePage.
    for (const std::string page : kCodePages)
        if (std::ranges::none_of(names, [&](const std::wstring& name) {
                return xodbEncodeDxfText(name, "CP" + page).find("\\U+") != std::string::npos;
            }))
            return page;
    report.lacksCodePage = true;
    return kCodePages[0];
}

XoGiViewInfo currentViewOf(const XoDbDatabase& drawing) {
    // The view on screen belongs to the current drawing. For another drawing a default view is
    // used, so its entities aren't exploded as seen from a direction that has nothing to do with
    // it.
    const XoGiSurroundings& surroundings = XoGiSurroundings::get();
    return surroundings.currentDatabase() == &drawing ? surroundings.viewInfo(0) : XoGiViewInfo();
}

// Collects the file in m_out, pair by pair. The methods for entities append to whatever section is
// being built there, and write and blocksSection swap the buffer to build sections out of order.
// An object serves for one call of write, since the pictures and counters are not reset.
class Writer {
public:
    // 17 significant digits are enough to read back the same double, so more would be of no use.
    // The counter of handles is a copy that starts at the next free handle of the drawing, so new
    // handles don't collide with existing ones and the drawing's own counter stays as it is.
    Writer(XoDbDatabase& drawing, int precision, XoDbDxfReport& report)
        : m_drawing(drawing),
          m_view(currentViewOf(drawing)),
          m_precision(std::clamp(precision, 1, 17)),
          m_codePage(codePageFor(drawing, report)),
          m_report(report),
          m_nextHandle(drawing.objects().nextHandle().value()) {}

    std::string write(int version) {
        // The entities are written first, since some of them add blocks. In the file, the blocks come before them.
        std::string entities;
        // Sets the buffer aside, so that the section is built in an empty one.
        std::swap(m_out, entities);
        section("ENTITIES", [&] {
            space(m_drawing.modelSpaceId(), false);
            space(m_drawing.paperSpaceId(), true);
        });
        // Takes the finished section out of m_out, which is empty again for what comes before it
        // in the file.
        std::swap(m_out, entities);
        // This has to follow the entities: it writes the pictures that they queued in m_pictures.
        // A picture queued later would have a reference but no block.
        const std::string blocks = blocksSection();
        noteObjectsOfModules();

        // This pair has to stay the first one written to the emptied buffer, because the reader
        // looks for the version and units in the first comment.
        put(Code::Comment, "VERSION " + std::to_string(version) + " UNITS " +
                               std::to_string(m_drawing.header().integer(XoDbSetting::InsertionUnits)));
        header();
        section("TABLES", [&] { tables(); });
        m_out += blocks + entities;
        put(Code::Start, "EOF");
        return std::move(m_out);
    }

private:
    // ---- pairs ----

    void put(int code, std::string_view value) {
        // Codes are aligned to the right in three columns: 0 becomes two blanks and "0", 10
        // becomes one blank and "10", and 1040 stays as it is. Code and value have a line each.
        const std::string number = std::to_string(code);
        m_out.append(number.size() < 3 ? 3 - number.size() : 0, ' ');
        m_out.append(number).append("\r\n").append(value).append("\r\n");
    }
    // Keeps whole numbers out of the overload for double, which would write 1 as "1.0".
    void put(int code, int value) { put(code, std::to_string(value)); }
    void put(int code, double value) {
        // The longest result, a negative number with 17 digits and an exponent such as e-308, has
        // 24 characters, so the buffer can't overflow and the error code needn't be looked at.
        char digits[40];
        const auto end =
            std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, m_precision).ptr;
        std::string text(digits, end);
        // A real number has to look like one: 5 is formatted as "5" and becomes "5.0", while "2.5"
        // and "1e+20" stay unchanged.
        if (text.find_first_of(".e") == std::string::npos)
            text += ".0";
        put(code, text);
    }
    // Texts of the drawing have to come through this overload, which encodes them in the code page
    // that the header names. Letters outside that page become codes with "\U+".
    void put(int code, const std::wstring& value) {
        put(code, std::string_view(xodbEncodeDxfText(value, "CP" + m_codePage)));
    }
    // The coordinates of a point have codes 10 apart: a point with code 11 is written as 11, 21
    // and 31.
    void point(int code, const XoGePoint3d& point) {
        put(code, point.x);
        put(code + 10, point.y);
        put(code + 20, point.z);
    }
    // The Z axis is what a reader assumes if the normal is missing, so it is left out for the many
    // entities that lie in the XY plane.
    void normal(const XoGeVector3d& normal) {
        if (!normal.isEqualTo(XoGeVector3d::kZAxis))
            point(Code::Normal, XoGePoint3d(normal.x, normal.y, normal.z));
    }
    void thickness(double thickness) {
        if (thickness != 0)
            put(Code::Thickness, thickness);
    }
    // Converts a point of a flat entity to the coordinate system of its normal.
    static XoGePoint3d flat(const XoGePoint3d& point, const XoGeVector3d& normal) {
        // The matrix leads from the plane to the world, so its inverse is the one needed here. Any
        // point written together with a normal other than the Z axis has to pass through this,
        // unless it is already in the plane's system, as the vertices of a flat polyline are.
        return XoGeMatrix3d::planeToWorld(normal).inverse() * point;
    }
    // The content writes to m_out between the start and the end of the section, so a callback that
    // returns early still leaves a closed section.
    template <class Content>
    void section(const char* name, Content content) {
        put(Code::Start, "SECTION");
        put(Code::Name, name);
        content();
        put(Code::Start, "ENDSEC");
    }

    void header() {
        const double scale = m_drawing.header().real(XoDbSetting::LinetypeScale);
        const XoGePoint3d& base = m_drawing.header().point(XoDbSetting::InsertionBase);
        section("HEADER", [&] {
            put(Code::HeaderVariable, "$DWGCODEPAGE");
            put(Code::Header::Text, "ANSI_" + m_codePage);
            put(Code::HeaderVariable, "$HANDLING");
            put(Code::Header::Integer, 1);
            // This leaves just the lambda, and section still writes the end. If one of the two
            // values is unusual, both are written.
            if (scale == 1 && base.isEqualTo(XoGePoint3d::kOrigin))
                return;
            put(Code::HeaderVariable, "$INSBASE");
            point(Code::Header::Point, base);
            put(Code::HeaderVariable, "$LTSCALE");
            put(Code::Header::Real, scale);
        });
    }

    // ---- tables ----

    template <class Record, class Content>
    void table(XoDbTable kind, const char* name, Content content) {
        // Shared by the tables that differ only in the pairs after the name. The type Record
        // selects what peek returns, and an id without such a record is skipped.
        const XoDbObjectIdArray records = XoDbObjectAccess::peek<XoDbSymbolTable>(m_drawing.tableId(kind))->records();
        put(Code::Start, "TABLE");
        put(Code::Name, name);
        // This is the number of ids, an upper bound for the records that follow.
        put(Code::Table::RecordCount, records.length());
        for (const XoDbObjectId id : records)
            if (const auto* record = XoDbObjectAccess::peek<Record>(id)) {
                put(Code::Start, name);
                put(Code::Name, std::wstring(record->name()));
                content(*record);
            }
        put(Code::Start, "ENDTAB");
    }

    void tables() {
        table<XoDbLinetypeTableRecord>(XoDbTable::Linetypes, "LTYPE", [&](const XoDbLinetypeTableRecord& linetype) {
            // It is an int and not a char, so that the pair contains the number 65, the code of
            // the letter, as the format wants.
            constexpr int kAlignedAtEnds = 'A';
            put(Code::Flags, 0);
            put(Code::LinetypeRecord::Description, linetype.description());
            put(Code::LinetypeRecord::Alignment, kAlignedAtEnds);
            // The count has to agree with the dashes written below. A linetype without dashes
            // gives 0 and no dash pairs.
            put(Code::LinetypeRecord::DashCount, static_cast<int>(linetype.dashes().size()));
            put(Code::LinetypeRecord::PatternLength, linetype.patternLength());
            for (const double dash : linetype.dashes())
                put(Code::LinetypeRecord::Dash, dash);
        });
        table<XoDbLayerTableRecord>(XoDbTable::Layers, "LAYER", [&](const XoDbLayerTableRecord& layer) {
            // Each bool counts as 0 or 1, so the sum contains exactly the flags that apply. This
            // works as long as the flags are different bits.
            put(Code::Flags, Flag::Layer::Frozen * layer.isFrozen() + Flag::Layer::Locked * layer.isLocked() +
                                 Flag::Layer::FrozenInNewViewports * layer.isFrozenInNewViewports());
            // The format has no flag for a layer that is off; it makes the colour negative. A red
            // layer with colour 1 is written as -1 when it is off.
            put(Code::Color, layer.color().colorIndex() * (layer.isOff() ? -1 : 1));
            put(Code::Linetype, nameOf(layer.linetypeId(), L"Continuous"));
            // A missing pair means that the layer is plotted, so it is written for the exception
            // alone.
            if (!layer.isPlottable())
                put(Code::LayerRecord::IsPlottable, 0);
            noteLostProperties(layer.lineweight() != XoGiTraits::kLineweightDefault, layer.color());
            if (!layer.description().empty())
                ++m_report.leftOut[L"descriptions of layers"];
        });
        table<XoDbTextStyleTableRecord>(XoDbTable::TextStyles, "STYLE", [&](const XoDbTextStyleTableRecord& style) {
            put(Code::Flags, 0);
            put(Code::TextStyleRecord::Height, style.textSize());
            put(Code::TextStyleRecord::WidthFactor, style.widthFactor());
            // The drawing has angles in radians, and the factor turns them into degrees.
            put(Code::TextStyleRecord::ObliqueAngle, style.obliquingAngle() * kXoDbDxfDegrees);
            put(Code::TextStyleRecord::Mirroring, 0);
            put(Code::TextStyleRecord::Font, style.font());
        });
        table<XoDbRegAppTableRecord>(XoDbTable::Applications, "APPID",
                                     [&](const XoDbRegAppTableRecord&) { put(Code::Flags, 0); });
    }

    static std::wstring nameOf(XoDbObjectId id, const wchar_t* otherwise) {
        // The other name is used when the id leads to no record, so that the file refers to
        // something a reader knows, such as layer "0" or linetype "Continuous".
        const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
        return record ? record->name() : otherwise;
    }

    // ---- blocks ----

    // Returns the stem with the next number after `number` that gives an unused block name.
    std::wstring freeBlockName(const wchar_t* stem, int& number) const {
        // The number is kept by the caller and grows with each call. This is what keeps the names
        // given here apart from one another, since they are not entered in the table that is
        // searched. With `number` 0 and a block "*X1" in the drawing, the result is "*X2" and
        // `number` becomes 2.
        for (;;) {
            const std::wstring name = stem + std::to_wstring(++number);
            if (xodbFindRecord(m_drawing, XoDbTable::Blocks, name.c_str()).isNull())
                return name;
        }
    }

    // Writes into an emptied m_out and returns the section, with the former content of m_out put
    // back. Blocks of the drawing come first, because their entities can still add pictures, which
    // the second loop then includes.
    std::string blocksSection() {
        std::string others;
        std::swap(m_out, others);
        section("BLOCKS", [&] {
            // The number is raised before use, so the first of these layouts tries
            // "PAPER_SPACE_2".
            int layouts = 1;
            for (const XoDbObjectId id :
                 XoDbObjectAccess::peek<XoDbSymbolTable>(m_drawing.tableId(XoDbTable::Blocks))->records()) {
                const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
                // The contents of these two are in the ENTITIES section already, and writing them
                // here would double them.
                if (!record || id == m_drawing.modelSpaceId() || id == m_drawing.paperSpaceId())
                    continue;
                if (const auto* layout = XoDbObjectAccess::peek<XoDbLayout>(record->layoutId())) {
                    // The comment has to come directly before the block, since the block name has
                    // just a number and the name of the layout would be lost.
                    put(Code::Comment, L"LAYOUT " + std::wstring(layout->layoutName()));
                    block(*record, freeBlockName(L"PAPER_SPACE_", layouts));
                } else {
                    block(*record, record->name());
                }
            }
            // While this loop runs, nothing may be added to m_pictures, as a growing vector would
            // invalidate the iterator and the parts in use. The flag m_isInPicture makes sure of
            // it: a part that would become a block of its own is written as outlines instead.
            for (const Picture& picture : m_pictures) {
                beginBlock(picture.name, {}, Flag::Block::Anonymous);
                m_isInPicture = true;
                for (const auto& part : picture.parts)
                    entity(*part);
                m_isInPicture = false;
                put(Code::Start, "ENDBLK");
            }
        });
        // Puts the former text back into m_out and leaves the finished section in the local
        // string.
        std::swap(m_out, others);
        return others;
    }

    void beginBlock(const std::wstring& name, const XoGePoint3d& origin, int flags) {
        put(Code::Start, "BLOCK");
        put(Code::Layer, "0");
        put(Code::Name, name);
        put(Code::Flags, flags);
        point(Code::Block::Origin, origin);
    }

    void block(const XoDbBlockTableRecord& record, const std::wstring& name) {
        // The contents of an external reference belong to another file, so the block has its path
        // in place of entities.
        const bool isReference = record.isFromExternalReference();
        m_report.hasReferences |= isReference;
        beginBlock(name, record.origin(),
                   Flag::Block::Anonymous * record.isAnonymous() + Flag::Block::ExternalReference * isReference);
        if (isReference)
            put(Code::Block::ReferencePath, std::wstring(record.pathName()));
        else
            entitiesOf(record);
        put(Code::Start, "ENDBLK");
    }

    void space(XoDbObjectId id, bool isPaper) {
        // The methods for entities read this flag through properties, and code 67 follows from it.
        // It is reset at the end, so entities inside blocks, including those of other paper
        // layouts, are written without the code.
        m_isPaper = isPaper;
        if (const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id))
            entitiesOf(*record);
        m_isPaper = false;
    }

    void entitiesOf(const XoDbBlockTableRecord& record) {
        // The file has no other record of the draw order here, so the sequence of the entities has
        // to keep which one covers which.
        for (const XoDbObjectId id : xodbDrawOrder(record))
            if (const auto* found = XoDbObjectAccess::peek<XoDbEntity>(id)) {
                noteLostProperties(found->lineweight() != XoGiTraits::kLineweightByLayer, found->color());
                // The size of the buffer shows whether an entity wrote anything, which its return
                // value doesn't tell.
                const size_t sizeBefore = m_out.size();
                // An ellipse returns false and adds text, so it counts as changed. An entity
                // without parts adds nothing and counts as left out, whatever it returns.
                // Viewports are excepted, because the overall one is skipped on purpose.
                if (!entity(*found) && m_out.size() > sizeBefore)
                    ++m_report.changed[found->isA()->name() + std::wstring(L" to plain geometry")];
                else if (m_out.size() == sizeBefore && !found->isKindOf(XoDbViewport::desc()))
                    ++m_report.leftOut[found->isA()->name()];
            }
    }

    // ---- losses ----

    void noteLostProperties(bool hasLineweight, const XoCmColor& color) {
        // The report has one counter for each phrase, which grows by one for each layer or entity
        // concerned. The text of the phrase is the key, so the same loss needs the same words.
        if (hasLineweight)
            ++m_report.leftOut[L"lineweights"];
        if (color.method() == XoCmColor::Method::Rgb)
            ++m_report.changed[L"true colours to colour numbers"];
    }

    void noteObjectsOfModules() {
        // Goes through the objects of the whole database, since such data needn't be reachable
        // from a block. Entities are excluded because entitiesOf counts those that are lost.
        m_drawing.forEachObject(XoDbObject::desc(), [&](XoDbObjectId id) {
            const XoRxClass* const kind = id.runtimeClass();
            // Classes of the host begin with "Xo". Proxies do too, but they stand for objects of a
            // module, so they are added by their class.
            const bool isOfModule =
                !std::wstring_view(kind->name()).starts_with(L"Xo") || kind == XoDbProxyObject::desc();
            if (isOfModule && !kind->isDerivedFrom(XoDbEntity::desc()))
                ++m_report.leftOut[L"styles, definitions and other data of modules"];
        });
    }

    // ---- entities ----

    void begin(const char* name, const XoDbEntity& entity) {
        put(Code::Start, name);
        // Entities in the drawing keep their handles. Parts made by exploding have none and take
        // the next number, so two of them never share one.
        put(Code::Handle, (entity.handle().isNull() ? XoDbHandle(m_nextHandle++) : entity.handle()).text());
        properties(entity);
    }

    // Begins a vertex of the entity, or the end of its vertices or attributes.
    void beginPart(const char* name, const XoDbEntity& entity) {
        // Parts repeat the layer, colour and other properties of their entity but have no handle,
        // which sets them apart from what begin writes.
        put(Code::Start, name);
        properties(entity);
    }

    // Values that a reader assumes anyway are left out: no linetype, a scale of 1, the colour of
    // the layer, visible, and model space. The layer is written in any case.
    void properties(const XoDbEntity& entity) {
        put(Code::Layer, nameOf(entity.layerId(), L"0"));
        if (!entity.linetypeId().isNull())
            put(Code::Linetype, entity.linetype());
        if (entity.linetypeScale() != 1)
            put(Code::LinetypeScale, entity.linetypeScale());
        if (!entity.color().isByLayer())
            put(Code::Color, entity.colorIndex());
        if (!entity.isVisible())
            put(Code::IsInvisible, 1);
        if (m_isPaper)
            put(Code::IsInPaperSpace, 1);
    }

    // Returns false if only plain geometry was written for the entity.
    bool entity(const XoDbEntity& e) {
        // The first class that fits decides, so a derived class has to be tested before its base.
        // Branches that return false have replaced the entity by simpler ones, and the caller
        // reports this.
        if (const auto* line = xoCast<XoDbLine>(&e)) {
            begin("LINE", e);
            point(Code::Line::Start, line->startPoint());
            point(Code::Line::End, line->endPoint());
            thickness(line->thickness());
            normal(line->normal());
        } else if (const auto* place = xoCast<XoDbPoint>(&e)) {
            begin("POINT", e);
            point(Code::Point::Position, place->position());
        } else if (const auto* arc = xoCast<XoDbArc>(&e)) {
            begin("ARC", e);
            round(*arc);
            put(Code::Arc::StartAngle, arc->startAngle() * kXoDbDxfDegrees);
            put(Code::Arc::EndAngle, arc->endAngle() * kXoDbDxfDegrees);
        } else if (const auto* circle = xoCast<XoDbCircle>(&e)) {
            begin("CIRCLE", e);
            round(*circle);
        } else if (const auto* face = xoCast<XoDbFace>(&e)) {
            begin("3DFACE", e);
            // One bit for each edge, set if the edge is hidden. With the first and third edges
            // hidden this is 1 + 4 = 5, and with all four visible it is 0.
            int hidden = 0;
            for (int i = 0; i < 4; ++i) {
                // The corner goes into the code as its last digit, and point adds 10 and 20 for
                // the other coordinates. So the codes of the four corners interleave without
                // colliding.
                point(Code::Face::FirstCorner + i, face->vertexAt(i));
                hidden |= !face->isEdgeVisible(i) << i;
            }
            put(Code::Face::HiddenEdges, hidden);
        } else if (xoCast<XoDbSolid>(&e) || xoCast<XoDbTrace>(&e)) {
            // Both classes have this base, so one cast serves for either of them.
            const auto& area = static_cast<const XoDbFilledArea&>(e);
            begin(xoCast<XoDbSolid>(&e) ? "SOLID" : "TRACE", e);
            for (int i = 0; i < 4; ++i)
                point(Code::Face::FirstCorner + i, flat(area.pointAt(i), area.normal()));
            thickness(area.thickness());
            normal(area.normal());
        } else if (const auto* polyline = xoCast<XoDbPolyline>(&e)) {
            flatPolyline(*polyline);
        } else if (const auto* old = xoCast<XoDb2dPolyline>(&e)) {
            // If the conversion gives nothing, nothing is written, and entitiesOf counts the
            // polyline as left out.
            if (const auto same = old->toPolyline()) {
                // The converted polyline is a temporary object. With the handle of the old one,
                // the file keeps the identity of the entity instead of using up a new number.
                XoDbObjectAccess::chooseHandle(*same, old->handle());
                flatPolyline(*same);
            }
        } else if (const auto* spatial = xoCast<XoDb3dPolyline>(&e)) {
            std::vector<XoGePoint3d> points;
            spatial->forEachVertex(XoDb::OpenMode::ForRead,
                                   [&](XoDbPolylineVertex& vertex) { points.push_back(vertex.position()); });
            spatialPolyline(e, points, spatial->isClosed());
        } else if (xoCast<XoDbEllipse>(&e) || xoCast<XoDbSpline>(&e)) {
            // Neither curve exists in this old form of the format.
            chords(static_cast<const XoDbCurve&>(e));
            return false;
        } else if (const auto* endless = xoCast<XoDbXline>(&e)) {
            acrossTheDrawing(*endless);
            return false;
        } else if (const auto* definition = xoCast<XoDbAttributeDefinition>(&e)) {
            // An attribute definition is also a text, so this branch has to stand before the one
            // for XoDbText, which would drop its tag and prompt.
            begin("ATTDEF", e);
            text(*definition, Code::Attribute::VerticalMode);
            attributeData(*definition);
            put(Code::Attribute::Prompt, definition->prompt());
        } else if (const auto* line = xoCast<XoDbText>(&e)) {
            begin("TEXT", e);
            text(*line, Code::Text::VerticalMode);
        } else if (const auto* reference = xoCast<XoDbBlockReference>(&e)) {
            insert(*reference);
        } else if (const auto* window = xoCast<XoDbViewport>(&e)) {
            viewport(*window);
        } else {
            // Whatever has no branch above comes here, including entities of modules, so a new
            // class needs no change to be written as geometry.
            picture(e);
            return false;
        }
        return true;
    }

    void round(const XoDbRoundCurve& curve) {
        // Circles and arcs share these pairs. Arcs add their angles after them.
        point(Code::Arc::Center, flat(curve.center(), curve.normal()));
        put(Code::Arc::Radius, curve.radius());
        thickness(curve.thickness());
        normal(curve.normal());
    }

    void flatPolyline(const XoDbPolyline& polyline) {
        begin("POLYLINE", polyline);
        // Announces the vertices. A reader then takes what follows as parts until it meets SEQEND,
        // so the two have to be written together.
        put(Code::HasParts, 1);
        point(Code::Polyline::ElevationPoint, {0, 0, polyline.elevation()});
        put(Code::Flags, Flag::Polyline::Closed * polyline.isClosed() +
                             Flag::Polyline::LinetypeGeneration * polyline.hasLinetypeGeneration());
        thickness(polyline.thickness());
        normal(polyline.normal());
        for (int i = 0; i < polyline.vertexCount(); ++i) {
            double startWidth = 0, endWidth = 0;
            polyline.widthsAt(i, startWidth, endWidth);
            beginPart("VERTEX", polyline);
            const XoGePoint2d place = polyline.pointAt(i);
            // The vertices are stored in the plane of the polyline, so they need no conversion by
            // flat. The elevation is the third coordinate.
            point(Code::Vertex::Position, {place.x, place.y, polyline.elevation()});
            put(Code::Vertex::StartWidth, startWidth);
            put(Code::Vertex::EndWidth, endWidth);
            // Width and bulge belong to the segment that starts at this vertex. A bulge of 0 is a
            // straight segment, and 1 is a half circle.
            put(Code::Vertex::Bulge, polyline.bulgeAt(i));
        }
        beginPart("SEQEND", polyline);
    }

    // The entity gives the handle and properties, and the points may come from elsewhere: from its
    // vertices, from chords or from its drawn outline.
    void spatialPolyline(const XoDbEntity& e, const std::vector<XoGePoint3d>& points, bool isClosed) {
        begin("POLYLINE", e);
        put(Code::HasParts, 1);
        // The format wants this point for each polyline, but a spatial one has no elevation, so it
        // is zero.
        point(Code::Polyline::ElevationPoint, {});
        put(Code::Flags, Flag::Polyline::Spatial + Flag::Polyline::Closed * isClosed);
        for (const XoGePoint3d& place : points) {
            beginPart("VERTEX", e);
            point(Code::Vertex::Position, place);
            put(Code::Flags, Flag::Vertex::Spatial);
        }
        beginPart("SEQEND", e);
    }

    // Divides the range of the parameter, not the length, into equal steps, so chords can differ
    // in length. If the curve has no range, nothing is written, and the entity is reported as left
    // out.
    void chords(const XoDbCurve& curve) {
        double start = 0, end = 0;
        if (curve.startParam(start) != ErrorStatus::Ok || curve.endParam(end) != ErrorStatus::Ok)
            return;
        const bool isClosed = curve.isClosed();
        std::vector<XoGePoint3d> points;
        // For a closed curve the loop ends at 127, as the point at 128 would repeat the first one
        // and the closing flag adds the last segment. For an open curve i reaches 128, which gives
        // the end itself.
        for (int i = 0; i < kChords + !isClosed; ++i) {
            XoGePoint3d place;
            if (curve.pointAtParam(start + (end - start) * i / kChords, place) == ErrorStatus::Ok)
                points.push_back(place);
        }
        spatialPolyline(curve, points, isClosed);
    }

    // Writes an infinite line or ray as a line that crosses the extents of the drawing.
    void acrossTheDrawing(const XoDbXline& endless) {
        // The extents are computed for the first infinite line and kept for the others. Its base
        // point is added first, so there is a box even if model space has nothing else of finite
        // size. Infinite lines are passed over, as they have no extents of use here.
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
        // Distances are measured along the line from its base point. `middle` is where the line
        // comes closest to the centre of the extents, and `half` is their diagonal, at least 1, so
        // the piece reaches across the box.
        const double middle = (m_extents.centre() - endless.basePoint()).dotProduct(direction);
        const double half = std::max(m_extents.size().length(), 1.0);
        const double from = xoCast<XoDbRay>(&endless) ? 0 : middle - half;
        begin("LINE", endless);
        point(Code::Line::Start, endless.basePoint() + direction * from);
        // With a diagonal of 10 and the middle at 20, an infinite line runs from 10 to 30 and a
        // ray from 0 to 30. A ray that points away from the drawing, with the middle at -20, would
        // end at -10, behind its start. The maximum makes it run from 0 to 10.
        point(Code::Line::End, endless.basePoint() + direction * std::max(middle + half, from + half));
    }

    // The code of the vertical mode is a parameter because texts and attributes use different
    // ones. The other pairs are the same for both.
    void text(const XoDbText& line, int verticalModeCode) {
        point(Code::Text::Position, flat(line.position(), line.normal()));
        put(Code::Text::Height, line.height());
        // The cast selects the overload that encodes the text for the code page.
        put(Code::Text::String, static_cast<const std::wstring&>(line.textString()));
        put(Code::Text::Rotation, line.rotation() * kXoDbDxfDegrees);
        put(Code::Text::WidthFactor, line.widthFactor());
        put(Code::Text::ObliqueAngle, line.oblique() * kXoDbDxfDegrees);
        put(Code::Text::Style, nameOf(line.textStyle(), L"Standard"));
        put(Code::Text::Mirroring,
            Flag::Mirroring::Backwards * line.isMirroredInX() + Flag::Mirroring::UpsideDown * line.isMirroredInY());
        put(Code::Text::HorizontalMode, line.horizontalMode());
        put(verticalModeCode, line.verticalMode());
        // With the default alignment the position alone places the text, and a second point would
        // have no meaning.
        if (!line.isDefaultAlignment())
            point(Code::Text::AlignmentPoint, flat(line.alignmentPoint(), line.normal()));
        thickness(line.thickness());
        normal(line.normal());
    }
    void attributeData(const XoDbAttributeText& attribute) {
        put(Code::Attribute::Tag, static_cast<const std::wstring&>(attribute.tag()));
        put(Code::Flags,
            Flag::Attribute::Invisible * attribute.isInvisible() + Flag::Attribute::Constant * attribute.isConstant());
        // These properties have no group here, so the text is written without them and the loss is
        // counted.
        if (attribute.isPositionLocked())
            ++m_report.leftOut[L"locked positions of attributes"];
        if (attribute.isMultiLine())
            ++m_report.changed[L"multi-line attributes to plain ones"];
    }

    void insert(const XoDbBlockReference& reference) {
        begin("INSERT", reference);
        // The announcement and the SEQEND below have the same condition. With one of them alone, a
        // reader would take later entities for attributes or find an end without a beginning.
        if (reference.attributeCount() > 0)
            put(Code::HasParts, 1);
        // This is the name under which blocksSection writes the block, so the two have to be
        // formed in the same way.
        put(Code::Name, nameOf(reference.blockTableRecord(), L""));
        placement(flat(reference.position(), reference.normal()), reference.scaleFactors(), reference.rotation());
        normal(reference.normal());
        reference.forEachAttribute(XoDb::OpenMode::ForRead, [&](XoDbAttribute& attribute) {
            begin("ATTRIB", attribute);
            text(attribute, Code::Attribute::VerticalMode);
            attributeData(attribute);
        });
        // The end has the properties of the reference, not those of the last attribute.
        if (reference.attributeCount() > 0)
            beginPart("SEQEND", reference);
    }

    // The overall viewport is written only if the layout has others.
    void viewport(const XoDbViewport& window) {
        // The viewport that stands for the sheet itself is of no use to a reader if it is the only
        // one. Without a layout, the test fails and the viewport is written.
        const auto* owner = XoDbObjectAccess::peek<XoDbBlockTableRecord>(window.ownerId());
        const auto* layout = owner ? XoDbObjectAccess::peek<XoDbLayout>(owner->layoutId()) : nullptr;
        if (window.number() == XoDbViewportNumber::Sheet && layout && layout->viewports().length() == 1)
            return;
        const XoDbViewData& view = window.view();
        begin("VIEWPORT", window);
        point(Code::Viewport::Center, window.centerPoint());
        put(Code::Viewport::Width, window.width());
        put(Code::Viewport::Height, window.height());
        // The status is 0 for a viewport that is off, while the number on the next line is kept in
        // either case.
        put(Code::Viewport::Status, window.isOn() ? window.number() : 0);
        put(Code::Viewport::Number, window.number());
        // The centre of the view has two coordinates, so point, which adds a third, can't be used.
        put(Code::Viewport::ViewCenter, view.centre.x);
        put(Code::Viewport::ViewCenter + 10, view.centre.y);
        point(Code::Viewport::ViewDirection, XoGePoint3d::kOrigin + view.direction);
        point(Code::Viewport::ViewTarget, view.target);
        put(Code::Viewport::LensLength, view.lensLength);
        put(Code::Viewport::FrontClip, view.frontClip);
        put(Code::Viewport::BackClip, view.backClip);
        put(Code::Viewport::ViewHeight, view.height);
        put(Code::Viewport::Twist, view.twist * kXoDbDxfDegrees);
        // The last flag has the opposite sense of the property, hence the negation. The lock is
        // added just for the group code below, since the extended data gets `mode` without it.
        const int mode = Flag::View::Perspective * view.isPerspective + Flag::View::FrontClip * view.isFrontClipOn +
                         Flag::View::BackClip * view.isBackClipOn +
                         Flag::View::FrontClipAwayFromEye * !view.isFrontClipAtEye;
        put(Code::Viewport::ViewFlags, mode + Flag::View::Locked * window.isLocked());
        extendedView(window, mode);
    }

    // All values have to be there, in this order. `mode` has the flags of the view.
    void extendedView(const XoDbViewport& window, int mode) {
        namespace Data = Code::ExtendedData;
        constexpr int kFormat = 16, kSmoothness = 100;
        const XoDbViewData& view = window.view();
        put(Data::Application, "VOLO");
        put(Data::Text, kXoDbDxfView);
        put(Data::Bracket, "{");
        put(Data::Short, kFormat);
        point(Data::Point, view.target);
        point(Data::Point, XoGePoint3d::kOrigin + view.direction);
        // The twist stays in radians here, unlike the degrees in the group code that viewport
        // writes for it.
        for (const double value :
             {view.twist, view.height, view.centre.x, view.centre.y, view.lensLength, view.frontClip, view.backClip})
            put(Data::Real, value);
        for (const int value : {mode, kSmoothness, /*fast zoom*/ 1, /*icon*/ 1, /*snap, grid, their style*/ 0, 0, 0, 0})
            put(Data::Short, value);
        for (const double value : {/*angle and base of the snap*/ 0., 0., 0., /*spacings*/ 10., 10., 10., 10.})
            put(Data::Real, value);
        put(Data::Short, /*hidden lines*/ 0);
        // The inner brackets enclose the frozen layers and are written even if there are none,
        // because a reader counts on both pairs.
        put(Data::Bracket, "{");
        // An erased layer is not in the table of the file, so its name would lead nowhere.
        for (const XoDbObjectId layer : window.frozenLayers())
            if (!layer.isErased())
                put(Data::Layer, nameOf(layer, L"0"));
        put(Data::Bracket, "}");
        put(Data::Bracket, "}");
    }

    void placement(const XoGePoint3d& position, const XoGeScale3d& scale, double rotation) {
        // Used for references of the drawing and for those to pictures. The position has to be in
        // the system of the normal already.
        point(Code::Insert::Position, position);
        put(Code::Insert::ScaleX, scale.sx);
        put(Code::Insert::ScaleY, scale.sy);
        put(Code::Insert::ScaleZ, scale.sz);
        put(Code::Insert::Rotation, rotation * kXoDbDxfDegrees);
    }

    std::vector<std::unique_ptr<XoDbEntity>> partsOf(const XoDbEntity& e, bool isText) const {
        // The entity has to be visible while it is exploded, or a hidden one might give no parts.
        // The scope ends with this method, so the caller sees the real state again.
        const ShownScope shown(e);
        XoArray<XoDbEntity*> made;
        // The ways are tried in order. The explosion for the view is used if the entity isn't a
        // multi-line text and the view isn't from above; if it fails or doesn't apply, the
        // entity's own explode follows, and then that of the base class. The short-circuit
        // operators keep a later way from running after a successful one.
        if ((isText || !showsModel() || xodbExplodeInView(e, m_view, made) != ErrorStatus::Ok) &&
            e.explode(made) != ErrorStatus::Ok)
            e.XoDbEntity::explode(made);  // a single facet can't be exploded, but its drawn outline can
        // The raw pointers pass to the returned unique pointers, which delete the parts.
        return {made.begin(), made.end()};
    }

    // Writes an exploded entity: a multi-line text as one text for each line, and anything else as a block.
    void picture(const XoDbEntity& e) {
        // Blocks of pictures are being written at this point, so no further picture may be queued.
        if (m_isInPicture)
            return outlines(e);
        const bool isText = xoCast<XoDbMText>(&e) != nullptr;
        std::vector<std::unique_ptr<XoDbEntity>> parts = partsOf(e, isText);
        if (isText) {
            // The first line inherits the handle of the text, and the others get new ones from
            // begin. A text with three lines uses its own handle and two new numbers.
            if (!parts.empty())
                XoDbObjectAccess::chooseHandle(*parts.front(), e.handle());
            for (const auto& part : parts) {
                // The parts were made while the text was shown, so a hidden text has to pass its
                // state on to them.
                part->setVisible(e.isVisible());
                entity(*part);
            }
            return;
        }
        // Nothing has been written yet, so entitiesOf reports the entity as left out, and no empty
        // block arises.
        if (parts.empty())
            return;
        const std::wstring name = freeBlockName(L"*X", m_lastPicture);
        // The parts move into the queue and live until blocksSection writes them.
        m_pictures.push_back({name, std::move(parts)});
        // The reference has the handle, layer and visibility of the entity, so a hidden entity
        // stays hidden although its parts were made while it was shown.
        begin("INSERT", e);
        put(Code::Name, name);
        // The parts are already where they belong, so the reference stands at the origin, unscaled
        // and not rotated.
        placement({}, XoGeScale3d(), 0);
    }

    // From above, objects of the product show their plan, and from elsewhere the whole body.
    bool showsModel() const { return !m_view.direction.isCodirectionalTo(XoGeVector3d::kZAxis); }

    // Writes the outlines of an entity that remains after exploding, such as an area with many corners.
    void outlines(const XoDbEntity& e) {
        // Draws into a recorder instead of a screen and turns the records into polylines. Records
        // with fewer than two points give no line and are skipped. A polygon is closed even if its
        // record doesn't say so.
        XoGiRecorder recorder(&m_drawing, kXoGiExtentsOrExplode);
        recorder.draw(const_cast<XoDbEntity*>(&e));
        for (const XoGiRecord& record : recorder.records())
            if (record.points.size() > 1)
                spatialPolyline(e, record.points, record.isClosed || record.kind == XoGiRecordKind::Polygon);
    }

    // An anonymous block that isn't in the drawing: its name, which a reference already uses, and
    // the parts it owns.
    struct Picture {
        std::wstring name;
        std::vector<std::unique_ptr<XoDbEntity>> parts;
    };
    XoDbDatabase& m_drawing;
    // Taken once at the start, so that the entities of a file are exploded for the same view.
    const XoGiViewInfo m_view;
    const int m_precision;
    const std::string m_codePage;
    XoDbDxfReport& m_report;
    uint64_t m_nextHandle;  // for parts of exploded entities
    int m_lastPicture = 0;
    // The buffer that put appends to. It holds a single section while write or blocksSection has
    // the rest set aside.
    std::string m_out;
    std::vector<Picture> m_pictures;
    // Empty until acrossTheDrawing needs it.
    XoDbExtents m_extents;
    bool m_isPaper = false, m_isInPicture = false;
};

}  // namespace

// Replaces the content of `text`. Without a report, the losses are counted in a local one and
// dropped. A given report is added to and not cleared, so counts from an earlier call would remain
// in it.
ErrorStatus xodbWriteDxf(XoDbDatabase& database, int precision, int version, std::string& text, XoDbDxfReport* report) {
    XoDbDxfReport unused;
    text = Writer(database, precision, report ? *report : unused).write(version);
    return ErrorStatus::Ok;
}
