// Commands that are refused, and views that are saved when the user switches documents.
#include "app/AppQpo.h"
#include "app/documents/CoreDocumentData.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/Tolerance.h"
#include "host/rx/DynamicLinker.h"
#include "tests/support/HostTest.h"

using Volo::ErrorStatus;

// Checks that a drawing or an application can refuse commands, and that a document keeps its view
// state while another one is active. A refusal is judged by its effects: the command body is not
// called and no start is logged, or WBLOCK prints a refusal in place of its question. The refusing
// application is a stub that exists only within its test.
TEST_F(HostTest, DrawingsCanBarProductCommands) {
    int fillets = 0;
    session().defineCommand(L"ZELFILLET", 0, [&] { ++fillets; });
    zelBaseDatabaseData(zelBaseSession(), database())->productCommandsBarred = true;
    run(L"ZELFILLET\nzelfillet\n");
    EXPECT_EQ(fillets, 0);
    EXPECT_EQ(session().events().linesOf({L"commandWillStart"}).size(), 0u);
    run(L"LINE 0,0 1,1\n\n");
    EXPECT_EQ(session().events().linesOf({L"commandWillStart"}).size(), 1u);
    // The bar covers only product commands, so a lock for this other name must still be granted.
    EXPECT_EQ(xoapDocManager()->lockDocument(document(), XoApLock::Write, L"#PARTIALREGEN"), ErrorStatus::Ok);
    xoapDocManager()->unlockDocument(document());
}

namespace {

void* library = nullptr;

class Refusing : public ZelAppQpo {
public:
    Refusing() : ZelAppQpo(this, L"Refusing80", &library, L"Refusing") {
        // No module is loaded for this application, so it sends itself the messages for loading
        // and, in the destructor, for unloading.
        Zel::dispatch(this, static_cast<int>(XoAppMessage::Init));
    }
    ~Refusing() override { Zel::dispatch(this, static_cast<int>(XoAppMessage::Unload)); }
    bool inplaceEditRequest(const ZelRmCString& command, bool editing) override {
        // Only WBLOCK is refused, and only during an edit, so the same command must ask its
        // question before and after.
        return editing && command == L"WBLOCK";
    }
};

}  // namespace

TEST_F(HostTest, ApplicationsCanRefuseCommandsDuringReferenceEdit) {
    const Refusing application;
    const auto outputOfWblock = [this] {
        run(L"WBLOCK\n");
        return output();
    };
    const std::wstring question = L"Write Block, name of the file";
    EXPECT_NE(outputOfWblock().find(question), std::wstring::npos);
    run(L"LINE 0,0 1,0 \n");
    XoDbObjectIdArray ids = XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds();
    XoDbObjectId transaction;
    XoDbIdMapping errors;
    // Checking out the line starts a reference edit without a referenced file; REFCLOSE D below
    // discards it.
    xoapLongTransactionManagerPtr()->checkOut(transaction, ids, database()->modelSpaceId(), errors);
    // Drops what was printed so far, so that the next text holds only the answer to WBLOCK.
    output();
    const std::wstring refusal = outputOfWblock();
    EXPECT_NE(refusal.find(L"WBLOCK cannot be used while a reference is being edited."), std::wstring::npos);
    EXPECT_EQ(refusal.find(question), std::wstring::npos);
    run(L"LINE 0,0 1,0 \nREFCLOSE D\n");
    EXPECT_NE(outputOfWblock().find(question), std::wstring::npos);
}

TEST_F(HostTest, ViewIsSavedWhileDocumentIsInactive) {
    XoApDocument* const first = document();
    // The data is fetched for the first document by name, because the new document becomes the
    // active one.
    ZelDocumentDataZelCore& data = *ZelDocumentDataZelCore::of(first);
    XoApDocument* const second = session().newDocument(true);
    EXPECT_EQ(data.savedViewState.database, first->database());
    EXPECT_NEAR(XoGeContext::gTol.equalPoint, 2.54e-6, 1e-12) << "in millimetres";
    xoapDocManager()->activateDocument(first);
    // The saved state belongs to the inactive document only: it is cleared for the first and now
    // set for the second.
    EXPECT_EQ(data.savedViewState.database, nullptr);
    EXPECT_NE(ZelDocumentDataZelCore::of(second)->savedViewState.database, nullptr);
    session().closeDocument(second);
    EXPECT_EQ(document(), first);
}
