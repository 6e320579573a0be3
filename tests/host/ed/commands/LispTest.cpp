/*
 * Evaluates Lisp text, both typed and handed over by code, and checks what arrives in symbols,
 * output and notices. Symbols belong to a drawing, so a queued expression has to find its way back
 * to the drawing it was queued in. The last two tests build lists that grow with each round, to
 * reach the limits on nesting and on the size of the printed text.
 */
#include "host/ed/Lisp.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "system/text/Format.h"
#include "tests/support/HostTest.h"

namespace {

class Lisp : public HostTest {
protected:
    // An unbound symbol is no error: the call succeeds and the pointer stays null. The returned
    // pointer owns the buffer.
    XoResbufPtr symbol(const wchar_t* name) {
        resbuf* value = nullptr;
        EXPECT_EQ(xoedGetSym(name, &value), XoResult::Normal);
        return XoResbufPtr(value);
    }
};

TEST_F(Lisp, KeepsQuotesAndLongTexts) {
    run(L"(setq s \"C:\\\\a \\\"b\\\"\")\n(princ s)\n");
    EXPECT_NE(output().find(L"C:\\a \"b\""), std::wstring::npos);

    // The expression runs in the document that was current when it was queued.
    const std::wstring longText(600, L'x');
    XoApDocument* const first = document();
    tqs_queueexpr((L"(setq long \"" + longText + L"\")").c_str());
    session().newDocument();
    run();
    EXPECT_EQ(symbol(L"long"), nullptr);
    xoapDocManager()->activateDocument(first);
    // The symbol was set as long and is read as LONG, since names don't depend on case.
    ASSERT_NE(symbol(L"LONG"), nullptr);
    EXPECT_EQ(symbol(L"LONG")->text, longText);
}

TEST_F(Lisp, ConvertsValuesToResultBuffers) {
    // The smallest fitting type is chosen: 12 fits in 16 bits, -40000 does not and becomes Long. A
    // list is a chain that starts with ListBegin.
    const struct {
        const wchar_t* expression;
        int16_t type;
    } cases[] = {{L"(setq v 12)", XoRb::Short},
                 {L"(setq v -40000)", XoRb::Long},
                 {L"(setq v 1.5)", XoRb::Real},
                 {L"(setq v (list 1 2))", XoRb::ListBegin},
                 {L"(setq v '(a \"b\"))", XoRb::ListBegin}};
    for (const auto& c : cases) {
        EXPECT_TRUE(document()->lisp().evaluate(c.expression));
        EXPECT_EQ(symbol(L"v")->type, c.type) << xoToUtf8(c.expression);
    }
    EXPECT_EQ(symbol(L"unbound"), nullptr);
}

// Commands get a list of two numbers as a point.
TEST_F(Lisp, RunsCommands) {
    // An empty string acts as Enter and ends LINE. Each LINE draws one segment, so there are two
    // end points.
    run(L"(command \"_LINE\" '(1 2) (list 3 4.5) \"\" \"_LINE\" \"5,5\" \"6,6\" \"\")\n");
    std::string ends;
    database()->forEachObject(XoDbLine::desc(), [&](XoDbObjectId id) {
        const XoDbOpened<XoDbLine> line(id);
        ends += xoToUtf8(xoFormat(L"%g,%g ", line->endPoint().x, line->endPoint().y));
    });
    EXPECT_EQ(ends, "3,4.5 6,6 ");
}

TEST_F(Lisp, ReportsInvalidExpressions) {
    // Nesting this deep has to end in an error message and not exhaust the stack.
    const std::wstring deep = std::wstring(100000, L'(') + L"\n";
    for (const wchar_t* text : {L"(C:RENDER)\n", L"(setq 1 2)\n", L"(princ \"a\n", deep.c_str()}) {
        events();
        run(text);
        const std::string told = joined(events());
        EXPECT_NE(told.find("lispWillStart"), std::string::npos);
        EXPECT_NE(told.find("lispCancelled"), std::string::npos) << xoToUtf8(text).substr(0, 40);
        EXPECT_NE(output().find(L"; error: "), std::wstring::npos);
    }
    for (int i = 0; i < 1000; ++i)  // Each round nests the list one level deeper.
        document()->lisp().evaluate(L"(setq a (list a 1))");
    EXPECT_NE(output().find(L"nested too deeply"), std::wstring::npos);
}

// Each round doubles the text of the list, which itself stays small.
TEST_F(Lisp, LimitsWhatIsPrintedOfAList) {
    // Both elements are the same list, so 60 rounds add few cells, but written out the innermost
    // value would appear 2 to the power of 60 times.
    for (int i = 0; i < 60; ++i)
        ASSERT_TRUE(document()->lisp().evaluate(L"(setq a (list a a))"));
    output();
    EXPECT_TRUE(document()->lisp().evaluate(L"!a"));
    const std::wstring printed = output();
    EXPECT_TRUE(printed.ends_with(L"...\n"));
    EXPECT_LT(printed.size(), 200000u);
    // Passing the list to a command or to a result buffer would write it out in full as well, so
    // both must report failure.
    EXPECT_FALSE(document()->lisp().evaluate(L"(command a)"));
    resbuf* value = nullptr;
    EXPECT_EQ(xoedGetSym(L"a", &value), XoResult::Error);
}

}  // namespace
