/*
 * Checks layer naming standards: how names are split into components, how standards survive
 * storage, how damaged input is read, and what an audit reports. Small standards are built in code
 * and run through the parser, the file forms or the drawing, and the outcome is compared as text
 * or as archive bytes. An exhaustive matcher at the top serves as the yardstick for the parser on
 * random names. Steps within a test share the current drawing, the messages and the files written,
 * so their order matters.
 */
#include <fstream>
#include <random>

#include "host/ed/Variables.h"
#include "layers/standards/FieldParse.h"
#include "layers/standards/NameParse.h"
#include "layers/standards/StandardAudit.h"
#include "layers/storage/RecordCache.h"
#include "system/files/Path.h"
#include "system/process/Faults.h"
#include "system/process/Shell.h"
#include "tests/layers/LayersTest.h"
#include "util/documents/HostValues.h"

using namespace ZelLayerText;

namespace {

using Standards = LayersTest;
using Component = XoZelUkLayerComponentField;
using Cache = ZelLayerDwgRecordCache;

// Puts a bar after each value so that an empty one stays visible: `A|-WALL||-N|` has nothing for
// the third component. A failed parse gives "no match", while a match without values gives an
// empty string.
std::wstring valuesOf(const XoZelUkLayerNameParse& parse) {
    std::wstring text;
    for (int index = 0; index < parse.getCount(); ++index)
        text += parse.getValue(index) + L"|";
    return parse.isMatched() ? text : L"no match";
}

// Prints the tree by recursion, with the children of a code in brackets behind it. A leaf shows as
// `-N()`.
std::wstring treeOf(const LayerFieldDescription& node) {
    std::wstring text;
    LayerFieldDescription::Iterator children(node);
    while (const wchar_t* const code = children.next())
        text += xoFormat(L"%s(%s)", code, treeOf(*children.currentChild()));
    return text;
}

// The plain rule for one choice of components, against which the search is checked.
std::optional<std::vector<std::wstring>> matchAll(const XoZelUkLayerStandard::Components& components,
                                                  std::wstring text) {
    std::vector<std::wstring> values;
    for (auto at = components.begin(); at != components.end(); ++at) {
        // Text that runs out early still matches if the remaining components are all optional. The
        // result is then shorter than the component list.
        if (text.empty())
            return std::all_of(at, components.end(), std::mem_fn(&Component::isOptional)) ? std::optional(values)
                                                                                          : std::nullopt;
        const bool isLast = at + 1 == components.end();
        // A component ends where the next one begins, so the successor's delimiter is the one that
        // counts.
        const wchar_t next = isLast ? L'\0' : at[1]->getDelimiter();
        const size_t width = (*at)->getStoredMaxWidth();
        // The search starts at 1 to step over the component's own delimiter: in `-WALL-N` it finds
        // the hyphen at 5. If there is none, `find` gives npos and the width wins. A variable
        // component in front of one without a delimiter has no visible end and gets length 0.
        size_t length = isLast ? width : next ? std::min(width, text.find(next, 1)) : 0;
        // A fixed component takes its full width or nothing, wherever the next delimiter stands.
        if ((*at)->isFixed())
            length = text.size() >= width ? width : 0;
        values.push_back(text.substr(0, length));
        text.erase(0, length);
        // Fails if a required component got nothing, if the rest does not begin with the next
        // delimiter, or if the value breaks the component's own rule. The second check looks at
        // the rest, so the value must be erased first.
        if ((length == 0 && !(*at)->isOptional()) || (next && !text.empty() && text[0] != next) ||
            !(*at)->matches(values.back()))
            return std::nullopt;
    }
    return text.empty() ? std::optional(values) : std::nullopt;
}

// Tries every choice of components. Each bit of `mask` says whether a component is used, the first one in the highest.
std::wstring firstFit(const XoZelUkLayerStandard& standard, const std::wstring& name) {
    XoZelUkLayerStandard::Components all;
    const int count = standard.getOrderedComponents(all);
    // Counting down from all ones drops later components before earlier ones. With four
    // components, 13 is 1101 and leaves out the third, which suits `A-WALL-N`. The work doubles
    // with each component, so keep the standards short.
    for (int mask = (1 << count) - 1; mask >= 0; --mask) {
        const auto isTaken = [&](int index) { return (mask >> (count - 1 - index) & 1) != 0; };
        XoZelUkLayerStandard::Components taken;
        bool keepsRequired = true;
        for (int index = 0; index < count; ++index) {
            keepsRequired = keepsRequired && (isTaken(index) || standard.getComponentField(index)->isOptional());
            if (isTaken(index))
                taken.push_back(standard.getComponentField(index));
        }
        const auto values = keepsRequired ? matchAll(taken, name) : std::nullopt;
        if (!values)
            continue;
        std::wstring text;
        size_t next = 0;
        // With all components taken, the string ends with the last value found. Once one was
        // skipped, it is filled with empty values up to the full count.
        for (int index = 0; index < (taken == all ? static_cast<int>(values->size()) : count); ++index)
            text += (isTaken(index) && next < values->size() ? (*values)[next++] : L"") + L"|";
        return text;
    }
    return L"no match";
}

TEST_F(Standards, FieldsKeepDelimitersAndCodeTreesInStep) {
    const struct {
        wchar_t delimiter;
        // The stored pattern has the delimiter in front of each alternative. A comma escaped by a
        // backquote starts no new alternative, so the second case gets a single hyphen.
        const wchar_t *pattern, *stored;
    } cases[] = {{L'-', L"A*,B*", L"-A*,-B*"},
                 {L'-', L"A`,B", L"-A`,B"},
                 {L'-', L"", L"-"},
                 {L'.', L"X*,Y*", L"`.X*,.Y*"},
                 {0, L"X*", L"X*"}};
    for (const auto& c : cases) {
        Component component;
        component.setMaxWidth(3);
        // The pattern is set under an underscore first, so the later change has to replace the
        // delimiter in the stored pattern, not add another.
        component.setDelimiter(L'_');
        component.setWcmatch(c.pattern);
        component.setDelimiter(c.delimiter);
        // An en dash is refused, and the checks below show that the previous delimiter stays in
        // force.
        EXPECT_FALSE(component.setDelimiter(0x2013));
        EXPECT_EQ(component.getStoredWcmatch(), c.stored);
        EXPECT_EQ(component.getWcmatch(), c.pattern);
        // The stored width includes the delimiter: 3 characters and a hyphen make 4.
        EXPECT_EQ(component.getStoredMaxWidth(), c.delimiter ? 4u : 3u);
    }

    XoZelUkLayerStandardsList list;
    XoZelUkLayerStandard& standard = addOfficeStandard(list);
    XoZelUkLayerDescriptiveField& major = *standard.getDescriptiveField(1);
    // Component 2 becomes the second level of this field, with `-XXXX` as a code below `-WALL`.
    // The lookup of `-wall` ignores case.
    major.insertComponentAt(1, 2, L"-XXXX");
    major.getDescription().findChild(L"-wall")->addChild(L"-FULL", L"Full")->addChild(L"-N", L"");
    EXPECT_EQ(treeOf(major.getDescription()), L"-WALL(-XXXX()-FULL(-N()))");
    EXPECT_EQ(major.getTotalWidth(standard), 9u);
    // The text may leave out the delimiters, so `WALLFULL` stands for `-WALL-FULL`. Two letters
    // fewer and it is refused.
    ZelRmCString text = L"WALLFULL";
    EXPECT_TRUE(major.checkText(standard, text, true));
    EXPECT_EQ(major.describeField(XoZelUkLayerFieldParse(&standard, text, 1, false), 2), L"Full");
    text = L"WALLFU";
    EXPECT_FALSE(major.checkText(standard, text, true));

    standard.getSpecification().add(L"first", 0);
    standard.getSpecification().add(L"last", 3);
    // Removing field 0 drops its entry `first` and moves `last` from 3 to 2. Removing component 1
    // takes away the `-WALL` level: its children move up, and component 2 becomes 1. `major` stays
    // valid throughout, although it is now field 0.
    standard.removeDescriptiveField(0);
    standard.removeComponentField(1);
    EXPECT_EQ(treeOf(major.getDescription()), L"-XXXX()-FULL(-N())");
    EXPECT_EQ(major.getComponentIndex(0), 1);
    DescriptionSpecification::Table entries(&standard.getSpecification());
    EXPECT_STREQ(entries.next(), L"last");
    EXPECT_EQ(entries.currentCode(), 2);
    EXPECT_FALSE(XoZelUkLayerStandard().removeDescriptiveField(0));
    EXPECT_TRUE(said(kLastDescriptiveField));
}

TEST_F(Standards, ParseNamesAndFields) {
    XoZelUkLayerStandardsList list;
    addOfficeStandard(list);
    addOfficeStandard(list, L"Dots", L'.');
    XoZelUkLayerStandard& codes = define(*list.add(L"Codes"), {{L"Trade", 3, 0, false, false}, {L"Number", 2}});
    // No delimiter marks the end of Trade, so the code list has to: `EL` splits `el07` into `el`
    // and `07` whatever the case, while `PL07` begins with no listed code.
    codes.getComponentField(0)->setMustMatch(true);
    codes.getDescriptiveField(0)->getDescription().addChild(L"EL", L"");
    // Thirty optional components allow 2^30 choices, and the name tried on them ends in `!`, which
    // fits none. Trying them all would take far too long, so the parser has to cut the search
    // short.
    define(*list.add(L"Optional"), std::vector<FieldRule>(30, {L"F", 1, L'-', true}));
    define(*list.add(L"Long"), std::vector<FieldRule>(33, {L"F", 1, 0, true}));
    const struct {
        // The part before the bar in `X|S-DOOR-N` is not parsed, and the case of a standard's name
        // does not matter. Under an unknown standard a name counts as matched, with no values.
        const wchar_t *standard, *name, *values;
    } names[] = {{L"LS", L"A-WALL-FULL-N", L"A|-WALL|-FULL|-N|"},
                 {L"LS", L"A-WALL-N", L"A|-WALL||-N|"},
                 {L"LS", L"A-WALL", L"A|-WALL|"},
                 {L"LS", L"A-WALL-ABC", L"no match"},
                 {L"ls", L"X|S-DOOR-N", L"S|-DOOR||-N|"},
                 {L"Dots", L"A.WALL.N", L"A|.WALL||.N|"},
                 {L"Codes", L"el07", L"el|07|"},
                 {L"Codes", L"PL07", L"no match"},
                 {L"Unknown", L"any", L""},
                 {L"Optional", L"-a-b-c-d-e-f-g-h-i-j-k-l-m-n-o!", L"no match"},
                 {L"Long", L"A", L"no match"}};
    for (const auto& c : names)
        EXPECT_EQ(valuesOf(XoZelUkLayerNameParse(&list, c.name, c.standard)), c.values) << xoToUtf8(c.name);

    const struct {
        const wchar_t *standard, *text;
        int field;
        // Zero stands for a match. `WALL` passes without its delimiter, and field 2 may be empty
        // while field 1 may not.
        int32_t message;
    } fields[] = {{L"LS", L"WALL", 1, 0},
                  {L"Dots", L"WALL", 1, 0},
                  {L"LS", L"-WALLX", 1, kValueDoesNotFit},
                  {L"LS", L"WA", 1, kValueTooShort},
                  {L"LS", L"", 1, kValueMissing},
                  {L"LS", L"", 2, 0},
                  {L"LS", L"A", 4, kNoSuchField},
                  {L"Codes", L"PL", 0, kValueNotAllowed},
                  {L"Unknown", L"", 0, 0}};
    for (const auto& c : fields) {
        const XoZelUkLayerFieldParse parse(&list, c.text, c.standard, c.field, true);
        EXPECT_EQ(parse.isMatched(), c.message == 0) << xoToUtf8(c.text);
        EXPECT_EQ(parse.getMessage(), zelText(c.message)) << xoToUtf8(c.text);
    }

    // The fixed seed repeats the same 3000 names on each run, so a failure can be traced from the
    // round and name printed with it.
    std::mt19937 random(22);
    int matches = 0;
    for (int round = 0; round < 150; ++round) {
        // Five components at most keep `firstFit` to 32 choices for a name.
        std::vector<FieldRule> rules(1 + random() % 5);
        // The first of the four delimiters is the null character, meaning none, and a hyphen is
        // twice as likely as a full stop. Two fields in three are optional on average.
        for (FieldRule& rule : rules)
            rule = {L"F", static_cast<uint32_t>(1 + random() % 2), L"\0--."[random() % 4], random() % 3 > 0,
                    random() % 2 > 0};
        XoZelUkLayerStandard standard;
        define(standard, rules).getComponentField(0)->setWcmatch(random() % 2 ? L"A*" : L"*");
        for (int attempt = 0; attempt < 20; ++attempt) {
            std::wstring name(random() % 6, L' ');
            std::ranges::generate(name, [&] { return L"AB--."[random() % 5]; });
            const XoZelUkLayerNameParse parse(&standard, name);
            ASSERT_EQ(valuesOf(parse), firstFit(standard, name)) << round << " " << xoToUtf8(name);
            matches += parse.isMatched();
        }
    }
    // Agreement on "no match" alone would prove little, so a fair share of the names must match.
    EXPECT_GT(matches, 200);
}

TEST_F(Standards, AreUnchangedAfterSavingInTheDrawingAndInBothFileForms) {
    for (const wchar_t delimiter : {L'-', L'.'}) {
        XoZelUkLayerStandardsList list;
        XoZelUkLayerStandard& standard = addOfficeStandard(list, L"LS", delimiter);
        standard.getComponentField(2)->setWcmatch(L"F*,X*");
        standard.getDescriptiveField(1)->insertComponentAt(1, 2, (std::wstring(1, delimiter) + L"FULL").c_str());
        standard.getSpecification().add(L"Trade: ", 0);
        // These bytes are the reference for all three ways of storing below. Comparing them covers
        // the whole archived content without naming its members.
        const std::vector<uint8_t> original = Zel::archiveBytes(standard);
        standard.saveLdfAs(L"C:\\a.ldf");
        EXPECT_TRUE(standard.writeToTextFile(L"C:\\a.txt"));
        command([&] {
            list.saveToDatabase();
            list.setDefaultStandardName(L"LS");
        });
        reopen();
        // A list built without arguments takes the standards of the current drawing, so it must be
        // created after `reopen()`.
        const XoZelUkLayerStandardsList stored;
        ASSERT_EQ(stored.getCount(), 1);
        EXPECT_EQ(Zel::archiveBytes(*stored.getAt(0)), original);
        ZelRmCString defaultName;
        EXPECT_STREQ(stored.getDefaultStandardName(defaultName), L"LS");

        // In a new drawing the name LS is free again. The text file is read twice to show that the
        // second copy becomes `LS(1)`.
        session().newDocument();
        XoZelUkLayerStandardsList fromText, fromLdf;
        fromText.readTextFile(L"C:\\a.txt");
        fromText.readTextFile(L"C:\\a.txt");
        ASSERT_EQ(fromLdf.loadLdf(L"C:\\a.ldf"), 1);
        EXPECT_EQ(fromText.getNameAt(1), L"LS(1)");
        EXPECT_EQ(Zel::archiveBytes(*fromText.find(L"LS")), original);
        EXPECT_EQ(Zel::archiveBytes(*fromLdf.find(L"LS")), original);
    }

    XoZelUkLayerStandardsList list;
    // Both folders hold a standard of the same name, and the component's name tells which folder
    // it came from.
    for (const std::wstring folder : {L"C:\\one", L"C:\\two"}) {
        XoFile::makeFolder(folder);
        XoZelUkLayerStandard standard;
        standard.setName(L"Same");
        define(standard, {{folder.c_str(), 1}}).saveLdfAs(folder + L"\\s.ldf");
    }
    // The folder listed first wins, and a message mentions the other one. Older messages are
    // fetched beforehand so that the search below sees just those of this load.
    xoedStoreVar(L"VOLOPREFIX", Zelu::toBuffer(L"C:\\one;C:\\two"));
    messages();
    list.loadLdfFiles();
    ASSERT_EQ(list.getCount(), 1);
    EXPECT_EQ(list.getAt(0)->getComponentField(0)->getName(), L"C:\\one");
    EXPECT_NE(messages().find(L"two"), std::wstring::npos);

    // The file takes its name from the standard, hence `Changed.ldf` below.
    list.getAt(0)->setName(L"Changed");
    list.saveLdfFiles();  // into the current folder
    XoZelUkLayerStandardsList saved;
    EXPECT_EQ(saved.loadLdf(L"Changed.ldf"), 1);
    XoFile::remove(L"Changed.ldf");

    // A name containing a path is refused as a file name. `saveLdfAs` further down gets its path
    // from the caller instead.
    list.getAt(0)->setName(L"..\\elsewhere");
    EXPECT_FALSE(list.getAt(0)->saveLdf());
    EXPECT_TRUE(said(kNameIsNoFileName));
    EXPECT_FALSE(list.getAt(0)->writeToTextFile(L"C:\\missing\\a.txt"));
    EXPECT_TRUE(said(kCannotWriteText));
    // The save fails partway and must leave the file from the loop above readable. The 2 is the
    // standard already in the list plus the one loaded.
    XoFaults::limitWriting(10);
    EXPECT_THROW(list.getAt(0)->saveLdfAs(L"C:\\a.ldf"), CFileException);
    XoFaults::reset();
    EXPECT_EQ(list.loadLdf(L"C:\\a.ldf"), 2) << "the old file is intact";
}

TEST_F(Standards, DamagedAndOldInputIsHandled) {
    XoZelUkLayerStandardsList list;
    const std::vector<uint8_t> bytes = Zel::archiveBytes(addOfficeStandard(list));
    // A shortened archive must be refused and leave no fields behind. One with an inverted byte
    // may still load, in which case parsing a name merely has to get through, so its values are
    // not checked.
    for (size_t at = 0; at < bytes.size(); ++at) {
        XoZelUkLayerStandard standard;
        EXPECT_FALSE(standard.read(*Zel::LoadingArchive({bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(at)})));
        EXPECT_EQ(standard.getComponentFieldCount() + standard.getDescriptiveFieldCount(), 0);
        std::vector<uint8_t> changed = bytes;
        changed[at] ^= 0xFF;
        if (standard.read(*Zel::LoadingArchive(changed)))
            XoZelUkLayerNameParse(&standard, L"A-WALL-N").valuesByPosition();
    }
    EXPECT_TRUE(said(kDamagedStandard));

    XoZelUkLayerStandard& old = define(*list.add(L"Old"), {{L"A", 1, L'-'}, {L"B", 2, L'-'}, {L"C", 3}});
    for (const auto& [field, code] : {std::pair(0, L"A"), {1, L"BB"}, {2, L"CC"}})
        old.getDescriptiveField(field)->getDescription().addChild(code, L"");
    addOfficeStandard(list, L"Cut");
    std::vector<uint8_t> record = Zel::archiveBytes(list);
    // The cut hits the last of the three standards, so two are left after reloading.
    record.resize(record.size() - 40);
    // The empty record creates the entry, which gives it an id to open. The bytes are then put in
    // directly, together with 21.
    Cache(database()).setBinaryRecord(Cache::kLayerManagerDictionary, Cache::kStandardsEntry, {});
    XoDbOpened<XoZelBinRecord>(
        Cache::storedRecordId(database(), Cache::kLayerManagerDictionary, Cache::kStandardsEntry),
        XoDb::OpenMode::ForWrite)
        ->setBytes(record, 21);
    list.reload();
    EXPECT_TRUE(said(kDamagedStandard));
    ASSERT_EQ(list.getCount(), 2);
    // Reloading hands each hyphen to the following component: A's goes to B and B's to C, which
    // leaves A without one. The stored widths stay 1 + 1, 2 + 1 and 3.
    std::wstring converted;
    for (XoZelUkLayerStandard::ComponentIterator components(*list.getAt(1)); const Component* c = components.next();)
        converted += xoFormat(L"%s %d;", c->getStoredDefault(), c->getStoredMaxWidth());
    EXPECT_EQ(converted, L"X 2;-XX 3;-XXX 3;");
    for (const auto& [field, tree] : {std::pair(0, L"A()"), {1, L"-BB()"}, {2, L"-CC()"}})
        EXPECT_EQ(treeOf(list.getAt(1)->getDescriptiveField(field)->getDescription()), tree);

    const struct {
        const wchar_t* text;
        int32_t message;
    } mistakes[] = {{L"*d\n-\nF\n0 5\n", kBadComponentPosition},
                    {L"*d\n-\nF\n\n", kComponentPositionsMissing},
                    {L"*d\n-\nF\n0\n*-\n", kLevelNotOpen},
                    {L"*d\n-\nF\n0\n*+\nA a\n", kLevelNotAllowed},
                    {L"*$x\n", kFieldNumberMissing},
                    {L"*$1 Layer\n", kBadFieldNumber}};
    for (const auto& c : mistakes) {
        // The mistake sits between an unnamed standard and `**Next`, and both must end up in the
        // list, so a mistake is reported without ending the reading. Two standards exist at the
        // start and a round adds two, so `before / 2` numbers the unnamed ones 1, 2, 3 and so on.
        const int before = list.getCount();
        Zel::writeWholeFile(L"C:\\bad.txt", std::wstring(L"# Comment\n**\n") + c.text + L"**Next\n");
        list.readTextFile(L"C:\\bad.txt");
        EXPECT_TRUE(said(c.message));
        EXPECT_EQ(list.getNameAt(before), xoFormat(zelText(kUnnamedStandard), before / 2));
        EXPECT_EQ(list.getCount(), before + 2);
    }
}

TEST_F(Standards, ComponentsOfEarlierReleasesAreRead) {
    // The archive is put together by hand: class tag, schema, length and text of the class name,
    // then the members. Schema 2 has no default value, which then reads as empty.
    for (const uint16_t schema : {uint16_t{2}, uint16_t{3}}) {
        constexpr uint32_t kNewClassTag = 0xFFFFFFFF, kWidth = 4;
        constexpr std::string_view kClass = "XoZelUkLayerComponentField";
        CMemFile file;
        CArchive archive(file, CArchive::Store);
        archive << kNewClassTag << schema << static_cast<uint16_t>(kClass.size());
        archive.write(kClass.data(), kClass.size());
        archive << ZelRmCString(L"Major") << kWidth << ZelRmCString(L"W*");
        Zel::writeFlag(archive, true);
        Zel::writeFlag(archive, false);
        archive << static_cast<uint8_t>(L'-');
        if (schema == 3)
            archive << ZelRmCString(L"WALL");
        // Closing flushes the archive, so the bytes must not be taken earlier.
        archive.close();
        const auto component = (*Zel::LoadingArchive(file.bytes())).readObject<XoZelUkLayerComponentField>();
        EXPECT_EQ(xoFormat(L"%s %d %d %s", component->getName(), component->getStoredMaxWidth(),
                           component->isOptional(), component->getStoredDefault()),
                  schema == 3 ? L"Major 4 1 WALL" : L"Major 4 1 ");
        EXPECT_FALSE(component->mustMatch());
    }
}

TEST_F(Standards, ADamagedTextFileGivesAStandardThatCanBeStored) {
    XoZelUkLayerStandardsList source;
    XoZelUkLayerStandard& standard = define(*source.add(L"S"), {{L"A", 1}, {L"B", 2, L'-', true}});
    standard.getDescriptiveField(0)->getDescription().addChild(L"A", L"a")->addChild(L"B", L"b");
    standard.getSpecification().add(L"x", 1);
    ASSERT_TRUE(standard.writeToTextFile(L"C:\\s.txt"));
    const std::wstring text = Zel::readWholeTextFile(L"C:\\s.txt");
    // Damage begins at the first line break, which keeps the text of the first line whole. At
    // position 9 the file is cut off, since 9 is divisible by 3; at 10 the character becomes a
    // hyphen, because 10 % 4 is 2.
    for (size_t at = text.find(L'\n'); at < text.size(); ++at) {
        const std::wstring head = text.substr(0, at), changed = head + L"\n*-9"[at % 4] + text.substr(at + 1);
        // The temporary stream closes at the end of the statement, so the reader below finds the
        // complete file.
        std::ofstream(XoPath::real(L"C:\\s.txt")) << xoToUtf8(at % 3 == 0 ? head : changed);
        XoZelUkLayerStandardsList list;
        list.readTextFile(L"C:\\s.txt");
        ASSERT_GE(list.getCount(), 1) << at;
        XoZelUkLayerStandard copy;
        // Whatever was made of the damaged text must survive an archive round trip and parse names
        // as before.
        ASSERT_TRUE(copy.read(*Zel::LoadingArchive(Zel::archiveBytes(*list.getAt(0))))) << at;
        EXPECT_EQ(valuesOf(XoZelUkLayerNameParse(&copy, L"A-BB")),
                  valuesOf(XoZelUkLayerNameParse(list.getAt(0), L"A-BB")));
    }
}

TEST_F(Standards, AuditWritesAnEscapedLog) {
    setenv("TMPDIR", xoToUtf8(session().home()).c_str(), 1);  // Logs of other runs would change the numbers.
    XoZelUkLayerStandardsList list;
    auditLayerStandard(&addOfficeStandard(list, L"Dots", L'.'));
    EXPECT_EQ(messages(), L"");

    XoZelUkLayerStandard& standard = define(*list.add(L"<b>"), {{L"<script>", 3, 0, false, false}, {L"Minor", 3}});
    // `AB` is shorter than the width of 3 and does not fit `W*`; the log below counts two errors
    // for this component.
    standard.getComponentField(1)->setDefaultValue(L"AB");
    standard.getComponentField(1)->setWcmatch(L"W*");
    ZelLayerStandardAudit audit(&standard, true);
    audit.run();
    EXPECT_EQ(audit.errors(), 2);
    EXPECT_EQ(audit.warnings(), 1);
    const std::wstring log = Zel::readWholeTextFile(audit.logPath());
    EXPECT_NE(log.find(L"2 error(s) in the component field \"Minor\".<br><br> <br>"), std::wstring::npos);
    // The log has tags of its own such as `<br>`, so the checks look for the markup in the names
    // given above: it must appear escaped and not as a tag.
    EXPECT_NE(log.find(L"&#60;script"), std::wstring::npos);
    EXPECT_EQ(log.find(L"<b>"), std::wstring::npos);

    // 7 and 6 are the No and Yes results of a Windows message box. After No nothing reaches the
    // shell, after Yes the log is opened once.
    answer(7);
    auditLayerStandard(&standard);
    EXPECT_TRUE(XoShell::log().empty());
    answer(6);
    XoShell::answerNext(XoShell::Done);
    auditLayerStandard(&standard);
    ASSERT_EQ(XoShell::log().size(), 1u);
    EXPECT_NE(XoShell::log()[0].find(L"ZelStdAuditLog002.htm"), std::wstring::npos);
}

TEST_F(Standards, RecordCacheDefersAndReadingLeavesUndoAlone) {
    // A layer made and undone leaves one step to redo. Looking up an absent record must neither
    // use up that step nor mark the drawing as modified.
    command([&] { layer(L"A"); });
    run(L"U\n");
    database()->setModified(false);
    Cache direct(database()), deferring(database(), Cache::kDeferring);
    EXPECT_FALSE(direct.getResbufRecord(L"D", L"text"));
    EXPECT_FALSE(database()->isModified());
    EXPECT_EQ(database()->journal()->redoDepth(), 1);

    // `held` is the same chain without the pair 40 and 1.5, which is not kept when the record is
    // set.
    const XoResbufPtr chain(xoutBuildList(1000, L"kept", 40, 1.5, 1070, 3, 0)),
        held(xoutBuildList(1000, L"kept", 1070, 3, 0));
    deferring.setResbufRecord(L"D", L"text", chain.get());
    deferring.setBinaryRecord(L"D", L"bytes", {1, 2});
    // The deferring cache already returns what it was given, while the drawing has no entry until
    // the flush.
    EXPECT_TRUE(xoutEqualRb(deferring.getResbufRecord(L"D", L"text").get(), held.get()));
    EXPECT_TRUE(direct.entryNames(L"D").isEmpty());
    command([&] { EXPECT_EQ(deferring.flush(), ErrorStatus::Ok); });
    EXPECT_EQ(direct.openBinaryRecord(L"D", L"bytes")->bytes(), (std::vector<uint8_t>{1, 2}));

    // Until the flush a removed record can still be fetched, although its name has left the list.
    deferring.removeRecord(L"D", L"text");
    EXPECT_TRUE(deferring.getResbufRecord(L"D", L"text"));
    EXPECT_EQ(deferring.entryNames(L"D"), ZelRmCStringArray{L"bytes"});
    command([&] { deferring.flush(); });
    EXPECT_FALSE(direct.getResbufRecord(L"D", L"text"));
    // The flush ran inside one command, so a single undo brings the record back.
    run(L"U\n");
    EXPECT_TRUE(direct.getResbufRecord(L"D", L"text"));
    XoDbDatabase other({.withoutDocument = true});
    // A database without a document does not defer, even when asked to.
    EXPECT_FALSE(Cache(&other, Cache::kDeferring).isDeferring());
}

}  // namespace
