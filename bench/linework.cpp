// How loop searches and hatches grow: twice the lines or islands should take little more than twice the time.
#include <chrono>
#include <cstdio>

#include "base/geometry/LoopFinder.h"
#include "host/db/entities/Hatch.h"
#include "host/gi/DrawRecorder.h"

namespace {

// Rooms of four lines each, their corners open by 0.1.
std::vector<ZelGeSegment> rooms(int lines) {
    std::vector<ZelGeSegment> all;
    const int perRow = static_cast<int>(std::sqrt(lines / 4));
    for (int i = 0; i < lines / 4; ++i) {
        const XoGePoint2d corner(i % perRow * 10, i / perRow * 10);
        // Each wall starts at a true corner and stops 0.1 short of the next: the first room's
        // lower wall ends at (7.9, 0) and its right wall starts at (8, 0). Neighbouring rooms are
        // 2 apart, so the 0.5 passed to `findLoops` lies between the openings and the gaps.
        all.emplace_back(corner, corner + XoGeVector2d(7.9, 0));
        all.emplace_back(corner + XoGeVector2d(8, 0), corner + XoGeVector2d(8, 7.9));
        all.emplace_back(corner + XoGeVector2d(8, 8), corner + XoGeVector2d(0.1, 8));
        all.emplace_back(corner + XoGeVector2d(0, 8), corner + XoGeVector2d(0, 0.1));
    }
    return all;
}

XoDbHatch* hatchWithIslands(int islands) {
    const int perRow = static_cast<int>(std::sqrt(islands));
    // The boundary has to enclose the last row even when it is not full. 2000 islands give 44 in a
    // row and a size of 460, while the circles of the last row, at y = 450, reach 453.
    const double size = 10.0 * (islands / perRow + 1);
    std::vector<XoDbHatch::Loop> loops = {{{{{-5, -5}}, {{size, -5}}, {{size, size}}, {{-5, size}}}, {}}};
    for (int i = 0; i < islands; ++i) {
        const XoGePoint2d left(i % perRow * 10, i / perRow * 10);
        // A bulge of 1 is a half circle, so these two vertices close a full circle of diameter 6.
        // With centres 10 apart, the islands never touch.
        loops.push_back({{{left, 1}, {left + XoGeVector2d(6, 0), 1}}, {}});
    }
    // The hatch never enters a database, so the caller owns it and has to delete it.
    auto* hatch = new XoDbHatch;
    hatch->setLoops(std::move(loops));
    return hatch;
}

template <class Work>
void measure(const char* name, int count, const Work& work) {
    const auto start = std::chrono::steady_clock::now();
    const size_t found = work();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%-28s %8d %9.1f ms  (%zu)\n", name, count, time.count(), found);
}

}  // namespace

int main() {
    xorxRegisterHostClasses();
    for (const int count : {10'000, 20'000, 40'000}) {
        const auto lines = rooms(count);
        measure("loops of open rooms", count, [&] { return Zel::findLoops(lines, 0.5).size(); });
    }
    for (const int count : {2'000, 4'000, 8'000}) {
        const std::unique_ptr<XoDbHatch> hatch(hatchWithIslands(count));
        const auto draw = [&] {
            XoGiRecorder recorder;
            recorder.draw(hatch.get());
            return recorder.records().size();
        };
        measure("filled hatch with islands", count, draw);
        // The loops stay as they are and only the pattern changes, so the two printed rows differ
        // by the work on the lines. The fill has to be measured before this switch.
        hatch->setPattern(XoDbHatch::kUserDefined, L"");
        measure("lines of the same hatch", count, draw);
    }
}
