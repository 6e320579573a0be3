// Helpers for the tests of the visual compare.
#pragma once

#include <fstream>

#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/Snapshots.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "system/text/Format.h"
#include "tests/graphics/DrawingTest.h"

// Builds snapshot records by hand and turns whole snapshots into one line of text. The text
// follows the order of the map, so expected strings list records as sorted and not as added.
class CompareTest : public DrawingTest {
protected:
    static ZelVisualRecord line(const XoGePoint2d& from, const XoGePoint2d& to, uint64_t handle = 0) {
        return {ZelGraphicsVectorLine({from.x, from.y, 0}, {to.x, to.y, 0}), XoDbHandle(handle)};
    }
    static ZelVisualRecord arc(const XoGeCircArc3d& shape) {
        return {ZelGraphicsVectorArc(ZelVDiffArcData::of(shape))};
    }
    // From (10, 0) over (5, 5) to the origin.
    static XoGeCircArc3d halfCircle() { return {{5, 0, 0}, {0, 0, 1}, {1, 0, 0}, 5, 0, std::numbers::pi}; }

    static void fill(ZelVisualFile& snapshot, const std::vector<ZelVisualRecord>& records) {
        // Records equal to an earlier one do not add an entry, so a snapshot can end up with fewer
        // records than were passed in.
        for (const ZelVisualRecord& record : records)
            snapshot.addRecord(record);
    }
    // The map in its order, with the flags where there are any: "0,0-10,0:6 arc".
    static std::wstring describe(const ZelVisualFile& snapshot) {
        std::wstring text;
        for (const auto& [record, flags] : snapshot.records()) {
            // The cast yields null for an arc, which is then named without its shape.
            const auto* segment = dynamic_cast<const ZelGraphicsVectorLine*>(&record.curve());
            text += text.empty() ? L"" : L" ";
            text += segment
                        ? xoFormat(L"%g,%g-%g,%g", segment->start.x, segment->start.y, segment->end.x, segment->end.y)
                        : L"arc";
            // Records without flags get no suffix, so a snapshot that was never compared reads as
            // plain coordinates.
            text += flags.value ? xoFormat(L":%d", int{flags.value}) : L"";
        }
        return text;
    }
    // What the current drawing records in map mode.
    static std::wstring recorded() {
        // The text is made from the map, so tree mode must be off before recording. The setting
        // stays off after the call.
        ZelVisualCompare::setTreeMode(false);
        ZelVisualFile snapshot;
        snapshot.recordCurrentView(entitiesOf());
        return describe(snapshot);
    }

    static std::string contentsOf(const std::wstring& path) {
        std::ifstream file(xoToUtf8(path), std::ios::binary);
        // Binary mode keeps every byte as stored, which the tests of sizes and offsets rely on.
        return {std::istreambuf_iterator<char>(file), {}};
    }
    static void store(const std::wstring& path, const std::string& bytes) {
        std::ofstream(xoToUtf8(path), std::ios::binary) << bytes;
    }
};
