// Polygons drawn and changed by typed commands.
#pragma once

#include <iomanip>
#include <map>

#include "base/data/Access.h"
#include "base/profiles/Polygon.h"
#include "host/db/Opened.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/HostTest.h"
#include "tests/support/ProfileText.h"

class PolygonsTest : public HostTest {
protected:
    // A polygon in world coordinates, known by a letter from then on.
    XoDbObjectId draw(char name, const std::string& shape) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(database());
        EXPECT_EQ(polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape))), Volo::ErrorStatus::Ok);
        EXPECT_EQ(Zel::appendToCurrentSpace(polygon.get(), true), Volo::ErrorStatus::Ok);
        const XoDbObjectId id = polygon->id();
        polygon.release()->close();
        m_names[id] = name;
        return id;
    }

    XoDbObjectIdArray polygons() const { return Zel::objectsOfClass(database(), ZelDbPolygon::desc()); }

    // "A 0,0 100,50 5000": the corners of the box around each polygon and its area. New polygons are "+".
    std::string drawing() const {
        std::ostringstream text;
        for (const XoDbObjectId id : polygons()) {
            const XoDbOpened<ZelDbPolygon> polygon(id);
            ZelGeProfile shape = *polygon->profile();
            shape.transformBy(polygon->localToWorld());
            const XoGeBox2d box = shape.box();
            const auto rounded = [](double value) { return std::round(value * 100) / 100 + 0.0; };
            text << (text.tellp() > 0 ? "; " : "") << (m_names.contains(id) ? m_names.at(id) : '+') << ' '
                 << rounded(box.minX) << ',' << rounded(box.minY) << ' ' << rounded(box.maxX) << ','
                 << rounded(box.maxY) << ' ' << rounded(std::abs(shape.area()));
        }
        return text.str();
    }

private:
    std::map<XoDbObjectId, char> m_names;
};
