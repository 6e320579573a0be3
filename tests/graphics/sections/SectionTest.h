// A drawing in which tests make section sources and read the results.
#pragma once

#include <cmath>
#include <sstream>

#include "base/display/DisplayManager.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/relations/WriteBracket.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/Section2dStyle.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "graphics/sections/GenerateSection.h"
#include "tests/graphics/DrawingTest.h"

class SectionTest : public DrawingTest {
protected:
    // The line runs along the X axis and looks towards +Y, unless the placement moves it.
    static XoDbObjectId addSource(const XoGeMatrix3d& placement = {}) {
        // The placement moves the finished source, so the numbers below hold before it is applied.
        auto source = std::make_unique<ZelDbSectionSource>();
        source->setVertices({{0, 0, 0}, {20, 0, 0}});
        source->setHeights(2, 12);
        source->transformBy(placement);
        return add(std::move(source));
    }
    static XoDbObjectId sectionSet() {
        ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase());
        // Called for its effect on the manager before the set is looked up; the returned
        // configuration is not needed.
        manager->currentConfiguration();
        return manager->sets().idOf(L"Section_Elev");
    }
    // Adds the style on first use. Later calls with the same name find it and return the same id,
    // so tests can compare against style() at any point.
    static XoDbObjectId style(const wchar_t* name = Zel::kStandardName) {
        ZelDbSection2dStyleDictionary styles(xodbWorkingDatabase());
        styles.open();
        if (!styles.has(name))
            styles.addStandard(name, new ZelDbSection2dStyle);
        return styles.idOf(name);
    }
    // Makes a material with its own display properties for the section set. They start out as the
    // ones the representation prepares, and then the two switches are set. The properties go into
    // the drawing first, because attach() needs the id that addObject() fills in. The definition
    // stays open until they are attached, and both objects are closed by hand.
    static XoDbObjectId addMaterial(const wchar_t* name, bool merges, bool showsHidden = false) {
        XoDbObjectId material, propertiesId;
        auto* definition = new ZelDbMaterialDef;
        EXPECT_EQ(ZelDbMaterialDefDictionary(xodbWorkingDatabase()).add(name, definition, &material), ErrorStatus::Ok);
        const XoDbObjectId representation = Zel::materialRepresentation(sectionSet());
        auto* properties =
            xoCast<ZelMaterialDisplayProps>(read<ZelDbDispRep>(representation)->preparedDisplayProps().release());
        properties->setMergeCommonMaterials(merges);
        properties->setShowHidden(showsHidden);
        xodbWorkingDatabase()->addObject(properties, material, propertiesId);
        properties->close();
        EXPECT_EQ(ZelWriteBracket(*definition).attach({representation, propertiesId}), ErrorStatus::Ok);
        definition->close();
        return material;
    }
    // Returns the box, so that the call can be wrapped around addBox().
    static XoDbObjectId withMaterial(XoDbObjectId box, XoDbObjectId material) {
        EXPECT_EQ(write<ZelDbMassElem>(box)->assignComponentMaterials({1}, {material}), ErrorStatus::Ok);
        return box;
    }

    // Without a source this adds a new one on the X axis, so such a call leaves two more entities,
    // the source and then the result. The result id starts out null, which asks for a new result.
    XoDbObjectId elevation(const XoDbObjectIdArray& objects, XoDbObjectId source = {}) {
        XoDbObjectId result;
        generateElevation(source.isNull() ? addSource() : source, objects, sectionSet(), style(), result, m_extents,
                          m_wasCancelled, nullptr);
        return result;
    }
    // Runs generateSection as a command. A null result makes a new one.
    void generate(XoDbObjectId source, XoDbObjectId result, std::wstring_view typed = {}, bool asks = true,
                  bool dialog = false) {
        askWith(
            [&] {
                generateSection(source, result, ZelDbSection3dResult::desc(), L"MODEL", L"FLAT", dialog, nullptr, asks);
                return 0;
            },
            typed);
    }
    // The comma expression gives askWith() the number it expects, since the change itself returns
    // nothing.
    void inCommand(const std::function<void()>& change) {
        askWith([&] { return change(), 0; }, {});
    }

    // "COMPONENT:COUNT/LENGTH" for each component that has lines.
    static std::string summaryOf(XoDbObjectId id) {
        // Two lines of component 3 with lengths 1 and 3 give "3:2/4". The map sorts by component,
        // so the text does not depend on the order of the lines. Rounding to three decimals keeps
        // tiny errors of the sums out of the comparison.
        const auto result = read<ZelDbSection2dResult>(id);
        if (!result)
            return "no result";
        std::map<int, std::pair<int, double>> totals;
        for (const ZelSectionLine& line : result->lines()) {
            ++totals[line.component].first;
            totals[line.component].second += line.start.distanceTo(line.end);
        }
        std::ostringstream text;
        for (const auto& [component, total] : totals)
            text << (text.tellp() > 0 ? " " : "") << component << ':' << total.first << '/'
                 << std::round(total.second * 1e3) / 1e3;
        return text.str();
    }
    // Returns the index of the line with these ends, or -1.
    static int findLine(XoDbObjectId id, const XoGePoint2d& start, const XoGePoint2d& end) {
        // The distances of both ends are added up, so both have to match. A line that runs the
        // other way round is not found.
        const auto result = read<ZelDbSection2dResult>(id);
        for (int i = 0; i < std::ssize(result->lines()); ++i)
            if (result->lines()[i].start.distanceTo(start) + result->lines()[i].end.distanceTo(end) < 1e-6)
                return i;
        return -1;
    }
    // Needs the id of a 2D result; summaryOf() also answers for an id that cannot be read as one.
    static int stateOf(XoDbObjectId id) { return read<ZelDbSection2dResult>(id)->outOfDateState(); }

    XoGeBox2d m_extents;
    bool m_wasCancelled = false;
};
