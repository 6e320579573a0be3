// Commands that replace an object, against what can hang on one. What continues the object takes all of that over.
#include <map>
#include <regex>

#include "tests/objects/ScriptedProgram.h"

namespace {

// The fields are pieces of text that tests paste into scripts. `objects` and a filled `edited` end
// with a line break, because the next command or an empty line is appended to them directly. `at`
// and `node` have none, since they are put into the middle of a line or get their line break from
// the script.
struct Host {
    std::string objects;  // The replaced object comes last.
    // hang() writes this after "%pick" and the handle, while the tests with references use it as a
    // plain point. It must still be on the object after the change: "break the start" removes 0 to
    // 60 of a line, so kLine names 80,0.
    std::string at;       // A point on it that remains.
    // The two parts are separated by one blank: "260 0,40" on the outline of 100 by 50 means 100 +
    // 50 + 100 + 10 along it, which ends at 0,40. If this is empty, `followers` must not name
    // those whose scripts contain DISTANCE or NODE, as these words would stay in the script.
    std::string node{};   // The distance of another such point from its start, and that point.
    // One point for each line. workingCopy() counts the line breaks to learn how many objects are
    // in the edit, so a point without one would give the wrong handle.
    std::string edited;   // Where to pick the objects that the change needs.
    // Names from kFollowers, separated by blanks. They are matched as whole words, and their order
    // here has no effect.
    std::string followers;
};

// One way to replace the host. The tests run `change` in the drawing itself, while the drawing is
// edited in place, and in the file behind a closed drawing, so its points have to fit all of
// these.
struct Replacement {
    const char* name;
    Host host;
    std::string change;
    // Names from kFollowers again. Such a follower is left out when descriptions are compared, but
    // the first test still expects it to stay where it was.
    std::string released{};  // what cannot hang on the new object
};

// What can hang on the object. HOST stands for clicking on it.
constexpr struct {
    // hang() runs the scripts in this order, and it matters: "along" picks last-2. After its own
    // box (last) and the box of "node" (last-1), that is the layout curve only if "layout", "node"
    // and "along" follow each other directly and each of them is hung on the host.
    const char *name, *script;
} kFollowers[] = {
    {"tag",
     "%answer ZelToolScheduleTagGetValue ok symbol=RoomTag constrained=yes edit=no\nZelScheduleTag\nHOST\n20,70\n\n"},
    {"reference", "ZelEntRefAdd\nHOST\n0,0\n0,-300\n\n"},
    {"layout", "ZelLayoutCurveAdd\nHOST\nManual\n1\nDISTANCE\n"},
    {"node", "%box 0,400 3,403 \"\" 3\nZelNodeAnchorAttach\n0,401\nNODE\n"},
    {"along", "%box 0,400 3,403 \"\" 3\nZelCurveAnchorAttach\n0,401\n%pick last-2 NODE\n"},  // the layout curve
    {"curve", "%box 0,400 3,403 \"\" 3\nZelCurveAnchorAttach\n0,401\nHOST\n"},
    {"section", "%section 900,25 -900,25\nObjects\nHOST\n\n-100,300\n"},
    {"object", "%box 0,400 3,403 \"\" 3\n%select last\nZelObjectAnchorAttach\nHOST\n"},
};
// A box gets no follower that needs a distance along a curve, so kBox can leave its node empty.
// These strings have to stand above the hosts, which copy them while the globals of this file are
// initialized from top to bottom.
const std::string kOnPolygon = "tag reference section layout node along", kOnCurve = kOnPolygon + " curve",
                  kOnBox = "tag reference section object";

// The points are chosen for the changes that use each host. On the circle, which starts at 100,0,
// a quarter is 50 * pi / 2 = 78.5398163397448 and ends at 50,50. Breaking it from 50,-50 to 100,0
// leaves both 0,0 and 50,50. kLine and kLineStart are the same line with points near its end or
// near its start, depending on which part a change removes.
const Host kPolygon{"ZelPolygonAdd\n40,15\n60,15\n60,60\n40,60\n\nZelPolygonAdd\n0,0\n100,0\n100,50\n0,50\n\n", "0,10",
                    "260 0,40", "0,5\n50,60\n", kOnPolygon},
    kRectangle{"RECTANG\n0,0\n100,50\n", "0,10", "260 0,40", "0,5\n", kOnCurve},
    kCircle{"CIRCLE\n50,0\n50\n", "0,0", "78.5398163397448 50,50", "50,-50\n", kOnCurve},
    kLine{"LINE\n0,0\n100,0\n\n", "80,0", "90 90,0", "5,0\n", kOnCurve},
    kLineStart{"LINE\n0,0\n100,0\n\n", "20,0", "30 30,0", "5,0\n", kOnCurve},
    kBox{"%box 0,0 100,50 \"\" 9\n", "0,10", "", "0,5\n", kOnBox};

// The first edge at x = 60 is for TRIM, which removes 0 to 60 and so leaves 80,0 and 90,0. The
// second at x = -20 is for EXTEND. `edited` picks only the line, so in an edit of the needed
// objects the edges are not among the picked ones.
const Host kLineAtEdges{"LINE\n60,-10\n60,10\n\nLINE\n-20,-10\n-20,10\n\nLINE\n0,0\n100,0\n\n", "80,0", "90 90,0",
                        "5,0\n", kOnCurve};
// EXPLODE makes two lines of this. Both points, at 20 and 30, lie on the first one, from 0,0 to
// 100,0.
const Host kOpenPolyline{"PLINE\n0,0\n100,0\n100,50\n\n", "20,0", "30 30,0", "5,0\n", kOnCurve};

// The names become parts of file names, so they must be distinct and valid there. Each change ends
// with a line break, because the tests append the next command, such as REFCLOSE, directly to it.
const Replacement kReplacements[] = {
    {"subtract", kPolygon, "ZelPolygonOpSubtract\n0,5\n50,60\nYes\n"},
    {"intersect", kPolygon, "ZelPolygonAdd\n-9,-9\n70,-9\n70,70\n-9,70\n\nZelPolygonOpIntersect\n0,5\n-9,60\nYes\n"},
    {"trim a polygon", kPolygon, "ZelPolygonOpTrim\n70,-10\n70,60\n100,5\n"},
    {"divide a polygon", kPolygon, "ZelPolygonOpDivide\n0,5\n70,60\n70,-10\n"},
    {"join", kPolygon, "ZelPolygonOpJoin\n0,5\n50,60\n"},
    {"polygon to polyline", kPolygon, "ZelPolygonAsPolyline\n0,5\n\nYes\n"},
    {"polygon with a hole to polylines", kPolygon,
     "ZelPolygonAdd\n80,10\n90,10\n90,20\n80,20\n\nZelPolygonOpSubtract\n0,5\n80,15\nYes\nZelPolygonAsPolyline\n0,"
     "5\n\nYes\n"},
    {"polyline to polygon", kRectangle, "-ZelPolygonConvert\n\n0,5\n\nYes\n\n", "curve"},
    {"polyline to polygon in the palette", kRectangle, "ZelPolygonConvert\n\n0,5\n\nYes\n", "curve"},
    {"polyline to polygon like another", kRectangle, "ZelPolygonToolToPline\n0,5\n\nYes\n", "curve"},
    {"extrude", kRectangle, "%answer ZelExtrudeLinework ok height=30 erase=yes\nZelExtrudeLinework\n0,5\n\n",
     "curve node"},
    {"linework to mask", kRectangle,
     "%answer ZelUiDlgMaskBlockWSHT ok name=Door erase=yes crossing=no\nZelConvertLineworkToMaskBlock\n0,5\n\n\n",
     "curve node"},
    {"solid", kBox, "%view 1,1,1\nZelConvertTo3dSolids\n0,10\n\nYes\n%view 0,0,1\n", "object"},
    {"divide linework", kRectangle, "ZelLineworkDivide\n0,5\n\n70,-10\n70,60\n"},
    {"trim linework", kRectangle, "ZelLineworkTrim\n0,5\n\n70,-10\n70,60\n90,0\n"},
    {"subtract linework", kRectangle, "ZelLineworkSubtract\n0,5\n\n\n60,-10\n70,60\n"},
    {"merge linework", kRectangle, "ZelLineworkMerge\n0,5\n\n\n60,-10\n70,60\n"},
    {"subtract the start of linework", kLine, "ZelLineworkSubtract\n5,0\n\n\n-10,-10\n60,60\n"},
    {"subtract the middle of linework", kLineStart, "ZelLineworkSubtract\n5,0\n\n\n40,-10\n60,60\n"},
    {"explode", kOpenPolyline, "EXPLODE\n5,0\n\n"},
    {"trim", kLineAtEdges, "TRIM\n60,5\n\n5,0\n\n"},
    {"extend", kLineAtEdges, "EXTEND\n-20,5\n\n5,0\n\n"},
    {"break a circle", kCircle, "BREAK\n50,-50\nFirst\n50,-50\n100,0\n"},
    {"break", kLineStart, "BREAK\n5,0\nFirst\n40,0\n60,0\n"},
    {"break the start", kLine, "BREAK\n5,0\nFirst\n0,0\n60,0\n"},
};

// The fixture hangs followers on an object and describes them as text, so that states before and
// after a change can be compared line by line. The usual order is draw(), then hang() or
// tagObjectInReference(), then a description that is taken again after each step. Objects are
// found by their handles throughout, also after a file was saved and opened again.
class Heirs : public ScriptedProgram {
protected:
    using Followers = std::map<std::string, std::wstring>;  // handles by name

