// A command that could not do what it was asked fails the script. A question that is asked again does not, nor does a
// command that finds nothing to do. But no question may be left open.
#include "tests/objects/ScriptedProgram.h"

using FailedCommands = ScriptedProgram;

// Each case runs twice: without an expectation the script must fail and log the message, and with
// %expect the same commands must pass. So a case must give the same message when it is repeated.
TEST_F(FailedCommands, FailTheScriptUnlessItExpectsTheirMessage) {
    const struct {
        const char *commands, *message;
    } cases[] = {
        {"NoSuchCommand", "Unknown command \"NoSuchCommand\"."},
        {"-COMPARE\nnope.dwg", "cannot be found or read"},
        {"COMPARECLOSE\nREFCLOSE", "No reference is being edited"},
        {"LAYER\nFreeze\nNope\n", "No layer matches Nope."},
        {"LAYER\nFreeze\n0\n", "the current layer, so it cannot be frozen"},
        {"LAYER\nMake\nA,B\n", "\"A,B\" is not a valid name, because it contains \",\"."},
        {"SETVAR\nNOPE", "There is no variable NOPE."},
        {"SETVAR\nVIEWSIZE", "VIEWSIZE can only be read."},
        {"UCS\n3\n0,0\n1,0\n2,0", "These points lie on a line."},
        {"PSPACE", "PSPACE only returns"},
        {"(nope)", "; error: no function: NOPE"},
        {"EXPLODE\n5,0\n\n", "1 of 1 objects were not changed: Not applicable"},
        {"BREAK\n500,500", "There is nothing at this point."},
        {"ZelPolygonOpJoin\n20,0\n40,0\n", "The polygons don't meet."},
        {"ZelInplaceEditSaveAll", "There is no edit in place."},
        {"ZelMaskAdd", "This drawing has no mask definitions. Make one with ZelMaskDefine."},
        {"BREAK\n25,0\n28,0", "This object cannot be broken. Lines, arcs and polylines can."},
        {"RECTANG\n60,0\n70,10\nEXTEND\n\n65,0\n", "This object cannot be extended, because it is closed."},
        {"%answer ZelToolScheduleTagGetValue ok symbol=Nope\nZelScheduleTag",
         "The tag definition was not found."},  // in a box
        {"ZelPolygonAdd\n0,50\n5,50\n10,50\nClose\n", "These points are no outline of a polygon."},
        // The first object is a line, which can't be exploded.
        {"RECTANG\n60,0\n70,10\nLAYER\nLOck\nA-POLY\n\nEXPLODE\nAll\n\n",
         "objects were not changed: The object is on a locked layer"},
    };
    // The cases share this drawing, and what one draws or locks can affect those after it. The
    // line can't be exploded, and the triangles, from 20 to 30 and from 40 to 50, don't touch.
    script("%new\nLINE\n0,0\n10,0\n\nZelPolygonAdd\n20,0\n30,0\n30,10\nClose\nZelPolygonAdd\n40,0\n50,0\n50,10\nClose");
    for (const auto& c : cases) {
        // The %esc ends whatever question the command still asks, so that the failure comes from
        // the message and not from an open question.
        EXPECT_FALSE(tryScript(std::string(c.commands) + "\n%esc")) << c.commands << log();
        EXPECT_NE(log().find(c.message), std::string::npos) << c.commands << log();
        EXPECT_TRUE(tryScript(std::string(c.commands) + "\n%expect " + c.message + "\n%esc")) << c.commands << log();
    }
}

// These scripts must pass without any %expect.
TEST_F(FailedCommands, AreNotThoseThatAskAgainOrFindNothingToDo) {
    // EXPLODE finds a line, which can't be exploded, next to a polyline, which can. The line alone
    // would fail the script, as in the test above.
    script("%new\nLINE\n0,0\n10,0\n\nPLINE\n0,5\n10,5\n10,9\n\n");
    // The corner 20,5 gives a rectangle without width, so RECTANG asks again and takes 25,5.
    // Likewise 999 is no color index, and 3 is the second answer. The polygon gets its first point
    // twice.
    for (const char* const commands :
         {"RECTANG\n20,0\n20,5\n25,5", "LAYER\nColor\n999\n3\n0\n", "EXPLODE\nAll\n\n", "UNISOLATEOBJECTS", "PURGE",
          "REDO", "ZelUnIsolateObjects", "ZelPolygonAdd\n0,50\n0,50\n5,50\n5,60\nClose",
          "%box 0,70,0 5,75,5\n%view 1,1,1\nZelConvertTo3dSolids\nAll\n\nNo\n%expect 1 object(s) gave no solid"})
        EXPECT_TRUE(tryScript(commands)) << commands << log();
}
