/*
 * Runs the keyword dialogue for managing mask definitions and compares the dictionary afterwards
 * with a line of text. One test types whole sessions into the command, the other drives an editor
 * class of its own that can rename. Both build the same kind of dictionary on the database under
 * test, so what the dialogue writes is what the text shows.
 */
#include "ui/definitions/ScrStyle.h"

#include "base/profiles/ProfileDef.h"
#include "host/db/DrawingHeader.h"
#include "tests/support/MaskTest.h"

namespace {

// Editing a definition asks for its new name.
class RenamingEditor : public ZelUiScrStyle {
public:
    RenamingEditor() : ZelUiScrStyle(std::make_unique<ZelDbMaskBlockDefDictionary>(xodbWorkingDatabase()), true) {}
    void edit(XoDbObjectId definition) override { editName(definition); }
    // Gives the dialogue the same kind of dictionary as the constructor, for the database it asks
    // about.
    std::unique_ptr<ZelDbDefDictionary> createDictionary(XoDbDatabase* db) const override {
        return std::make_unique<ZelDbMaskBlockDefDictionary>(db);
    }
};

class DefinitionEditor : public MaskTest {
protected:
    // "Key Key=Display name Key:Description"
    std::wstring definitions() const {
        ZelStrObjIdList entries;
        ZelDbMaskBlockDefDictionary(database()).fill(entries);
        std::wstring text;
        for (int i = 0; i < entries.length(); ++i) {
            const XoDbOpened<ZelDbDictRecord> entry(entries.idAt(i));
            text += (i ? L" " : L"") + entries.nameAt(i);
            // The display name appears just where it differs from the key: "Plain", but
            // "a_b00=a<b".
            text += entry->displayName() == entries.nameAt(i) ? L"" : L"=" + entry->displayName();
            text += entry->description().isEmpty() ? L"" : L":" + entry->description();
        }
        return text;
    }
};

}  // namespace

TEST_F(DefinitionEditor, KeywordsManageDefinitions) {
    // Each typed text holds a whole session, including answers that are refused and asked for
    // again. In the first row "used" clashes with "Used" despite its case, so the next line, C,
    // becomes the name. In the last row A is purged before the input ends at the question about B,
    // and that purge stands.
    const struct {
        const char* name;
        const wchar_t *typed, *expected, *message;
    } cases[] = {
        {"a taken name", L"New used\nC\nDescription two words\n\n\n", L"Used A B C:two words", L"already a definition"},
        {"an invalid name", L"New a<b\n", L"Used A B", L"not a valid name, because it contains \"<\""},
        {"an empty name lists", L"New \nA,B\n", L"Used A B", L"Definitions:\n  A\n  B"},
        {"nothing matches", L"? X*\n\n", L"Used A B", L"No definitions"},
        {"copy", L"Copy X\na\nC\n\n", L"Used A B C", L"no definition named \"X\""},
        {"rename", L"Edit A\nName B\nC\n\n\n", L"Used C B", L"already a definition"},
        {"purge without questions", L"Purge \nNo Purge \n", L"Used", L"no unused definitions"},
        {"purge asks for each", L"Purge \n\nNo Yes \n", L"Used A", L"Purge \"B\""},
        {"a name is no pattern", L"New ~A\n\nPurge ~A\nNo \n", L"Used A B", L"\"~A\" was purged"},
        {"blanks around a name", L"New C \n\nCopy a \nD \n\n", L"Used A B C D", L"copied to \"D\""},
        {"a cancel stops the purge", L"Purge \n\nYes ", L"Used B", L"Purge \"B\""},
    };
    for (const auto& c : cases) {
        // Every case starts from the same three definitions. Used is placed in the drawing, which
        // keeps it from being purged, while A and B are free.
        session().newDocument();
        place(define(L"Used"));
        define(L"A");
        define(L"B");
        run(std::wstring(L"-ZelMaskDefine ") + c.typed);
        EXPECT_EQ(definitions(), c.expected) << c.name;
        EXPECT_TRUE(said(c.message)) << c.name;
    }

    // Goes on in the document of the last case, which still holds Used and B. Without extended
    // names the new name is stored in capitals.
    database()->header().set(XoDbSetting::ExtendedNames, 0);
    run(L"-ZelMaskDefine New lower \n\n");
    EXPECT_EQ(definitions(), L"Used B LOWER");
}

TEST_F(DefinitionEditor, DisplayNamesGetGeneratedKeys) {
    const auto runEditor = [&](std::wstring_view typed) { askWith([] { return RenamingEditor().run(), 0; }, typed); };
    // Occupies the key that a<b would get once its invalid character is replaced, so the generated
    // keys have to be numbered: a_b00, then a_b01 for a>b.
    define(L"a_b");
    runEditor(L"New a<b\n");
    runEditor(L"Copy a<b\nA<B\na>b\nCopy a<b\nPlain\n\n");
    EXPECT_TRUE(said(L"already a definition named \"A<B\""));
    EXPECT_EQ(definitions(), L"a_b a_b00=a<b a_b01=a>b Plain");

    const XoDbObjectId twin = ZelDbMaskBlockDefDictionary(database()).idOf(L"a_b01");
    // Set directly, because the dialogue refuses a display name that is taken. Two definitions now
    // answer to a<b, so Edit has to list them and ask for a number. Number 2 is renamed to c?,
    // whose key c_ is free and needs no digits.
    XoDbOpened<ZelDbDictRecord>(twin, XoDb::OpenMode::ForWrite)->setDisplayName(L"a<b");
    runEditor(L"Edit a<b\n2 c?\n\n");
    EXPECT_TRUE(said(L"2.  a<b(a_b01)"));
    EXPECT_EQ(definitions(), L"a_b a_b00=a<b c_=c? Plain");
}