    // Counts from the end of the list of objects: 0 is the last one, 1 the one before it. `before`
    // must be less than the number of objects, because nothing checks it. The handle is the part
    // of the summary up to the first blank.
    static std::wstring lastHandle(size_t before = 0) {
        const std::wstring summary = shown(L"objects").rbegin()[before];
        return summary.substr(0, summary.find(L' '));
    }
    // Returns the copy of the last of the objects that REFEDIT was asked to edit. What follows them comes after these.
    static std::wstring workingCopy(const std::string& picked, size_t objectsBefore = 1) {
        // The copies follow the `objectsBefore` objects that were there already, usually just the
        // reference. For "0,5\n50,60\n" this gives 1 + 2 - 1 = 2, the third object, which is the
        // second of the two copies. Only the number of lines counts, not the points in them.
        const auto place = objectsBefore + static_cast<size_t>(std::ranges::count(picked, '\n')) - 1;
        const std::wstring summary = shown(L"objects")[place];
        return summary.substr(0, summary.find(L' '));
    }
    // Replaces whole words and heeds case, so NODE leaves "ZelNodeAnchorAttach" alone and FIRST
    // leaves the option "First" of BREAK alone. `word` becomes part of a regular expression, and a
    // dollar sign in `by` would have a special meaning, so both must be plain text.
    static std::string replaced(std::string text, const std::string& word, const std::string& by) {
        return std::regex_replace(text, std::regex("\\b" + word + "\\b"), by);
    }

    // Draws the objects beside the definitions of a property set and a tag, and returns the handle of the last one.
    std::wstring draw(const std::string& objects) {
        // The property set gives Number=7 to the first object and has "Office" as the default of
        // Use, which tests rely on. The small square around 40,-100 becomes the tag. The host's
        // script comes last, so that its last object is also the last one in the drawing.
        script(
            "%new\n%answer ZelUiDlgPropertySetDefDict ok name=Room appliesTo=XoDbLine,XoDbArc,XoDbCircle,XoDbPolyline,"
            "XoDb3dSolid,ZelDbPolygon,ZelDbMassElem,ZelDbMaskBlockRef "
            "properties=Number:AutoIncrement:7,Use:Text:Office\n"
            "ZelPropertySetDefine\nRECTANG\n39,-101\n41,-99\n%select last\n"
            "%answer ZelUiWshtTagWizard ok name=RoomTag point=40,-100 properties=Room:Number,Room:Use height=0.5\n"
            "ZelDefineTag\nZOOM\nWindow\n-450,-450\n450,450\n" +
            objects);
        return lastHandle();
    }
    // Runs the script of each follower that the host lists and remembers the handle of what that
    // created. It must be called while the host's own objects are the last in the drawing apart
    // from earlier followers, as some scripts count back from the last object.
    Followers hang(const Host& host, const std::wstring& handle) {
        Followers followers;
        const size_t blank = host.node.find(' ');
        for (const auto& [name, lines] : kFollowers) {
            if (!std::regex_search(host.followers, std::regex("\\b" + std::string(name) + "\\b")))
                continue;
            // Picking by handle and point makes sure that the click means the host, even if a
            // follower that was added before lies at the same point.
            std::string text = replaced(lines, "HOST", "%pick " + xoToUtf8(handle) + " " + host.at);
            // For "90 90,0" the blank is at index 2, so DISTANCE becomes 90 and NODE becomes 90,0.
            // Without this condition, an empty node would make the second substr() start at 0 only
            // because npos + 1 wraps around.
            if (!host.node.empty())
                text = replaced(replaced(text, "DISTANCE", host.node.substr(0, blank)), "NODE",
                                host.node.substr(blank + 1));
            script(text);
            // `name` is a pointer to characters here. The string_view makes this a comparison of
            // the text instead of the addresses.
            followers[name] = lastHandle(name == std::string_view("section"));  // the line, not its result
        }
        return followers;
    }
    // Tags the object at 300,20 with "Bath", which is entered for it.
    Followers tagObjectInReference() {
        // The point 300,20 is on the right edge of the object in the reference at 200,0, and the
        // text of the tag goes to 320,20. "Bath" differs from the default "Office", so a tag that
        // lost its own data and got new data would be noticed.
        script(
            "%answer ZelToolScheduleTagGetValue ok symbol=RoomTag constrained=yes edit=no\nZelScheduleTag\n300,20\n"
            "320,20\n\n%select last\n%answer ZelUiWshtEditScheduleData ok Room:Use=Bath\nZelPropertyDataEdit");
        return {{"tag", lastHandle()}};
    }
    // A value that is entered through the tag reaches the object that the reference shows now.
    void expectTagToShowPresentObject(const Followers& tag) {
        // This overwrites "Bath" with "Hall", so tests call it after their last comparison with
        // the earlier description.
        script("%select " + xoToUtf8(tag.at("tag")) +
               "\n%answer ZelUiWshtEditScheduleData ok Room:Use=Hall\nZelPropertyDataEdit");
        // The attribute is the text that the tag displays. It can only contain the new value if
        // the value went to an object that the tag still reads from.
        EXPECT_NE(linesOf(tag, "attribute", "").find("Hall"), std::string::npos);
    }
    // The lines of their descriptions that begin like this.
    static std::string linesOf(const Followers& followers, const std::string& beginning, const std::string& leftOut) {
        // `beginning` is a regular expression that may have alternatives, and the group around it
        // applies the start of the line to each of them. `leftOut` is a list of names. Each line
        // is preceded by the name, as in "tag  location (20, 70, 0)", and the map sorts by name,
        // so texts from different moments can be compared.
        std::string text;
        for (const auto& [name, handle] : followers)
            for (const std::wstring& line : shown(L"object", handle))
                if (!std::regex_search(leftOut, std::regex("\\b" + name + "\\b")) &&
                    std::regex_search(xoToUtf8(line), std::regex("^  (" + beginning + ")")))
                    text += name + xoToUtf8(line) + '\n';
        return text;
    }
    // Describes what hangs on the object, without what was released. The layout curve begins where the object does, and
    // its node is described by the box on it.
    static std::string description(const std::wstring& host, const Followers& followers, const std::string& released) {
        // Anchors to nodes and objects are compared as they are shown. Anchors to curves are not
        // in the pattern, so for these only the place and the rotation count.
        std::string text =
            linesOf(followers, "location|rotation|anchor (object|node)|attribute|sectioned", "layout " + released);
        // The reference shows what is left of the object, and shows it where it did before.
        const XoGeVector3d distance = lowerCorner(followers.at("reference")) - lowerCorner(host);
        // Only the distance between the two is noted. It stays the same when the host moves and
        // the reference follows, but changes if one of them stays behind. The host is looked up by
        // its old handle even after a change, so this works only if what continues the object has
        // kept the handle.
        text += xoToUtf8(xoFormat(L"shown %.6f %.6f away\n", distance.x, distance.y));
        // The blank after the handle keeps 2A from matching a line of 2AB. What stands before "
        // set " is cut off, so that only the property set and its values are compared. A line of
        // the host without " set " would make substr() throw.
        for (const std::wstring& line : shown(L"data"))
            if (line.starts_with(host + L" "))
                text += "data" + xoToUtf8(line.substr(line.find(L" set "))) + '\n';
        return text;
    }
    // Takes the first two coordinates in the first line of the description and sets z to 0. If
    // there is no match, the expectation fails first, and std::stod then throws because it gets an
    // empty text. The summary has a name because the match refers to its characters.
    static XoGePoint3d lowerCorner(const std::wstring& handle) {
        const std::string summary = xoToUtf8(shown(L"object", handle).front());
        std::smatch corner;
        EXPECT_TRUE(std::regex_search(summary, corner, std::regex("\\((\\S+), (\\S+), ")));
        return {std::stod(corner[1]), std::stod(corner[2]), 0};
    }
    // The handle is the last word of each line. If a line has no blank, rfind() returns npos, npos
    // + 1 is 0, and the whole line is taken.
    static std::vector<std::wstring> drawOrder() {
        std::vector<std::wstring> handles;
        for (const std::wstring& line : shown(L"order"))
            handles.push_back(line.substr(line.rfind(L' ') + 1));
        return handles;
    }
    // Expects the objects that are still there in their former order, and new ones directly above the host.
    static void expectOrder(const std::vector<std::wstring>& former, const std::wstring& host) {
        // Builds the list that should result and compares it as a whole. If the former order is A,
        // host, B and the change adds N, the expected order is A, host, N, B. Objects that are
        // gone are just skipped.
        std::vector<std::wstring> present = drawOrder(), expected;
        const auto isIn = [](const std::vector<std::wstring>& list, const std::wstring& handle) {
            return std::ranges::find(list, handle) != list.end();
        };
        for (const std::wstring& handle : former) {
            if (isIn(present, handle))
                expected.push_back(handle);
            // This does not depend on the condition above: new objects are expected at the host's
            // place even if the host itself was gone. Several new ones are taken in their present
            // order, so their order among themselves is not checked.
            if (handle == host)
                std::ranges::copy_if(present, std::back_inserter(expected),
                                     [&](const std::wstring& other) { return !isIn(former, other); });
        }
        EXPECT_EQ(present, expected);
    }
};

}  // namespace

