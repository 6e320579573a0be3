// What commands prepare for new objects, such as layers and styles, enters the drawing only together with an object.
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MvBlockDef.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/DrawingHeader.h"
#include "host/db/Object.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/HostTest.h"

namespace {

// Compares the drawing before and after a cancelled command by undo depth, number of objects and
// modified flag.
class Cancelling : public HostTest {
protected:
    struct Contents {
        int undoSteps, objects;
        bool isModified;
        bool operator==(const Contents&) const = default;
    };
    Contents contents() const {
        int objects = 0;
        // The base class matches every kind of object, so layers, styles and dictionaries count as
        // well as entities.
        database()->forEachObject(XoDbObject::desc(), [&](XoDbObjectId) { ++objects; });
        return {database()->journal()->undoDepth(), objects, database()->isModified()};
    }
    // Cancels twice, so that a question still open after the first cancel is ended by the second.
    void cancelAfter(const std::wstring& typed) {
        session().type(typed);
        session().feed(XoEdInputToken::cancel());
        session().feed(XoEdInputToken::cancel());
        run();
    }
    template <class Dictionary, class Definition>
    void define() {
        auto* const definition = new Definition;
        // A failed assertion leaves only this function, not the test that called it.
        ASSERT_EQ(Dictionary(database()).add(L"Sample", definition), Volo::ErrorStatus::Ok);
        definition->close();
    }
};

}  // namespace

TEST_F(Cancelling, LeavesNothingAtAnyQuestion) {
    define<ZelDbMvBlockDefDictionary, ZelDbMvBlockDef>();
    define<ZelDbMaskBlockDefDictionary, ZelDbMaskBlockDef>();
    // The line gives the commands something to pick: the answers 10,0 lie on it.
    run(L"LINE 0,0 50,0\n\n");
    // Cleared after the preparations, since a flag that is already set could not show a change.
    database()->setModified(false);
    const struct {
        const wchar_t* command;
        std::vector<std::wstring> answers;
    } cases[] = {
        {L"ZelPolygonAdd", {L"0,9", L"9,9", L"9,20"}},
        {L"ZelPolygonToolToPline", {}},
        {L"-ZelPolygonConvert", {L""}},
        {L"ZelLayoutCurveAdd", {L"10,0"}},
        {L"ZelLayoutGridAdd", {L"0,0"}},
        {L"-ZelLayoutGridAdd", {L"", L"", L""}},
        {L"ZelCustomLayoutGridAdd", {}},
        {L"ZelGridVolumeAdd", {L"0,0"}},
        {L"ZelMvBlockAdd", {}},
        {L"ZelMaskAdd", {}},
        {L"ZelMaskAnchorAdd", {L"10,0"}},
        {L"ZelEntRefAdd", {L"10,0", L"10,0", L"5,5"}},
        {L"ZelConstructionLine", {L"10,0"}},
    };
    for (const auto& c : cases) {
        std::wstring typed = std::wstring(c.command) + L"\n";
        // Each pass cancels one question later than the one before. ZelPolygonAdd has three
        // answers, so it is cancelled four times: at its first question and after each answer. The
        // last pass has no answer left to append.
        for (size_t given = 0; given <= c.answers.size(); ++given) {
            const Contents before = contents();
            cancelAfter(typed);
            EXPECT_TRUE(contents() == before) << xoToUtf8(typed);
            if (given < c.answers.size())
                typed += c.answers[given] + L"\n";
        }
    }
}

TEST_F(Cancelling, TemporaryObjectsLeaveNoStep) {
    // Undo takes back the only segment before Enter ends the command.
    run(L"LINE 0,0 9,9 Undo \n");
    EXPECT_EQ(contents().undoSteps, 0);
}

TEST_F(Cancelling, KeepsWhatTheUserChangedMeanwhile) {
    const Contents before = contents();
    // The apostrophe runs ZOOM inside the command that is then cancelled.
    cancelAfter(L"ZelPolygonAdd 'ZOOM 100\n0,0 9,0 ");
    EXPECT_TRUE(contents() == before) << "A view is no change.";
    cancelAfter(L"ZelPolygonAdd 0,0 'SETVAR ATTMODE 2\n9,0 ");
    // The variable was set by the user during the command, so cancelling must not take it back
    // with the command's own preparations.
    EXPECT_EQ(database()->header().integer(XoDbSetting::AttributeMode), 2);
}
