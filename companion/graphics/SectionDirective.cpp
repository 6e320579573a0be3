// Plays the module that owns the section commands: "%section", and what "%show object" says about section objects.
#include "base/sections/Section2dResult.h"
#include "base/sections/Section2dStyle.h"
#include "base/sections/SectionSource.h"
#include "companion/StyleKindRow.h"
#include "graphics/sections/GenerateSection.h"
#include "host/ed/script/ScriptEntries.h"

namespace {

const ZelStyleKindRow kStyleKind(ZelDbSection2dStyle::kDictionary, &ZelDbSection2dResult::desc,
                                 &ZelDbSection2dStyle::desc, &ZelDbSection2dStyleDictionary::desc);

void addSection(const XoScriptArguments& arguments) {
    auto source = std::make_unique<ZelDbSectionSource>();
    xoScriptRequire(source->setVertices({arguments.point(0), arguments.point(1)}));
    // Two points that lie above each other, such as (0, 0, 0) and (0, 0, 5), give no cutting
    // plane. The test comes before the change of the drawing, so that nothing is added in that
    // case.
    if (!source->cuttingPlane())
        throw XoScriptError{L"the points must differ in plan"};
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        source->initFromDatabase(&drawing);
        // The drawing takes the object over here and the pointer is empty afterwards, so the steps
        // that follow must use the id. The defaults of the drawing are therefore set one line
        // earlier.
        XoDbObjectId sourceId = xoScriptAppend(std::move(source));
        generateSection(sourceId, {}, ZelDbSection3dResult::desc(), L"SECTION", L"SECTION", /*dialog=*/false, nullptr,
                        /*commandLine=*/true);
    });
}
const XoScriptDirective kSection(L"section P Q",
                                 L"Draws a section line that looks to its left, and asks how to generate the section.",
                                 &addSection);

void describeSource(const ZelDbSectionSource& source, XoScriptLines& lines) {
    lines.push_back(L"sectioned objects " + std::to_wstring(source.includedObjects().size()));
    lines.push_back(L"display set " + xoScriptName(source.displaySetId()));
}
const XoScriptObjectLines kSourceLines(L"section lines: sectioned objects, display set", &describeSource);

void describeResult(const ZelDbSection2dResult& result, XoScriptLines& lines) {
    // Any state other than the two that are named below is reported as a section without source.
    const int state = result.outOfDateState();
    lines.push_back(state == ZelDbSection2dResult::kCurrent     ? L"section current"
                    : state == ZelDbSection2dResult::kOutOfDate ? L"section out of date"
                                                                : L"section without source");
    // Holds the number of lines and their total length by component. The map sorts by component,
    // so the output does not depend on the order of the lines. Two lines of component 3 with
    // lengths 4 and 6 give a count of 2 and a length of 10.
    std::map<int, std::pair<int, double>> totals;
    for (const ZelSectionLine& line : result.lines()) {
        // The first access to a component creates its entry with zero for both totals.
        ++totals[line.component].first;
        totals[line.component].second += line.start.distanceTo(line.end);
    }
    for (const auto& [component, total] : totals)
        lines.push_back(L"component " + std::to_wstring(component) + L": lines " + std::to_wstring(total.first) +
                        L" length " + xoScriptNumber(total.second));
}
const XoScriptObjectLines kResultLines(L"2D sections: state, lines of each component", &describeResult);

}  // namespace