// Each replacement is compared with the state before it: right after the change, after undo and
// redo, after opening the saved file, and after the same change in an edit in place. In each state
// the object is also moved, because a follower may be at the right place and yet have lost its
// connection.
TEST_F(Heirs, TakeOverWhatHangsOnTheObject) {
    for (const Replacement& each : kReplacements) {
        SCOPED_TRACE(each.name);
        // The quotation marks are needed since the names contain blanks.
        const std::string file = std::string("\"C:\\") + each.name + ".dwg\"",
                          changed = std::string("\"C:\\changed ") + each.name + ".dwg\"";
        const std::wstring host = draw(each.host.objects);
        // "Lab" is entered instead of the default "Office". So data that was copied from the old
        // object can be told from a property set that was newly attached to the new one.
        script("%select last\n%answer ZelUiWshtEditScheduleData ok attach=Room Room:Use=Lab\nZelPropertyDataEdit");
        const Followers followers = hang(each.host, host);
        const auto describe = [&] { return description(host, followers, each.released); };
        const std::string before = describe(), move = "%select " + xoToUtf8(host) + "\nMOVE\n0,0\n0,1000";
        EXPECT_NE(before.find("Number=7, Use=Lab"), std::string::npos) << before;
        // Here the released followers are included. They no longer follow the object, but the
        // change itself must not shift them.
        const std::string places = linesOf(followers, "location", "layout");
        const std::vector<std::wstring> order = drawOrder();
        script(move);
        const std::string moved = describe();
        // If the followers did not react to the move even before the change, the comparisons after
        // it would prove nothing.
        EXPECT_NE(moved, before);
        // The move is undone first, so that the file contains the original state. The edits in
        // place below start from this file.
        script("U\nSAVEAS\n" + file);

        // Leaves the drawing as it was, because it undoes its own move. The comparison after the
        // move leaves out `places`, as released followers stay behind then.
        const auto expectHeir = [&](const char* step) {
            SCOPED_TRACE(step);
            EXPECT_EQ(changedLines(before, describe()), "");
            EXPECT_EQ(changedLines(places, linesOf(followers, "location", "layout")), "");
            expectOrder(order, host);
            script(move);
            EXPECT_EQ(changedLines(moved, describe()), "");
            script("U");
        };
        const XoScriptLines objects = shown(L"objects");
        script(each.change);
        // A script that picked nothing would leave the objects alone and pass the checks that
        // follow. The log shows where it went wrong.
        EXPECT_NE(shown(L"objects"), objects) << log();
        expectHeir("changed");
        script("U");
        // Only the description is compared here, without expectHeir(). That would run a MOVE, and
        // after a new command there would be nothing left for REDO.
        EXPECT_EQ(changedLines(before, describe()), "");
        script("REDO");
        expectHeir("redone");
        script("SAVEAS\n" + changed + "\n%close\n%open " + changed);
        expectHeir("reopened");
        // The edit has all objects, or only those that the change needs.
        const std::string unchanged = "%close\n%open " + file + "\nSAVEAS\n\"C:\\alone " + each.name + ".dwg\"";
        // The first edit in place saves into the file, so a second copy of the unchanged file is
        // written now for the edit of the needed objects.
        script(unchanged);
        // With an empty string, the line break that follows ends the selection of REFEDIT at once,
        // and the edit contains everything. Otherwise the points pick the objects.
        for (const std::string& edited : {std::string(), each.host.edited}) {
            const std::string edit = edited.empty() ? file : std::string("\"C:\\alone ") + each.name + ".dwg\"";
            // L means the last object, which is the reference that was just attached. After
            // REFCLOSE the file itself is opened, and its objects are looked up by the same
            // handles as before.
            script("%close\n%new\nXATTACH\n" + edit + "\n0,0\nZOOM\nWindow\n-450,-450\n450,450\nREFEDIT\nL\n" + edited +
                   "\n" + each.change + "REFCLOSE\nSave\n%close\n%open " + edit);
            expectHeir(edited.empty() ? "edited in place" : "edited in place alone");
        }
        script("%close");
    }
}

