// System variables, LISP symbols and undo steps.
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Variables.h"
#include "host/ed/input/GetInput.h"
#include "tests/support/HostTest.h"
#include "util/documents/LispSymbols.h"
#include "util/documents/SysVarStack.h"
#include "util/documents/UndoController.h"

using Volo::ErrorStatus;

namespace {

int variable(const wchar_t* name) {
    int value = -99;
    Zelu::getSysVar(name, value);
    return value;
}

class Variables : public HostTest {
protected:
    XoApDocument* otherDocument() {
        XoApDocument* const users = document();
        XoApDocument* const other = session().newDocument();
        xoapDocManager()->activateDocument(users);
        return other;
    }
};

}  // namespace

TEST_F(Variables, AreRestoredAtTheEndOfAScope) {
    Zelu::setSysVar(L"OSMODE", 37);
    Zelu::setSysVar(L"CMDECHO", 1);
    {
        ZelSysVarStack stack;
        stack.push(L"OSMODE", 0);
        stack.push(L"osmode", 16384);
        stack.push(L"CMDECHO", 0);
        EXPECT_EQ(variable(L"OSMODE"), 16384);
        stack.remove(L"OsMode");  // names are case-sensitive here
        EXPECT_EQ(variable(L"OSMODE"), 16384);
        stack.remove(L"osmode");
        EXPECT_EQ(variable(L"OSMODE"), 0);
        stack.push(L"OSMODE", 1);
    }
    EXPECT_EQ(variable(L"OSMODE"), 37);
    EXPECT_EQ(variable(L"CMDECHO"), 1);

    output();
    {
        ZelSysVarStack stack;
        stack.push(L"NOSUCHVARIABLE", 1);
        EXPECT_NE(output().find(L"NOSUCHVARIABLE"), std::wstring::npos);
    }
    EXPECT_EQ(output(), L"");
}

// The user changes the value in another drawing while a command that has set it waits.
TEST_F(Variables, HaveTheirFormerValuesWhileAnotherDrawingIsActive) {
    XoApDocument *const own = document(), *const other = otherDocument();
    Zelu::setSysVar(L"OSMODE", 37);
    std::string seen;
    const auto look = [&] { seen += std::to_string(variable(L"OSMODE")) + " "; };
    session().defineCommand(L"PICKFACE", 0, [&] {
        ZelSysVarStack stack;
        stack.push(L"OSMODE", 0);
        std::wstring answer;
        xoedGetString(false, L"\nFace: ", answer);
        look();
    });
    const auto activate = [&](XoApDocument* document) {
        session().check([document] { xoapDocManager()->activateDocument(document); });
        session().check(look);
    };
    session().type(L"PICKFACE\n");
    activate(other);
    session().type(L"OSMODE 5\n");
    activate(own);
    session().type(L"answer\n");
    session().check(look);
    run();
    EXPECT_EQ(seen, "37 0 0 5 ");
}

TEST_F(Variables, KeepTheirTypes) {
    EXPECT_EQ(Zelu::setSysVar(L"OSMODE", -1), ErrorStatus::Ok);
    EXPECT_EQ(variable(L"OSMODE"), -1);
    EXPECT_EQ(Zelu::setSysVar(L"OSMODE", 40000), ErrorStatus::InvalidInput);
    ZelRmCString text = L"untouched";
    EXPECT_EQ(Zelu::getSysVar(L"OSMODE", text), ErrorStatus::InvalidInput);
    EXPECT_EQ(text, L"untouched");
}

TEST_F(Variables, CanBeReadAndSetInAnotherDrawing) {
    XoApDocument *const users = document(), *const other = otherDocument();
    XoDbDatabase side;
    EXPECT_EQ(Zelu::setSysVar(L"LWUNITS", 1, users->database()), ErrorStatus::Ok);
    EXPECT_EQ(Zelu::setSysVar(L"LWUNITS", 0, other->database()), ErrorStatus::Ok);
    EXPECT_EQ(Zelu::setSysVar(L"LWUNITS", 0, &side), ErrorStatus::InvalidInput);
    int value = -1;
    EXPECT_EQ(Zelu::getSysVar(L"LWUNITS", value, other->database()), ErrorStatus::Ok);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(variable(L"LWUNITS"), 1);
    EXPECT_EQ(document(), users);
    EXPECT_EQ(other->ownLockMode(), XoApLock::NotLocked);
}

TEST_F(Variables, SymbolsBelongToTheirDocument) {
    XoApDocument* const other = otherDocument();
    const wchar_t* const path = L"C:\\a \"b\"";
    EXPECT_EQ(Zelu::queueSetq(L"P", path, other->database()), ErrorStatus::Ok);
    run();
    xoapDocManager()->activateDocument(other);
    run();
    ZelRmCString text;
    EXPECT_EQ(Zelu::getLispSymbol(L"P", text, other->database()), ErrorStatus::Ok);
    EXPECT_EQ(text, path);
    int number = 0;
    EXPECT_EQ(Zelu::getLispSymbol(L"P", number, other->database()), ErrorStatus::InvalidInput);

    xoapDocManager()->activateDocument(xoapDocManager()->documents().front());
    EXPECT_EQ(Zelu::getLispSymbol(L"P", text), ErrorStatus::InvalidInput);
    EXPECT_EQ(Zelu::setLispSymbol(L"N", -2), ErrorStatus::Ok);
    EXPECT_EQ(Zelu::getLispSymbol(L"N", number), ErrorStatus::Ok);
    EXPECT_EQ(number, -2);
    XoDbDatabase side;
    EXPECT_EQ(Zelu::setLispSymbol(L"N", 2.5, &side), ErrorStatus::InvalidInput);
    EXPECT_EQ(Zelu::setRxVariable(L"NOSUCHVARIABLE", 1), ErrorStatus::InvalidInput);
}

TEST_F(Variables, UndoControllersCombineChangesIntoOneStep) {
    const auto countLines = [this] {
        int lines = 0;
        database()->forEachObject(XoDbLine::desc(), [&](XoDbObjectId) { ++lines; });
        return lines;
    };
    const auto draw = [this] {
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        auto* const line = new XoDbLine(XoGePoint3d(), XoGePoint3d(1, 0, 0));
        XoDbObjectId id;
        ASSERT_EQ(space->append(line, id), ErrorStatus::Ok);
        line->close();
    };
    {
        ZelUndoController outer(database());
        draw();
        {
            ZelUndoController inner(database());
            draw();
            EXPECT_TRUE(inner.end());
            EXPECT_FALSE(inner.end());
        }
        EXPECT_TRUE(outer.start() && outer.end() && outer.start());
        draw();
    }
    run(L"LINE 0,0 1,1 \nU\n");
    EXPECT_EQ(countLines(), 3);
    run(L"U\n");
    EXPECT_EQ(countLines(), 0);

    XoDbDatabase side;
    EXPECT_FALSE(ZelUndoController(&side).isStarted());

    ASSERT_EQ(xoapDocManager()->newDocument(true), ErrorStatus::Ok);
    XoApDocument* const closing = document();
    ZelUndoController cutOff(closing->database());
    ASSERT_TRUE(cutOff.isStarted());
    ASSERT_EQ(xoapDocManager()->closeDocument(closing), ErrorStatus::Ok);
    EXPECT_FALSE(cutOff.end());
    EXPECT_FALSE(cutOff.isStarted()) << "otherwise a new drawing at the same address would join the step";
}
