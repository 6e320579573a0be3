// Commands that may not start, and what documents put away when the user leaves them.
#include "app/documents/CoreDocumentData.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/ge/Tolerance.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

TEST_F(HostTest, DrawingsMayBarTheProductsCommands) {
    int fillets = 0;
    session().defineCommand(L"ZELFILLET", 0, [&] { ++fillets; });
    zelBaseDatabaseData(zelBaseSession(), database())->productCommandsBarred = true;
    run(L"ZELFILLET\nzelfillet\n");
    EXPECT_EQ(fillets, 0);
    EXPECT_EQ(session().events().linesOf({L"commandWillStart"}).size(), 0u);
    run(L"LINE 0,0 1,1\n\n");
    EXPECT_EQ(session().events().linesOf({L"commandWillStart"}).size(), 1u);
    EXPECT_EQ(xoapDocManager()->lockDocument(document(), XoApLock::Write, L"#PARTIALREGEN"), ErrorStatus::Ok);
    xoapDocManager()->unlockDocument(document());
}

TEST_F(HostTest, ViewsOfDocumentsArePutAwayWhileTheUserIsElsewhere) {
    XoApDocument* const first = document();
    ZelDocumentDataZelCore& data = *ZelDocumentDataZelCore::of(first);
    XoApDocument* const second = session().newDocument(true);
    EXPECT_EQ(data.savedViewState.database, first->database());
    EXPECT_NEAR(XoGeContext::gTol.equalPoint, 2.54e-7, 1e-12) << "in millimetres";
    xoapDocManager()->activateDocument(first);
    EXPECT_EQ(data.savedViewState.database, nullptr);
    EXPECT_NE(ZelDocumentDataZelCore::of(second)->savedViewState.database, nullptr);
    session().closeDocument(second);
    EXPECT_EQ(document(), first);
}