// The edit has only what the change needs. Its end places all that hangs on the object, as the same commands do in the
// file itself. Before that, the drawing is opened again, or undo takes back a first end.
TEST_F(Heirs, FollowTheObjectIfItIsAlsoMovedInAnEditInPlace) {
    const std::string moveUp = "MOVE\n0,0\n0,100\n", zoom = "ZOOM\nWindow\n-450,-450\n450,450\n";
    int number = 0;
    for (const Replacement& each : kReplacements)
        for (const bool isMovedFirst : {true, false}) {
            SCOPED_TRACE(each.name + std::string(isMovedFirst ? ", moved before" : ", moved afterwards"));
            // `drawing` already contains the closing quotation mark, and the opening one is in the
            // paths: the first file is "C:\file 1.dwg" in quotation marks. The numbers give each
            // case files of its own.
            const std::string drawing = ' ' + std::to_string(++number) + ".dwg\"", file = "\"C:\\file" + drawing,
                              plan = "\"C:\\plan" + drawing, changedFile = "\"C:\\changed" + drawing;
            // If the move comes first, the origin of the coordinate system moves by the same
            // 0,100. So the points in `change` still hit the objects: 5,0 then means 5,100 in the
            // world. If it comes last, the object is selected by its handle, because after the
            // change a point might hit something else.
            const std::string change =
                isMovedFirst
                    ? "MOVE\n" + each.host.edited + "\n0,0\n0,100\nUCS\nOrigin\n0,100\n" + each.change + "UCS\nWorld\n"
                    : each.change + "%esc\n%select HOST\n" + moveUp;
            // What comes between the change and the final REFCLOSE. In one case the drawing is
            // saved and opened with the edit still going on; in the other the edit is ended once,
            // and U resumes it.
            const std::string pause =
                isMovedFirst ? "SAVEAS\n" + plan + "\n%close\n%open " + plan + "\n" : "REFCLOSE\nSave\nU\n";
            const std::wstring host = draw(each.host.objects);
            const Followers followers = hang(each.host, host);
            // What is released lies where the host was converted. But a node has lost its curve then.
            const std::string leftOut = each.released == "curve node" ? "node" : "";
            const auto describe = [&] { return description(host, followers, leftOut); };
            const std::string before = describe();
            // The file is saved before the change, so it keeps the original for the edit in place.
            // The changed drawing is then saved under another name for the same reason.
            script("SAVEAS\n" + file + "\n" + replaced(change, "HOST", xoToUtf8(host)));
            const std::string expected = describe();
            EXPECT_NE(expected, before) << log();
            script("SAVEAS\n" + changedFile + "\n%close\n%new\nXATTACH\n" + file + "\n0,0\n" + zoom + "REFEDIT\nL\n" +
                   each.host.edited + "\n");
            // In the edit, HOST has to be the handle of the working copy, as the drawing with the
            // reference has handles of its own. The followers can be in the edit too and come
            // after the picked objects, so lastHandle() would not do here.
            script(replaced(change, "HOST", xoToUtf8(workingCopy(each.host.edited))) + pause +
                   "REFCLOSE\nSave\n%close\n%open " + file);
            EXPECT_EQ(changedLines(expected, describe()), "");
            script("%close");
        }
}

// The tag is in the drawing that shows the file with the object, which is edited in place. After U, the edit goes on.
TEST_F(Heirs, InAReferenceKeepTheTagsOfTheDrawing) {
    for (const Replacement& each : kReplacements) {
        SCOPED_TRACE(each.name);
        const std::string file = std::string("\"C:\\") + each.name + ".dwg\"";
        script("%new\nZOOM\nWindow\n-450,-450\n450,450\n" + each.host.objects + "SAVEAS\n" + file + "\n%close");
        // Here the last object is the reference itself, and its handle is needed later to move it
        // as a whole.
        const std::string reference = xoToUtf8(draw("XATTACH\n" + file + "\n0,0\n"));
        script("%answer ZelToolScheduleTagGetValue ok symbol=RoomTag constrained=yes edit=no\nZelScheduleTag\n" +
               each.host.at + "\n20,70\n");
        const Followers tag{{"tag", lastHandle()}};
        const std::string before = linesOf(tag, "location|attribute", "");
        // No value is entered in this test, so the tag shows the default from the definition of
        // the property set.
        EXPECT_NE(before.find("Office"), std::string::npos);
        // The first line with its line break. In the drawing this point hits the reference,
        // because the file was attached at 0,0.
        const std::string pick = each.host.edited.substr(0, each.host.edited.find('\n') + 1);
        script("REFEDIT\n" + pick + each.host.edited + "\n");
        // Only the picked objects are copied here, and the host is the last of them. The handle is
        // taken before the change, so the MOVE after U finds the same working copy.
        const std::string object = xoToUtf8(lastHandle());
        script(each.change + "REFCLOSE\nSave");
        EXPECT_EQ(changedLines(before, linesOf(tag, "location|attribute", "")), "");
        script("U\n%esc\n%select " + object + "\nMOVE\n0,0\n0,50\nREFCLOSE\nSave");
        // The tag was at 20,70, and the object was moved by 50 in the edit. The next move shifts
        // the reference by another 50, which gives 170.
        EXPECT_NE(linesOf(tag, "location", "").find("(20, 120, 0)"), std::string::npos);
        script("%select " + reference + "\nMOVE\n0,0\n0,50");
        EXPECT_NE(linesOf(tag, "location", "").find("(20, 170, 0)"), std::string::npos);
        script("%close");
    }
}

// The file with the object is changed while the drawing with the tag is closed. This drawing only sees the new shape.
TEST_F(Heirs, KeepTheTagsOfAClosedDrawing) {
    const std::string zoom = "ZOOM\nWindow\n-450,-450\n450,450\n";
    int number = 0;
    // `x` and `y` are where the tag should be after the change, not before it; it always starts at
    // 20,70. The file is then changed a second time, which shows whether the tag still belongs to
    // the right object after the first change.
    const auto expectTag = [&](const Host& host, const std::string& change, int x, int y) {
        SCOPED_TRACE(change);
        const std::string name = std::to_string(++number) + ".dwg", file = "C:\\file" + name, plan = "C:\\plan" + name;
        script("%new\n" + zoom + host.objects + "SAVEAS\n" + file);
        // The handle is valid in the file only, which is where it is used: both changes are made
        // there.
        const std::string object = xoToUtf8(lastHandle());
        script("%close");
        draw("XATTACH\n" + file + "\n0,0\n");
        script("%answer ZelToolScheduleTagGetValue ok symbol=RoomTag constrained=yes edit=no\nZelScheduleTag\n" +
               host.at + "\n20,70\n\nSAVEAS\n" + plan);
        const Followers tag{{"tag", lastHandle()}};
        // The drawing with the tag is closed while the file changes. When it is opened, it can
        // only compare the new content of the file with what it had saved.
        script("%close\n%open " + file + "\n" + zoom + replaced(change, "HOST", object) + "QSAVE\n%close\n%open " +
               plan);
        const auto place = [&](int height) {
            return "tag  location (" + std::to_string(x) + ", " + std::to_string(height) + ", 0)\n";
        };
        EXPECT_EQ(linesOf(tag, "location", ""), place(y));
        // QSAVE comes first, so that the drawing keeps what it found out about the first change.
        // The second comparison then starts from there.
        script("QSAVE\n%close\n%open " + file + "\n%select " + object + "\nMOVE\n0,0\n0,1000\nQSAVE\n%close\n%open " +
               plan);
        EXPECT_EQ(linesOf(tag, "location", ""), place(y + 1000));
        script("%close");
    };
    // These changes replace the object but do not move it, so the tag has to stay where it is.
    for (const Replacement& each : kReplacements)
        expectTag(each.host, each.change, 20, 70);
    const std::string move = "%esc\n%select HOST\nMOVE\n0,0\n300,200\n";
    // A quarter turn about the origin takes x,y to -y,x, so 20,70 becomes -70,20.
    expectTag(kLineStart, "%select HOST\nROTATE\n0,0\n90\n", -70, 20);
    // The mirror line is at y = 100, so the height 70 becomes 2 * 100 - 70 = 130.
    expectTag(kRectangle, "%select HOST\nMIRROR\n0,100\n9,100\nYes\n", 20, 130);
    // The line loses its end and the polyline after it loses its start, and then both move by
    // 300,200: 20 + 300 = 320 and 70 + 200 = 270. The cut and the move reach the drawing as one
    // change.
    expectTag(kLineStart, "BREAK\n5,0\nFirst\n90,0\n100,0\n" + move, 320, 270);
    expectTag(kOpenPolyline, "BREAK\n5,0\nFirst\n0,0\n10,0\n" + move, 320, 270);
    // Only the corner at the origin moves. The rest of the curve is where it was, so the tag must
    // not go along.
    for (const Host& host : {kLine, kOpenPolyline, kRectangle})
        expectTag(host, "STRETCH\nCrossing\n-5,-5\n5,5\n\n0,0\n-40,-40\n", 20, 70);
    // Both ends differ afterwards: the line from 0 to 100 becomes one from 20 to 130. Its middle
    // part has not moved.
    expectTag(kLine, "BREAK\n5,0\nFirst\n0,0\n20,0\nSTRETCH\nCrossing\n90,-5\n110,5\n\n0,0\n30,0\n", 20, 70);
    expectTag(kRectangle,  // takes the place of a neighbour
              "%select HOST\nMOVE\n0,0\n100,0\nSTRETCH\nCrossing\n190,-5\n210,55\n\n0,0\n30,0\n", 120, 70);
    // `at` is still 0,10, which is on the left edge of the new outline too. The trimming cuts off
    // a strip at the right, and the move takes the tag from 70 down to 20.
    Host corner = kRectangle;  // shares an edge with its former outline, beside the middle of both
    corner.objects = "PLINE\n0,0\n100,0\n100,50\n50,50\n50,80\n0,80\nClose\n";
    expectTag(corner, "ZelLineworkTrim\n0,10\n\n99,-10\n99,90\n110,0\n%esc\n%select HOST\nMOVE\n0,0\n0,-50\n", 20, 20);
    // The box is converted before the file is saved, so the tagged object is a solid from the
    // beginning.
    Host solid = kBox;
    solid.objects += "%view 1,1,1\nZelConvertTo3dSolids\n0,10\n\nYes\n%view 0,0,1\n";
    expectTag(solid, "%select HOST\nROTATE\n0,0\n90\n", -70, 20);
    // An outline with many corners: 111 points for x from 0 to 220, alternately at the heights 0
    // and 9, and two more at -50. As 120 is divisible by 4, 120,0 is one of its corners.
    Host comb = kRectangle;
    comb.at = "120,0";
    comb.objects = "PLINE\n0,-50\n";
    for (int x = 0; x <= 220; x += 2)
        comb.objects += std::to_string(x) + (x % 4 == 0 ? ",0\n" : ",9\n");
    comb.objects += "220,-50\nClose\n";
    // The break goes from the first corner at 0,-50 to 10,9, which is a corner too because 10
    // leaves 2 when divided by 4. The tooth with the tag is not touched.
    expectTag(comb, "BREAK\n120,0\nFirst\n0,-50\n10,9\n", 20, 70);
}

