// A fixture for tests that draw and change polygons by typing commands.
#pragma once

#include <cmath>
#include <iomanip>
#include <map>

#include "base/data/Append.h"
#include "base/profiles/Polygon.h"
#include "host/db/Opened.h"
#include "host/ed/input/InputQueue.h"
#include "profiles/polygons/PolygonTexts.h"
#include "tests/support/HostTest.h"
#include "tests/support/ProfileText.h"
#include "util/text/CoreTexts.h"

class PolygonsTest : public HostTest {
protected:
    // Draws a polygon in world coordinates. drawing() lists it under `name`.
    XoDbObjectId draw(char name, const std::string& shape) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(database());
        EXPECT_EQ(polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape))), Volo::ErrorStatus::Ok);
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(polygon), &id), Volo::ErrorStatus::Ok);
        m_names[id] = name;
        return id;
    }

    XoDbObjectIdArray polygons() const { return Zel::objectsOfClass(database(), ZelDbPolygon::desc()); }

    // Returns each polygon's name, bounding box and area: "A 0,0 100,50 5000". Polygons without a name are "+".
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

    // Checks the output since the last call: it holds `message`, or, if that is null, none of the commands' complaints.
    testing::AssertionResult printed(const wchar_t* message) {
        using enum ZelPolygon::Text;
        const std::wstring text = output();
        const auto holds = [&](std::wstring_view part) { return text.find(part) != std::wstring::npos; };
        bool isAsExpected = message ? holds(message) : !holds(L"can be picked");
        for (const auto complaint :
             {DivideNoLine, DividesNothing, ApartByHole, Apart, TrimsNothing, JoinSame, AddRefused, RingTooSmall,
              RemoveRefused, OutlineTooSmall, NoOutline, RepeatedPoint, NotMade})
            isAsExpected = isAsExpected && (message || !holds(zelText(complaint).substr(1)));
        return testing::AssertionResult(isAsExpected) << xoToUtf8(text);
    }

private:
    std::map<XoDbObjectId, char> m_names;
};
