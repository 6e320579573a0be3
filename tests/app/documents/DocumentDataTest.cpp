// The data kept for each document, and the document state that it records.
#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/UiContext.h"
#include "host/rx/SystemRegistry.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

namespace {

using Registry = ZelDocumentDataMgrDictionary;

// Looks at the packets that the registered managers hold for the open documents.
class DocumentData : public HostTest {
protected:
    static XoArray<ZelDocumentData*> packets(const wchar_t* appName) {
        XoArray<ZelDocumentData*> found;
        // The name must be that of a registered manager, since find returns null for others.
        Registry::find(appName)->getAll(found);
        return found;
    }
};

}  // namespace

TEST_F(DocumentData, EveryManagerHasOnePacketForEachDocument) {
    XoApDocument* const first = document();
    // The first document is already open, so registering has to create its packet at once; the
    // second gets one when it is created.
    ASSERT_EQ(Registry::registerManager(L"Test", ZelDocumentData::desc()), ErrorStatus::Ok);
    EXPECT_EQ(Registry::registerManager(L"Test", ZelDocumentData::desc()), ErrorStatus::InvalidInput);
    XoApDocument* const second = session().newDocument();
    // Must not add another packet, as the count of two below confirms.
    Registry::find(L"Test")->createPacket(second);  // already has one
    for (const wchar_t* appName : {L"ZelCore80", L"Test"}) {
        ASSERT_EQ(packets(appName).length(), 2);
        EXPECT_EQ(packets(appName)[0]->document(), first);
        EXPECT_EQ(packets(appName)[1]->document(), second);
    }
    // Closing a document removes its packet from every manager checked here, not only from the one
    // registered last.
    session().closeDocument(first);
    for (const wchar_t* appName : {L"ZelCore80", L"Test"}) {
        ASSERT_EQ(packets(appName).length(), 1);
        EXPECT_EQ(packets(appName)[0]->document(), second);
    }
    EXPECT_EQ(Registry::unregisterManager(L"Test"), ErrorStatus::Ok);
    EXPECT_EQ(Registry::find(L"Test"), nullptr);
    // Removing one manager leaves the dictionary itself in the system registry.
    EXPECT_NE(xorxSystemRegistry()->at(Registry::kRegistryKey), nullptr);
}

// Covers two failures: a class that yields no packet at all, and one that yields an object of
// another type. Both leave the manager registered but empty.
TEST_F(DocumentData, PrintsAnErrorIfAClassCreatesNoPacket) {
    const struct {
        XoRxClass* packetClass;
        const wchar_t* message;
    } cases[] = {
        {XoRxObject::desc(), L"\nERROR: Could not create ZelDocumentData packet!"},
        {ZelDatabaseDataZelCore::desc(), L"\nERROR: ZelDocumentData not of correct type!"},
    };
    for (const auto& c : cases) {
        Registry::registerManager(L"Test", c.packetClass);
        EXPECT_EQ(output(), c.message);
        EXPECT_TRUE(packets(L"Test").isEmpty());
        // Frees the name for the next case.
        Registry::unregisterManager(L"Test");
    }
}

TEST_F(DocumentData, RemembersAnswersToPrompts) {
    ZelDocumentDataZelCore& data = *ZelDocumentDataZelCore::current();
    session().type(L"LINE 0,0 10,0 10,10 Undo ");
    // Looks at the state while LINE is still waiting for a point. Answering a prompt with Undo
    // sets isUndoing but not undoInProgress, which is kept apart.
    session().check([&] { EXPECT_TRUE(data.isUndoing() && !data.undoInProgress); });
    // A point as the next answer ends the undo state.
    run(L"5,5 \n");
    EXPECT_FALSE(data.isUndoing());

    session().type(L"UCS OB ");
    session().check([&] { EXPECT_TRUE(data.ucsKeywordPicked); });
    run();
    EXPECT_FALSE(data.ucsKeywordPicked);

    // LINE left two segments, 0,0 to 10,0 and from there to 5,5, as Undo took back the one to
    // 10,10. L picks just the last one, hence one id.
    run(L"ERASE L \n");
    XoDbObjectIdArray ids;
    data.getLastSelection(ids);
    EXPECT_EQ(ids.length(), 1);

    // Without a render point the call fails and must leave its argument as it was.
    XoGePoint3d untouched(1, 2, 3);
    EXPECT_FALSE(data.getRenderPoint(untouched));
    EXPECT_EQ(untouched.y, 2);
}

TEST_F(DocumentData, MenuShowsWhetherLayerKeysAreOverridden) {
    const auto shown = [] { return xoedMenuItemState(L"GPLV.ZELID_OverridesOnOff"); };
    // The menu state is brought up to date when a command runs; ZOOM serves as one that changes no
    // layer keys.
    run(L"ZOOM E ");
    EXPECT_EQ(shown(), XoEdMenuItemState::Checked) << "as in the layer key file";

    ZelDict styles(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), database());
    auto* style = new ZelDbLayerKeyStyle;
    // The style must have the name from the drawing's setup values, or it would not be the one
    // consulted.
    ASSERT_EQ(styles.add(Zel::setupValues(database()).layerKeyStyle.c_str(), style), ErrorStatus::Ok);
    style->setOverridesOn(false);
    style->close();
    run(L"ZOOM E ");
    EXPECT_EQ(shown(), XoEdMenuItemState::Enabled);

    ZelDatabaseDataZelBase& base = *zelBaseDatabaseData(zelBaseSession(), database());
    // While product commands are barred, the item is not updated, so the greyed state set by hand
    // must outlast the next command.
    base.productCommandsBarred = true;
    xoedMenuCmd(L"GPLV.ZELID_OverridesOnOff=~");
    run(L"ZOOM E ");
    EXPECT_EQ(shown(), XoEdMenuItemState::Greyed) << "not updated";
}

// Uses a database without a document, which still has core data of its own.
TEST_F(DocumentData, DeletedDrawingIsNoLongerPending) {
    XoDbDatabase* side = new XoDbDatabase({.withoutDocument = true});
    ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(side);
    ASSERT_NE(data, nullptr);
    EXPECT_EQ(data->addVisualStyleWatch(XoDbObjectId(), true), ErrorStatus::InvalidInput);
    EXPECT_EQ(data->addVisualStyleWatch(side->modelSpaceId(), true), ErrorStatus::Ok);
    // The id alone decides what counts as a duplicate; the other flag makes no difference.
    EXPECT_EQ(data->addVisualStyleWatch(side->modelSpaceId(), false), ErrorStatus::AlreadyListed);
    EXPECT_EQ(data->removeVisualStyleWatch(side->modelSpaceId()), ErrorStatus::Ok);
    zelCoreServices()->addPendingDatabase(side);
    // Added twice on purpose: deleting the database must leave no entry behind, even after a
    // repeated request.
    zelCoreServices()->addPendingDatabase(side);
    delete side;
    EXPECT_FALSE(zelCoreServices()->isPendingDatabase(side));
}