// The written file has not seen the object yet when this is moved.
TEST_F(Heirs, KeepTheTagsThatWblockWrites) {
    script("%new\nLINE\n0,0\n100,0\n\nSAVEAS\nC:\\floor.dwg");
    const std::string line = xoToUtf8(lastHandle());
    script("%close");
    draw("XATTACH\nC:\\floor.dwg\n0,0\n");
    // The tag is first moved away from the place where it was created, so that its own offset has
    // to survive as well. WBLOCK writes everything relative to the base point 10,10.
    script(
        "%answer ZelToolScheduleTagGetValue ok symbol=RoomTag constrained=yes edit=no\nZelScheduleTag\n80,0\n20,70\n\n"
        "MOVE\n20,70\n\n0,0\n5,0\nWBLOCK\nC:\\part.dwg\n10,10\nAll\n\n%close\n%open C:\\floor.dwg\n%select " +
        line + "\nMOVE\n0,0\n0,1000\nQSAVE\n%close\n%open C:\\part.dwg");
    // 20 + 5 - 10 = 15, and 70 - 10 + 1000 = 1060. The handle is asked for in the written file,
    // which is open now.
    EXPECT_EQ(linesOf({{"tag", lastHandle()}}, "location", ""), "tag  location (15, 1060, 0)\n");
}

// A command that changes only one of several references to a block gives it a definition of its own.
TEST_F(Heirs, TakeOverWhatHangsOnObjectsInAReference) {
    // Each text continues the one before with one more level of blocks. The tagged object is in
    // the reference to Unit at 200,0, so it covers 200 to 300. The second reference to Floor is at
    // 0,0, so the points stay the same on each level.
    const std::string two = "RECTANG\n0,0\n100,50\n%block Unit last\nINSERT\nUnit\n0,0\n\n\nINSERT\nUnit\n200,0\n\n\n",
                      nested = two + "%block Floor last-1 last\nINSERT\nFloor\n0,-200\n\n\nINSERT\nFloor\n0,0\n\n\n",
                      deeper = nested + "%block House last-1 last\nINSERT\nHouse\n0,0\n\n\n";
    // The trimming removes the part from 200 to 220. The edge at x = 300, where the tag was
    // attached, remains.
    const std::string trim = "ZelLineworkTrim\n250,0\n\n220,-10\n220,70\n210,0\n",
                      copy = "%answer ZelUiDlgSymbolName ok name=Other\nZelCopyBlockDefAndAssign\n250,0\n\n";
    const std::string cases[][2] = {{two, trim}, {nested, trim}, {deeper, trim}, {two, copy}, {nested, copy}};
    int number = 0;
    for (const auto& [blocks, change] : cases) {
        SCOPED_TRACE(blocks + change);
        const std::string reference = xoToUtf8(draw(blocks));
        const Followers tag = tagObjectInReference();
        const auto describe = [&] { return linesOf(tag, "location|attribute", ""); };
        // Moves the outermost reference, which was inserted last. The tag must follow it through
        // all levels between.
        const std::string before = describe(), move = "%select " + reference + "\nMOVE\n0,0\n0,100";
        EXPECT_NE(before.find("Bath"), std::string::npos);
        script(move);
        const std::string moved = describe();
        EXPECT_NE(moved, before);
        // U takes back the trial move, so that the change starts from the state in `before`.
        script("U\n" + change);
        const std::string file = "C:\\blocks" + std::to_string(++number) + ".dwg";
        // The steps build on each other. The empty one checks the state right after the change,
        // and the last one also checks what was stored in the file.
        for (const std::string& step :
             {std::string(), std::string("U\nREDO"), "SAVEAS\n" + file + "\n%close\n%open " + file}) {
            SCOPED_TRACE(step);
            script(step);
            EXPECT_EQ(changedLines(before, describe()), "");
            script(move);
            EXPECT_EQ(changedLines(moved, describe()), "");
            script("U");
        }
        expectTagToShowPresentObject(tag);
        script("%close");
    }
}

// The same while the block or the file that contains the reference is edited in place.
TEST_F(Heirs, TakeOverWhatHangsOnObjectsInAReferenceThatIsEditedInPlace) {
    const std::string units =
        "RECTANG\n0,0\n100,50\n%block Unit last\nINSERT\nUnit\n0,0\n\n\nINSERT\nUnit\n200,0\n\n\n";
    const std::string block = units + "%block Floor last-1 last\nINSERT\nFloor\n0,0\n\n\n",
                      outer = block + "%block House last\nINSERT\nHouse\n0,0\n\n\n";
    // Runs a script and returns another one. The files are written while `cases` is being filled,
    // before the first case starts. Each case has its own file, because saving the edit changes
    // it.
    const auto file = [&](const std::string& name) {
        script("%new\n" + units + "SAVEAS\n" + name + "\n%close");
        return "XATTACH\n" + name + "\n0,0\n";
    };
    const std::string trim = "ZelLineworkTrim\n250,0\n\n220,-10\n220,70\n210,0\n",
                      copy = "%answer ZelUiDlgSymbolName ok name=Other\nZelCopyBlockDefAndAssign\n250,0\n\n",
                      explode = "EXPLODE\n250,0\n\n";
    const std::string cases[][2] = {{block, trim},
                                    {block, copy},
                                    {block, explode},
                                    {outer, trim},
                                    {file("C:\\trim.dwg"), trim},
                                    {file("C:\\copy.dwg"), copy},
                                    {file("C:\\explode.dwg"), explode}};
    // For the blocks, `reference` is the reference to Floor or House; for the files it is the
    // attached file. REFEDIT then picks it at 250,0, and the empty line puts everything into the
    // edit.
    for (const auto& [objects, change] : cases) {
        SCOPED_TRACE(objects + change);
        const std::string reference = xoToUtf8(draw(objects));
        const Followers tag = tagObjectInReference();
        const auto describe = [&] { return linesOf(tag, "location|attribute", ""); };
        const std::string before = describe(), move = "%select " + reference + "\nMOVE\n0,0\n0,100";
        EXPECT_NE(before.find("Bath"), std::string::npos);
        script(move);
        const std::string moved = describe();
        script("U\nREFEDIT\n250,0\n\n" + change);
        // The second step needs the U at the end of the first round, which takes back the trial
        // move. Its own U then takes back REFCLOSE, so that the edit goes on and is saved once
        // more.
        for (const std::string step : {"REFCLOSE\nSave", "U\nREFCLOSE\nSave"}) {
            SCOPED_TRACE(step);
            script(step);
            EXPECT_EQ(changedLines(before, describe()), "");
            script(move);
            EXPECT_EQ(changedLines(moved, describe()), "");
            script("U");
        }
        expectTagToShowPresentObject(tag);
        // It follows the nested reference in the next edit.
        script("REFEDIT\n250,0\n\nMOVE\n250,0\n\n0,0\n0,100\nREFCLOSE\nSave");
        // The tag was at 320,20, and the nested reference was moved by 100.
        EXPECT_NE(describe().find("(320, 120, 0)"), std::string::npos) << describe();
        script("%close");
    }
}

