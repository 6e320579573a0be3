// LISP functions for menus and scripts, and the default annotation scale of new drawings.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "host/db/Database.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/ed/Lisp.h"
#include "tests/support/HostTest.h"
#include "util/documents/LispSymbols.h"

namespace {

// Reads the annotation scale of drawings before and after the core services have handled them as
// pending.
class Documents : public HostTest {
protected:
    static std::wstring scaleOf(XoApDocument* document) { return document->database()->cannoscale()->name(); }
    // Creates a drawing and has its default scale applied.
    std::wstring scaleOfNew(bool isMetric) {
        XoApDocument* made = session().newDocument(isMetric);
        // Must come before run(), during which the pending database is handled and dropped from
        // the list.
        zelCoreServices()->addPendingDatabase(made->database());
        run();
        EXPECT_FALSE(zelCoreServices()->isPendingDatabase(made->database()));
        return scaleOf(made);
    }
};

}  // namespace

TEST_F(Documents, NewDrawingsGetTheDefaultScale) {
    // This drawing was never added as pending, so it keeps the scale it was created with.
    EXPECT_EQ(scaleOf(session().newDocument()), L"1:1") << "not requested";
    EXPECT_EQ(scaleOfNew(false), L"1/8\" = 1'-0\"");
    EXPECT_EQ(scaleOfNew(true), L"1:100");
    // Changes only the imperial default: the next imperial drawing gets 1:20, while a metric one
    // still gets 1:100.
    zelBaseAppSettings()->setText(L"Defaults\\ZelBase80\\DwgSetup\\Imperial", L"DefaultScaleName", L"1:20");
    EXPECT_EQ(scaleOfNew(false), L"1:20");
    EXPECT_EQ(scaleOfNew(true), L"1:100");
}

// A drawing opened from DXF is taken off the pending list without getting a default scale. The
// extension is in capitals, so it has to be recognized regardless of case.
TEST_F(Documents, DxfFilesKeepTheirScale) {
    ASSERT_EQ(database()->dxfOut(L"C:\\a.DXF"), Volo::ErrorStatus::Ok);
    XoApDocument* opened = session().openDocument(L"C:\\a.DXF");
    ASSERT_NE(opened, nullptr);
    zelCoreServices()->addPendingDatabase(opened->database());
    run();
    EXPECT_EQ(scaleOf(opened), L"1:1");
    EXPECT_FALSE(zelCoreServices()->isPendingDatabase(opened->database()));
}

TEST_F(Documents, ScriptsCanGetTheDisplayConfiguration) {
    run(L"(princ (ZelDisplayConfigCurrent))\n");
    // The name is the last element of the printed list, hence the closing bracket in the text
    // searched for.
    EXPECT_NE(output().find(L"\"Standard\")"), std::wstring::npos);
    run(L"(setq config (ZelDisplayConfigCurrent))\n");
    resbuf* values = nullptr;
    ASSERT_EQ(xoedGetSym(L"config", &values), XoResult::Normal);
    const XoResbufPtr list(values);
    std::vector<int> types;
    for (const resbuf* value = values; value; value = value->next)
        types.push_back(value->type);
    // The result is a flat chain: an entity name and a text between the two list markers.
    EXPECT_EQ(types, (std::vector<int>{XoRb::ListBegin, XoRb::EntityName, XoRb::Text, XoRb::ListEnd}));
}

TEST_F(Documents, ScriptsCanRecomputeProductObjects) {
    // Gives the drawing an object that a recomputation can change.
    ASSERT_EQ(Zel::appendToCurrentSpace(new ZelDbMassElem), Volo::ErrorStatus::Ok);
    const auto changes = [&](const std::wstring& arguments) {
        // Resets the modified state, so that only the expression run next can set it.
        document()->clearDbmod();
        run(L"(pux_endcheckin_message" + arguments + L")\n");
        return document()->isModified();
    };
    // None of these starts a recomputation: a number that is no suitable id, the id of the model
    // space, no argument, and a text.
    for (const std::wstring& arguments :
         {std::wstring(L" 12345"), L" " + std::to_wstring(database()->modelSpaceId().value()), std::wstring(L""),
          std::wstring(L" \"text\"")})
        EXPECT_FALSE(changes(arguments));
    // The id of the block table is the one argument here that is accepted.
    EXPECT_TRUE(changes(L" " + std::to_wstring(database()->tableId(XoDbTable::Blocks).value())));
}
