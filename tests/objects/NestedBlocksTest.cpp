// Blocks can be nested very deeply, and can multiply by showing each other several times. All work on them must end,
// say if it is incomplete, and leave no copy incomplete.
#include "host/db/tables/BlockWalk.h"
#include "tests/objects/ScriptedProgram.h"

namespace {

class NestedBlocks : public ScriptedProgram {
protected:
    // Draws a polygon in the innermost of nested blocks, each of which shows the next one several times, and saves it.
    void saveDrawing(const std::string& path, int levels, int references) {
        std::string lines = "%new\nZelPolygonAdd 0,0 1,0 1,1 Close\n%block B0 last\n";
        for (int level = 1; level <= levels; ++level) {
            const std::string name = "B" + std::to_string(level), inner = "B" + std::to_string(level - 1);
            std::string block = "%block " + name;
            for (int i = 0; i < references; ++i) {
                lines += "INSERT\n" + inner + "\n" + std::to_string(i) + ",0\n\n\n";
                block += i == 0 ? " last" : " last-" + std::to_string(i);
            }
            lines += block + "\n";
        }
        script(lines + "INSERT\nB" + std::to_string(levels) + "\n0,0\n\n\nQSAVE\n" + path + "\n%close");
    }

    struct LowerLimits {
        LowerLimits() { XoDbBlockWalk::limits = {.levels = 20, .entities = 500}; }
        ~LowerLimits() { XoDbBlockWalk::limits = {}; }
    };
};

TEST_F(NestedBlocks, WorkThatIsCutShortSaysSo) {
    saveDrawing("C:\\deep.dwg", 30, 1);
    saveDrawing("C:\\many.dwg", 15, 3);
    script("%new\nSAVEAS\nC:\\none.dwg\n%close");
    const LowerLimits limits;
    const struct {
        const char *drawing, *reason;
    } drawings[] = {{"deep", "The blocks in B30 are nested more than 20 deep"},
                    {"many", "The blocks in B15 show more than 500 objects"}};
    for (const char* work : {
             "%picture C:\\all.bmp 50 50",
             "%window -9,-9 99,99",
             "%show lines last",
             "%show data",
             "PLOT\n",
             "ZelEntityCount\n\n",
             "-COMPARE\nC:\\none.dwg\n",
             "%section 0,-1 0,9\nObjects\nAll\n\n0,50",
         })
        for (const auto& [drawing, reason] : drawings) {
            EXPECT_FALSE(tryScript(std::string("%open C:\\") + drawing + ".dwg\n" + work)) << work << "\n" << log();
            EXPECT_NE(log().find(reason), std::string::npos) << work << "\n" << log();
            tryScript("%close");
        }
}

TEST_F(NestedBlocks, CopiesAreCompleteOrRefused) {
    saveDrawing("C:\\deep.dwg", 30, 1);
    saveDrawing("C:\\many.dwg", 15, 3);
    const LowerLimits limits;
    // A drawing without a picture of the innermost object is still copied and exported with it.
    tryScript("%open C:\\deep.dwg\nWBLOCK\nC:\\copy.dwg\n0,0\nAll\n\n%close\n%open C:\\copy.dwg");
    EXPECT_EQ(shown(L"objects", L"B0").size(), 1u) << log();
    tryScript("%close");

    EXPECT_FALSE(tryScript("%open C:\\many.dwg\n-ZelExportToMorvane\n\nC:\\plain.dwg")) << log();
    EXPECT_NE(log().find("so the drawing can't be exported"), std::string::npos) << log();
    EXPECT_FALSE(tryScript("%close\n%open C:\\plain.dwg")) << log();
}

}  // namespace