// Only one of two nested references is in the edit. A tag in the file, or in the drawing that shows it, follows what
// becomes of the object in that reference.
TEST_F(Heirs, FollowANestedReferenceThatAloneIsEditedInPlace) {
    // All changes lead to the same place. A half turn about 320,70 takes the tag from 320,20 to
    // 320,120, just as the move by 100 does. It takes the object to 340 to 440 and 90 to 140, so
    // EXPLODE has to pick it at 400,140.
    const std::string trim = "ZelLineworkTrim\n250,0\n\n220,-10\n220,70\n210,0\n", explode = "EXPLODE\n250,0\n\n",
                      move = "MOVE\n250,0\n\n0,0\n0,100\n", turn = "ROTATE\n250,0\n\n320,70\n180\n";
    int number = 0;
    for (const std::string& change :
         {trim + move, explode + trim + move, trim + explode + move, turn + "EXPLODE\n400,140\n\n"})
        for (const bool isTagInFile : {false, true})
            for (const std::string again : {"", "U\nREFCLOSE\nSave\n"}) {
                SCOPED_TRACE(change + again + (isTagInFile ? "tag in the file" : "tag in the drawing"));
                const std::string file = "C:\\nested" + std::to_string(++number) + ".dwg";
                draw("RECTANG\n0,0\n100,50\n%block Unit last\nINSERT\nUnit\n0,0\n\n\nINSERT\nUnit\n200,0\n\n\n");
                Followers tag;
                // This has to happen before the file is saved. In the other case the tag is
                // created later, in the drawing that shows the file, and picks the same point
                // through one more reference.
                if (isTagInFile)
                    tag = tagObjectInReference();
                script("SAVEAS\n" + file + "\n%close");
                draw("XATTACH\n" + file + "\n0,0\n");
                if (!isTagInFile)
                    tag = tagObjectInReference();
                // The first 250,0 picks the reference to the file, the second one the nested
                // reference in it. The empty line then ends the selection, so the other nested
                // reference stays out of the edit.
                script("REFEDIT\n250,0\n250,0\n\n" + change + "REFCLOSE\nSave\n" + again);
                // A tag in the file can only be described there. Otherwise the drawing is still
                // open, and its handle is valid in it.
                if (isTagInFile)
                    script("%close\n%open " + file);
                const std::string text = linesOf(tag, "location|attribute", "");
                EXPECT_NE(text.find("(320, 120, 0)"), std::string::npos) << text;
                EXPECT_NE(text.find("Bath"), std::string::npos) << text;
                script("%close");
            }
}

// A box on a curve that alone is in the edit is anchored to the piece on which it lies then, and to the whole curve
// after undo. It follows that when the file is opened.
TEST_F(Heirs, StayOnTheirPieceOfACurveThatAloneIsEditedInPlace) {
    const std::string zoom = "ZOOM\nWindow\n-450,-450\n450,450\n";
    // The box is at 80,0. The break leaves 0 to 30 and 40 to 100, so the box belongs to the second
    // piece. `firstPiece` is a point on the other one, which some of the endings erase.
    const struct {
        std::string objects, cut, firstPiece;
    } cuts[] = {{"LINE\n0,0\n100,0\n\n", "BREAK\n20,0\nFirst\n30,0\n40,0\n", "20,0"},
                {"PLINE\n0,50\n0,0\n100,0\n\n", "EXPLODE\n20,0\n\n", "0,25"}};
    // `movedAt` is where the curve is picked in the file afterwards. After U has taken back the
    // cut, picking at 20,0 moves the whole curve and the box with it; with the cut still there,
    // that would move only the first piece. The last move is 50 up, so the place is 80,50, or
    // 80,150 if the edit had moved the piece by 100.
    const struct {
        std::string steps, movedAt, place;
    } ends[] = {{"REFCLOSE\nSave\n", "80,0", "(80, 50, 0)"},
                {"REFCLOSE\nSave\nU\nREFCLOSE\nSave\n", "80,0", "(80, 50, 0)"},
                {"MOVE\n80,0\n\n0,0\n0,100\nREFCLOSE\nSave\n", "80,100", "(80, 150, 0)"},
                {"REFCLOSE\nSave\nU\nU\nREFCLOSE\nSave\n", "20,0", "(80, 50, 0)"},
                {"ERASE\nFIRST\n\nREFCLOSE\nSave\n", "90,0", "(80, 50, 0)"},
                {"ERASE\nFIRST\n\nREFCLOSE\nSave\nU\nU\nU\nREFCLOSE\nSave\n", "20,0", "(80, 50, 0)"},
                {"REFCLOSE\nSave\nU\nBREAK\n55,0\nFirst\n60,0\n70,0\nREFCLOSE\nSave\n", "90,0", "(80, 50, 0)"}};
    int number = 0;
    for (const auto& [objects, cut, firstPiece] : cuts)
        for (const auto& [steps, movedAt, place] : ends) {
            SCOPED_TRACE(cut + steps);
            const std::string file = "C:\\piece" + std::to_string(++number) + ".dwg\n";
            draw(objects + "%box 0,400 3,403 \"\" 3\nZelCurveAnchorAttach\n0,401\n80,0\n");
            const Followers box{{"box", lastHandle()}};
            // FIRST is replaced only if it is written in capitals. The option "First" of BREAK,
            // which one of the endings contains too, stays as it is.
            script("SAVEAS\n" + file + "%close\n%new\n" + zoom + "XATTACH\n" + file + "0,0\nREFEDIT\n20,0\n20,0\n\n" +
                   cut + replaced(steps, "FIRST", firstPiece) + "%close\n%open " + file + zoom + "MOVE\n" + movedAt +
                   "\n\n0,0\n0,50");
            EXPECT_EQ(linesOf(box, "location", ""), "box  location " + place + "\n");
            script("%close");
        }
}

