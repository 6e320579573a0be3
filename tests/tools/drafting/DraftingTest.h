// A drawing whose linework is written and read as text, in the coordinates of a frame that is also the UCS.
#pragma once

#include <cmath>

#include "base/geometry/EntityGeometry.h"
#include "base/profiles/Polygon.h"
#include "host/db/Database.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Polyline.h"
#include "host/db/objects/SortentsTable.h"
#include "host/ed/Ucs.h"
#include "system/text/Format.h"
#include "tests/graphics/DrawingTest.h"
#include "tests/support/ProfileText.h"

// Turns short texts into entities, runs typed commands on them and turns the resulting drawing
// back into text that a test compares with a literal. useFrame() sets one matrix both as UCS and
// as m_frame, so a coordinate means the same place in draw(), in a typed answer and in drawing().
// It has to come before draw(), because describe() undoes the frame that is current when it runs.
// Entities are built in their own plane first and moved into the frame afterwards, and block
// references are taken apart before they are described.
class DraftingTest : public DrawingTest {
protected:
    void useFrame(const XoGeMatrix3d& frame) {
        m_frame = frame;
        xoedSetCurrentUCS(frame);
    }

    // The text is a kind, a blank and vertices as in ProfileText.h. Kinds: "open" (a line or an arc if it has one
    // segment), "closed", "flipped" (closed, with the normal turned over), "circle" (two half arcs), "hatch",
    // "polygon".
    XoDbObjectId draw(const std::string& text, XoDbObjectId block = {}) {
        const std::string kind = text.substr(0, text.find(' '));
        ZelGeProfile profile = profileOf(text.substr(kind.size() + 1));
        // Contents of a block are drawn in the coordinates of the block. The frame counts only for
        // what goes straight into the drawing.
        XoGeMatrix3d plane = block.isNull() ? m_frame : XoGeMatrix3d();
        if (kind == "flipped") {
            // A half turn about the y axis is its own inverse. The profile is turned here and the
            // entity is turned back through its plane, so 100,60 goes to -100,60 and returns,
            // while the normal ends up reversed.
            const XoGeMatrix3d turn = XoGeMatrix3d::rotation(std::numbers::pi, XoGeVector3d::kYAxis);
            profile.transformBy(turn);
            plane = plane * turn;
        }
        auto entity = entityOf(kind, profile);
        entity->setDatabaseDefaults();
        entity->transformBy(plane);
        return add(std::move(entity), block);
    }

    // Selects the objects and types the command with its answers.
    void on(const XoDbObjectIdArray& ids, std::wstring_view typed) {
        session().feed(Token::select(ids));
        run(typed);
    }

    void eraseAll() {
        for (const XoDbObjectId id : entitiesOf())
            XoDbOpened<XoDbEntity>(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true})->erase();
    }

    // Returns the class, the box and the size of each object, sorted. Hidden linework is marked with "hidden".
    std::string drawing() const { return describe(entitiesOf()); }
    std::string describe(const XoDbObjectIdArray& ids) const {
        std::vector<std::string> lines;
        for (const XoDbObjectId id : ids)
            describeParts(*read(id), lines);
        // Sorting makes the text independent of the order in which a command creates its pieces.
        // Equal lines are kept, so a doubled object is noticed.
        std::sort(lines.begin(), lines.end());
        std::string text;
        for (const std::string& line : lines)
            text += (text.empty() ? "" : "; ") + line;
        return text;
    }

    static void lock(XoDbObjectId entity) {
        const XoDbObjectId layer = addLayer(L"Locked");
        write(entity)->setLayerId(layer);
        write<XoDbLayerTableRecord>(layer)->setLocked(true);
    }

private:
    static std::unique_ptr<XoDbEntity> entityOf(const std::string& kind, const ZelGeProfile& profile) {
        std::vector<ZelGeSegment> segments = profile.ringAt(0)->segments();
        if (kind == "open") {
            // A ring ends with the segment back to its start. Without it "0,0 100,0" is one line
            // instead of a line there and back.
            segments.pop_back();
            return Zel::entityFromLinework(ZelGeLinework(segments));
        }
        if (kind == "circle") {
            // Both halves share centre and radius, so the first is enough: "10,0,1 -10,0,1" gives
            // the centre 0,0 and the radius 10.
            const XoGeEdge2d& half = segments.front().edge();
            return std::make_unique<XoDbCircle>(XoGePoint3d(half.centre().x, half.centre().y, 0), XoGeVector3d::kZAxis,
                                                half.radius());
        }
        if (kind == "hatch") {
            auto hatch = std::make_unique<XoDbHatch>();
            Zel::setHatchBoundary(*hatch, profile);
            return hatch;
        }
        if (kind == "polygon") {
            auto polygon = std::make_unique<ZelDbPolygon>();
            polygon->setProfile(profile, XoGePlane());
            return polygon;
        }
        return profile.ringAt(0)->makePolyline();
    }

    // A block reference is described by what it shows.
    void describeParts(const XoDbEntity& entity, std::vector<std::string>& lines) const {
        if (!xoCast<XoDbBlockReference>(&entity))
            return lines.push_back(describe(entity));
        XoArray<XoDbEntity*> parts;
        entity.explode(parts);
        // The exploded parts belong to the caller. Each is owned for the duration of its call, and
        // references among them are exploded in turn.
        for (XoDbEntity* const part : parts)
            describeParts(*std::unique_ptr<XoDbEntity>(part), lines);
    }

    std::string describe(const XoDbEntity& entity) const {
        // Adding 0.0 turns a negative zero into zero, so that -0.001 is written as "0" and not as
        // "-0".
        const auto rounded = [](double value) { return std::round(value * 100) / 100 + 0.0; };
        const std::wstring_view name = entity.isA()->name();
        const std::wstring_view kind = name.substr(name.find(L"Db") + 2);
        std::ostringstream text;
        text << (entity.layer().find(L"HID") != std::wstring::npos ? "hidden " : "")
             << std::string(kind.begin(), kind.end());

        // A copy is moved back into the frame, which leaves the object itself alone and lets one
        // expected text serve for every frame.
        const std::unique_ptr<XoDbEntity> local(static_cast<XoDbEntity*>(entity.clone()));
        local->transformBy(m_frame.inverse());
        ZelGeProfile area;
        XoGeMatrix3d plane;
        const auto linework = Zel::lineworkFromEntity(*local, plane);
        // Open linework gets a length and a closed shape an area. An entity that yields neither is
        // described by its class alone.
        if (!linework && Zel::profileFromEntity(*local, area, plane) != ErrorStatus::Ok)
            return text.str();
        XoDbExtents box;
        local->getGeomExtents(box);
        text << ' ' << rounded(box.minPoint().x) << ',' << rounded(box.minPoint().y) << ' ' << rounded(box.maxPoint().x)
             << ',' << rounded(box.maxPoint().y) << (linework ? " length " : " area ")
             << rounded(linework ? linework->length() : area.area());
        // A height is written only if it isn't zero, so a piece raised above the plane of the
        // frame doesn't match an expected text without "at".
        if (const double height = rounded(box.maxPoint().z); height != 0)
            text << " at " << height;
        return text.str();
    }

    XoGeMatrix3d m_frame;
};
