/*
 * Sets system variables through the functions and through the dictionary and checks that both
 * reach the same value. A change sends a notice before and after it, while a refused one sends
 * none. Some values belong to a document and others to the whole session, which shows when another
 * document becomes current.
 */
#include "host/ed/Variables.h"

#include "tests/support/HostTest.h"

namespace {

resbuf shortValue(int16_t number) {
    resbuf value;
    value.type = XoRb::Short;
    value.int16 = number;
    return value;
}

class Variables : public HostTest {};

TEST_F(Variables, FunctionsAndDictionaryShareValues) {
    XoRxVariablesDictionary& dictionary = *XoRxVariablesDictionary::theDictionary();
    const resbuf two = shortValue(2), three = shortValue(3);
    events();
    // Names are found whatever their case, and notices give them in capitals.
    EXPECT_EQ(dictionary.find(L"zelpsdvisibility")->setValue(&two), Volo::ErrorStatus::Ok);
    resbuf read;
    EXPECT_EQ(xoedGetVar(L"ZelPsdVisibility", &read), XoResult::Normal);
    EXPECT_EQ(read.int16, 2);
    EXPECT_EQ(joined(events()), "sysVarWillChange ZELPSDVISIBILITY\nsysVarChanged ZELPSDVISIBILITY 1\n");

    EXPECT_EQ(xoedSetVar(L"ZELPSDVISIBILITY", &three), XoResult::Normal);
    EXPECT_EQ(dictionary.getInt16(L"ZELPSDVISIBILITY"), 3);
}

TEST_F(Variables, AreStoredPerDocumentOrSession) {
    const resbuf one = shortValue(1);
    XoApDocument* const first = document();
    session().newDocument();
    XoRxVariablesDictionary& dictionary = *XoRxVariablesDictionary::theDictionary();
    // With an owner, the value is set in that document, not in the current one.
    dictionary.find(L"ZELOBJECTISOLATEMODE")->setValue(&one, first->database());
    // Set while the second document is current, and still 1 in the first: this value belongs to
    // the session.
    dictionary.find(L"ORTHOMODE")->setValue(&one);
    EXPECT_EQ(dictionary.getInt16(L"ZELOBJECTISOLATEMODE"), 0);
    xoapDocManager()->activateDocument(first);
    EXPECT_EQ(dictionary.getInt16(L"ZELOBJECTISOLATEMODE"), 1);
    EXPECT_EQ(dictionary.getInt16(L"ORTHOMODE"), 1);
}

TEST_F(Variables, RefuseInvalidValues) {
    resbuf text;
    text.type = XoRb::Text;
    const resbuf number = shortValue(1);
    // Covers an unknown name, text for a numeric variable, and CMDACTIVE, which can be read but
    // not set even with a value of the right type.
    const struct {
        const wchar_t* name;
        const resbuf* value;
    } cases[] = {{L"NOSUCHVARIABLE", &number}, {L"ORTHOMODE", &text}, {L"CMDACTIVE", &number}, {L"TILEMODE", &text}};
    events();
    for (const auto& c : cases)
        EXPECT_EQ(xoedSetVar(c.name, c.value), XoResult::Error) << xoToUtf8(c.name);
    EXPECT_EQ(joined(events()), "");
}

}  // namespace
