/*
 * Runs ZelPurgeZelData with typed answers and checks its message, the mass elements left and
 * whether the drawing still counts as a product drawing. The fixture's constructor first puts a
 * mass element and a plain line into the drawing, so there is one solid to lose. A second purger
 * that registers itself beside the others lets a test dictate the statuses the command has to
 * react to. Further tests take the purge back with U and try a drawing that has an external
 * reference.
 */
#include "base/display/DisplayManager.h"
#include "base/entity/MassElem.h"
#include "base/purge/Purger.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandStack.h"
#include "host/ed/commands/HostCommands.h"
#include "tests/support/AskingTest.h"

using Volo::ErrorStatus;

namespace {

// A purger of another library that returns what a test has set.
struct OtherPurger : ZelPurger {
    // The manager gets a bare pointer to this object, so the destructor has to remove it again.
    // Otherwise the manager would keep a dangling pointer after the test.
    OtherPurger() { zelBasePurgerManager()->add(this); }
    ~OtherPurger() override { zelBasePurgerManager()->remove(this); }
    ErrorStatus check(XoDbDatabase*, const XoDbObjectIdArray&, bool) override { return checked; }
    ErrorStatus purge(XoDbDatabase*, const XoDbObjectIdArray&, bool) override { return purged; }
    bool isAvailable() override { return available; }
    void collect(XoDbDatabase*, XoDbObjectIdArray&) override {}
    ErrorStatus checked = ErrorStatus::Ok, purged = ErrorStatus::Ok;
    bool available = true;
};

class PurgeCommand : public AskingTest {
protected:
    PurgeCommand() {
        xoedAddToCurrentSpace(std::make_unique<ZelDbMassElem>());
        run(L"LINE 0,0 10,0\n\n");
        output();
    }
    int solids(const XoDbDatabase* db) {
        int count = 0;
        db->forEachObject(ZelDbMassElem::desc(), [&](XoDbObjectId) { ++count; });
        return count;
    }
};

}  // namespace

TEST_F(PurgeCommand, PurgesAllDataOrNothing) {
    OtherPurger other;
    // The rows follow how far the command gets: not available, stopped by the check, declined by
    // the user, and failed in the purge itself. The first three type no answer, as the command
    // ends before its question.
    const struct {
        const wchar_t *typed, *said;
        ErrorStatus checked, purged;
        bool available;
    } refused[] = {
        {L"", L"a part of the product that is needed", ErrorStatus::Ok, ErrorStatus::Ok, false},
        {L"", L"finish the edit of objects", ErrorStatus::NotDone, ErrorStatus::Ok, true},
        {L"", L"There is nothing to take out", ErrorStatus::NotApplicable, ErrorStatus::Ok, true},
        {L"No\n", L"\nNothing was taken out.", ErrorStatus::Ok, ErrorStatus::Ok, true},
        {L"Yes\n", L"\nNothing was taken out.", ErrorStatus::Ok, ErrorStatus::OnLockedLayer, true},
    };
    // The rows share one drawing, so a solid lost in an earlier row would show as well. The last
    // row matters most: the user has agreed, one purger fails, and the solid must still be there.
    for (const auto& c : refused) {
        other.checked = c.checked, other.purged = c.purged, other.available = c.available;
        run(std::wstring(L"ZelPurgeZelData\n") + c.typed);
        EXPECT_TRUE(said(c.said)) << xoToUtf8(c.said);
        EXPECT_EQ(solids(database()), 1) << xoToUtf8(c.said);
    }
    // This status ends the command without a word. Both "Nothing was taken out." and "was taken
    // out of the drawing" contain the text that is searched for, so its absence excludes both.
    other.checked = ErrorStatus::LockFailed;
    run(L"ZelPurgeZelData\n");
    EXPECT_FALSE(said(L"taken out")) << "no message";

    other.checked = other.purged = ErrorStatus::Ok;
    run(L"ZelPurgeZelData\nYes\n");
    EXPECT_TRUE(said(L"was taken out of the drawing"));
    EXPECT_EQ(solids(database()), 0);
    EXPECT_FALSE(Zel::isProductDrawing(database()));
    // Reading the saved file into a database of its own shows that the result holds on disk too,
    // not just in the open drawing.
    const std::wstring path = session().home() + L"/plain.dwg";
    ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
    XoDbDatabase saved({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(saved.readDwgFile(path.c_str()), ErrorStatus::Ok);
    EXPECT_FALSE(Zel::isProductDrawing(&saved));
}

TEST_F(PurgeCommand, UndoRestoresPurgedData) {
    run(L"ZelPurgeZelData\nYes\nU\n");
    EXPECT_EQ(solids(database()), 1);
    EXPECT_TRUE(Zel::isProductDrawing(database()));
}

TEST_F(PurgeCommand, UndoRestoresPurgedDisplayDataThatWasCreatedAgain) {
    ZelDisplayManager& display = *zelBaseDisplayManager(zelBaseSession(), database());
    // Identity is compared here, not content. After the purge the manager returns a configuration
    // with another id, and a single U must bring back the former one.
    const XoDbObjectId purged = display.currentConfiguration();
    run(L"ZelPurgeZelData\nYes\n");
    EXPECT_NE(display.currentConfiguration(), purged);
    run(L"U\n");
    EXPECT_EQ(display.currentConfiguration(), purged);
}

TEST_F(PurgeCommand, RejectsDrawingsWithExternalReferences) {
    // The fixture's drawing becomes the referenced file, and the command then runs in a new
    // drawing that attaches it.
    const std::wstring path = session().home() + L"/other.dwg";
    ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
    session().newDocument();
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"", reference), ErrorStatus::Ok);
    output();
    run(L"ZelPurgeZelData\n");
    EXPECT_TRUE(said(L"detach or bind the external references first"));
}