// The edge above the box is closer than the one along which it is anchored. In the polyline, this lies on the second
// piece.
TEST_F(Heirs, InAReferenceStayOnTheirEdgeOfACurveThatAloneIsCut) {
    // The gap from 90 to 80 is in the upper edge. The open polyline begins at 100,50, so its first
    // piece is only 10 long, and the second one contains the rest of the upper edge and the left
    // edge with the box.
    const std::string cut = "BREAK\n20,0\nFirst\n90,50\n80,50\n";
    int number = 0;
    for (const std::string curve : {"RECTANG\n0,0\n100,50\n", "PLINE\n100,50\n0,50\n0,0\n100,0\n\n"}) {
        SCOPED_TRACE(curve);
        // The box is anchored on the left edge at the height 45 and then set off by 7. So it is 7
        // from its own edge but only 5 from the upper one at 50, and a search for the closest edge
        // would choose wrongly.
        draw(curve + "%box 0,400 3,403 \"\" 3\nZelCurveAnchorAttach\n0,401\n0,45\n%esc\n%select last\n" +
             "ZelCurveAnchorSetPositionY\n0,45\n7\nCenter");
        const Followers box{{"box", lastHandle()}};
        // The handle of the curve is removed from the text, as the anchor may name another piece
        // after the edit than after the same cut in the file.
        const auto place = [&] {
            return std::regex_replace(linesOf(box, "anchor|location", ""), std::regex("curve \\w+"), "curve");
        };
        const std::string file = "C:\\corner" + std::to_string(++number) + ".dwg";
        script("SAVEAS\n" + file + "\n" + cut);
        const std::string expected = place();
        EXPECT_NE(expected.find("(7, 45, 0)"), std::string::npos) << expected;
        script("%close\n%new\nZOOM\nWindow\n-450,-450\n450,450\nXATTACH\n" + file + "\n0,0\nREFEDIT\nL\n20,0\n\n" +
               cut + "REFCLOSE\nSave\n%close\n%open " + file);
        EXPECT_EQ(changedLines(expected, place()), "");
        script("%close");
    }
}

// The last box is anchored to one on a node, and brings this, the layout curve and the circle into the edit.
TEST_F(Heirs, InAReferenceKeepTheirDirectionOnALayoutCurveThatIsEdited) {
    // The cut removes the eighth of the circle on each side of 100,0, where the circle starts: 50
    // + 50 * cos 45° = 85.35533906. So the remaining arc has another start than the circle, from
    // which distances along it are measured.
    const std::string box = "%box 0,400 3,403 \"\" 3\n", attach = "ZelNodeAnchorAttach\n0,401\n",
                      cut = "BREAK\n50,-50\nFirst\n85.35533906,-35.35533906\n85.35533906,35.35533906\n";
    // The nodes are at a quarter and at half of the circumference, at 50,50 and 0,0. The box on
    // the first one is the one whose place and direction are compared.
    draw("CIRCLE\n50,0\n50\nZelLayoutCurveAdd\n100,0\nManual\n2\n78.5398163397448\n157.07963267949\n%esc\n" + box +
         attach + "50,50\n%esc\n");
    const Followers outside{{"box", lastHandle()}};
    const auto place = [&] { return linesOf(outside, "anchor|location|rotation", ""); };
    script(box + attach + "0,0\n%esc\n" + box +
           "%select last\nZelObjectAnchorAttach\n%pick last-1 1.5,0\nSAVEAS\nC:\\layout.dwg\n" + cut);
    const std::string expected = place();
    // The pick at 3,403 hits the last box, which is still where it was drawn. The box at 50,50 is
    // not picked, yet it has to end up as it did when the file itself was cut.
    script("%close\n%new\nZOOM\nWindow\n-450,-450\n450,450\nXATTACH\nC:\\layout.dwg\n0,0\nREFEDIT\nL\n3,403\n\n" + cut +
           "REFCLOSE\nSave\n%close\n%open C:\\layout.dwg");
    EXPECT_EQ(changedLines(expected, place()), "");
}

// Each side of the line gets a reference of its own, and only the first one is the former reference.
TEST_F(Heirs, FollowTheirObjectInADividedReference) {
    // The block has two narrow rectangles with a space between them. In the reference at 200,0
    // they cover 200 to 220 and 280 to 300, so a line at x = 250 separates them without cutting
    // either.
    const std::string two =
                          "RECTANG\n0,0\n20,50\nRECTANG\n80,0\n100,50\n%block Unit last last-1\nINSERT\nUnit\n0,0\n"
                          "\n\nINSERT\nUnit\n200,0\n\n\n",
                      nested = two + "%block Floor last-1 last\nINSERT\nFloor\n0,-200\n\n\nINSERT\nFloor\n0,0\n\n\n";
    for (const std::string& blocks : {two, nested})
        for (const std::string line : {"250,-10\n250,70\n", "250,70\n250,-10\n"}) {
            SCOPED_TRACE(blocks + line);
            draw(blocks);
            const Followers tag = tagObjectInReference();
            const std::string before = linesOf(tag, "location|attribute", "");
            EXPECT_NE(before.find("Bath"), std::string::npos);
            script("ZelLineworkDivide\n200,20\n\n" + line);
            for (const char* const step : {"", "U\nREDO"}) {
                script(step);
                EXPECT_EQ(changedLines(before, linesOf(tag, "location|attribute", "")), "");
            }
            // This picks the reference that now contains the tagged rectangle. If the tag had
            // stayed with the other half, it would not move.
            script("MOVE\n300,20\n\n0,0\n0,100");
            EXPECT_NE(linesOf(tag, "location", "").find("(320, 120, 0)"), std::string::npos);
            expectTagToShowPresentObject(tag);
            script("%close");
        }
}

// A plain curve that was turned about its start begins where it did, as one does that was cut. If the start of an open
// curve is moved alone, what lies along the curve stays on it, as far from the other end.
TEST_F(Heirs, InAReferencePlaceWhatIsAnchoredToTurnedAndStretchedCurves) {
    int number = 0;
    for (const std::string curve : {"LINE\n0,0\n100,0\n\n", "RECTANG\n0,0\n100,50\n"})
        for (const std::string motion :
             {"ROTATE\n20,0\n\n0,0\n90\n", "MIRROR\n20,0\n\n0,0\n0,9\nYes\n",
              "STRETCH\nCrossing\n-5,-5\n5,5\n\n0,0\n-10,0\n", "STRETCH\nCrossing\n-5,-5\n5,5\n\n0,0\n0,-30\n"}) {
            SCOPED_TRACE(curve + motion);
            draw(curve + "%box 0,400 3,403 \"\" 3\nZelCurveAnchorAttach\n0,401\n20,0\n");
            const std::wstring box = lastHandle();
            const std::string file = "C:\\turned" + std::to_string(++number) + ".dwg";
            script("SAVEAS\n" + file + "\n" + motion);
            // The place after the motion in the file itself is the measure. The U that follows and
            // the new drawing lead back to the saved file, in which the motion has not happened.
            const XoGePoint3d turned = lowerCorner(box);
            script("U\n%close\n%new\nZOOM\nWindow\n-450,-450\n450,450\nXATTACH\n" + file +
                   "\n0,0\nREFEDIT\n20,0\n20,0\n\n" + motion + "REFCLOSE\nSave\n%close\n%open " + file);
            EXPECT_TRUE(lowerCorner(box).isEqualTo(turned));
            script("%close");
        }
}

// What hangs on the curve makes each motion as if it was in the edit, also what lies on the part that is cut off later.
// A circle that was turned still begins at the same quadrant, and a mirrored arc begins where it ended.
TEST_F(Heirs, InAReferenceFollowACurveThatAloneIsMovedAndCut) {
    // BREAK removes the lower half of the circle, from 0,0 to 100,0, so the arc is the upper half
    // and starts at 100,0 like the circle. On both, 50,50 is a quarter of the circumference from
    // the start. CURVE is replaced by the handle of the curve in the file or of its working copy.
    const std::string line = "LINE\n0,0\n100,0\n\n", rectangle = "RECTANG\n0,0\n100,50\n",
                      circle = "CIRCLE\n50,0\n50\n", arc = circle + "BREAK\n50,50\nFirst\n0,0\n100,0\n",
                      select = "%esc\n%select CURVE\n";
    const std::string cases[][2] = {
        {line,
         select + "MOVE\n0,0\n0,30\nBREAK\n%pick CURVE 5,30\nFirst\n40,30\n60,30\n" + select + "ROTATE\n0,0\n90\n"},
        {line, select + "SCALE\n0,0\n2\nBREAK\n%pick CURVE 5,0\nFirst\n40,0\n60,0\n"},
        {line, "BREAK\n%pick CURVE 5,0\nFirst\n40,0\n60,0\n" + select + "SCALE\n0,0\n2\n"},
        {rectangle, "BREAK\n%pick CURVE 5,0\nFirst\n60,0\n70,0\n" + select + "SCALE\n10,20\n0.5\n"},
        {rectangle, "BREAK\n%pick CURVE 5,0\nFirst\n60,0\n70,0\n" + select + "ROTATE\n10,20\n90\n"},
        {rectangle, select + "MIRROR\n0,100\n9,100\nYes\n-ZelPolygonConvert\n\n%pick CURVE 5,200\n\nYes\n\n"},
        {rectangle, select + "SCALE\n0,0\n2\n-ZelPolygonConvert\n\n%pick CURVE 5,0\n\nYes\n\n"},
        {circle, select + "ROTATE\n50,20\n90\nBREAK\n%pick CURVE 70,70\nFirst\n70,-30\n120,20\n"},
        {arc, select + "MIRROR\n50,0\n50,9\nYes\nBREAK\n%pick CURVE 90,30\nFirst\n20,40\n10,30\n"},
    };
    int number = 0;
    for (const auto& [object, change] : cases) {
        SCOPED_TRACE(object + change);
        const std::string file = "C:\\moved" + std::to_string(++number) + ".dwg";
        const std::wstring curve = draw(object);
        // The arc is drawn as a circle first, so its text begins with that of the circle, and this
        // is true for both.
        const bool isRound = object.starts_with(circle);
        const std::string end = isRound ? "50,50" : "80,0", distance = isRound ? "78.5398163397448" : "80";
        // `edited` is empty because hang() does not use it and this test writes its own picks.
        // Neither a tag nor a section is in the list.
        const Followers followers = hang({.objects = {},
                                          .at = end,
                                          .node = distance + " " + end,
                                          .edited = {},
                                          .followers = "reference layout node along curve"},
                                         curve);
        // The place of the reference is taken as such and not as a distance from the curve, which
        // would not show whether both had made the same motion.
        const auto places = [&] {
            const XoGePoint3d shown = lowerCorner(followers.at("reference"));
            return linesOf(followers, "location|rotation", "") +
                   xoToUtf8(xoFormat(L"shown at %.6f %.6f", shown.x, shown.y));
        };
        script("SAVEAS\n" + file + "\n" + replaced(change, "CURVE", xoToUtf8(curve)));
        const std::string expected = places();
        // This first reference to the file at 0,900 is never edited. It shows whether an end of
        // the edit that fails has changed the file after all.
        script("%close\n%new\nZOOM\nWindow\n-450,-450\n450,450\nXATTACH\n" + file + "\n0,900\n");
        const std::wstring other = lastHandle();
        const XoScriptLines looks = shown(L"lines", other);
        script("XATTACH\n" + file + "\n0,0\nREFEDIT\nL\n" + (isRound ? "90,30" : "5,0") + "\n\n%esc");
        // Two references come before the working copies here, hence the 2. The point in the
        // argument does not matter, only its one line break, so it serves for the circle too. COPY
        // then brings a reference to the file into the edit of this same file.
        script(replaced(change, "CURVE", xoToUtf8(workingCopy("5,0\n", 2))) + "%select " + xoToUtf8(other) +
               "\nCOPY\n0,0\n0,900\n");
        EXPECT_FALSE(tryScript("REFCLOSE\nSave"));  // A file can't contain itself, so the edit goes on.
        EXPECT_EQ(shown(L"lines", other), looks);
        // The copied reference was added last, so L picks it. Without it, the edit can be saved.
        script("ERASE\nL\n\nREFCLOSE\nSave\n%close\n%open " + file);
        EXPECT_EQ(changedLines(expected, places()), "");
        script("%close");
    }
}

// The tag belongs to the drawing that shows the file with the room, and so does its text "Bath". During the edit it
// hangs on the working copy.
TEST_F(Heirs, FollowTheWorkingCopyOfTheirObjectDuringAnEdit) {
    // The window contains the room and also the tag at 20,70. With COPY, there is a second tag,
    // which is the last object and gets the text "Hall".
    const std::string room = "Window\n-5,-5\n105,100\n\n0,0\n0,200\n", move = "MOVE\n" + room, start = "(20, 70, 0)",
                      moved = "(20, 270, 0)";
    // `place` is for the tag "Bath" and `copy` for the tag "Hall", which is empty where there is
    // none. Each U takes back one command: after Save, the first resumes the edit and the second
    // takes back the move.
    const struct {
        std::string steps, place, copy;
    } cases[] = {
        {move, moved, ""},
        {move + "REFCLOSE\nSave\n", moved, ""},
        {move + "REFCLOSE\nDiscard\n", start, ""},
        {move + "REFCLOSE\nDiscard\nU\n", moved, ""},
        {move + "REFCLOSE\nSave\nU\nU\nREFCLOSE\nSave\n", start, ""},
        {move + "REFCLOSE\nSave\nU\nU\nREFCLOSE\nDiscard\n", moved, ""},  // Undo doesn't change the file.
        {move + "SAVEAS\nC:\\plan.dwg\n%close\n%open C:\\plan.dwg\nREFCLOSE\nSave\n", moved, ""},
        {move + "SAVEAS\nC:\\plan.dwg\n%close\n%new\nINSERT\nC:\\plan.dwg\n0,0\n\n\nEXPLODE\nL\n\n", start, ""},
        {move + "SAVEAS\nC:\\plan.dwg\n%close\n%new\nXATTACH\nC:\\plan.dwg\n0,0\nXREF\nBind\nplan\nEXPLODE\nL\n\n",
         start, ""},
        {"COPY\n" + room + "%select last\n%answer ZelUiWshtEditScheduleData ok Room:Use=Hall\nZelPropertyDataEdit\n",
         start, moved},
    };
    int count = 0;
    for (const auto& [steps, place, copy] : cases) {
        SCOPED_TRACE(steps);
        const std::string number = std::to_string(++count), rooms = "C:\\rooms" + number + ".dwg\n";
        script("%new\nRECTANG\n0,0\n100,50\nSAVEAS\n" + rooms + "%close");
        draw("XATTACH\n" + rooms + "0,0\n");
        // The number is added to the word "plan" in the steps. That changes both the file name and
        // the name of the reference that Bind asks for, so they still match.
        script(
            "%answer ZelToolScheduleTagGetValue ok symbol=RoomTag constrained=yes edit=no\nZelScheduleTag\n0,10\n20,70"
            "\n\n%select last\n%answer ZelUiWshtEditScheduleData ok Room:Use=Bath\nZelPropertyDataEdit\nREFEDIT\n0,10"
            "\n\n" +
            replaced(steps, "plan", "plan" + number));
        // The tag is found by its text, because inserting or binding a drawing and exploding it
        // can give it another handle.
        std::map<std::string, std::string> places;  // by the text of the tag
        for (const std::wstring& summary : shown(L"objects")) {
            // The name is empty here, as no line needs one. That works because nothing is left
            // out: in an empty `leftOut` there is no word boundary to match. Objects without these
            // lines give an empty text and are skipped below.
            const std::string text =
                linesOf({{"", summary.substr(0, summary.find(L' '))}}, "location|attribute ROOM:USE", "");
            std::smatch use, location;
            if (std::regex_search(text, use, std::regex("ROOM:USE \"(\\w+)\"")) &&
                std::regex_search(text, location, std::regex("location (.*)")))
                places[use[1]] = location[1];
        }
        // For a text that no tag shows, the map returns an empty string. That fails for "Bath" and
        // is what the cases without a copy expect for "Hall".
        EXPECT_EQ(places["Bath"], place);
        EXPECT_EQ(places["Hall"], copy);
        script("%close");
    }
}
