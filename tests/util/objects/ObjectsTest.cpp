/*
 * Checks helpers that work on drawing objects: layer key specs, icons, layers, copies under new
 * names, detail components and codes swapped for other modules. The fixture supplies a dictionary
 * of layer key styles, a style with one record and a plain line. Tests change the drawing through
 * these and read the result back from the object or dictionary. Dialogs are answered by a script
 * that must be set up before the call that opens them.
 */
#include "app/services/EntityLayer.h"
#include "base/app/IconQueries.h"
#include "base/data/Dictionaries.h"
#include "base/data/StoredPath.h"
#include "base/entity/MassElem.h"
#include "base/layerkeys/LayerKeys.h"
#include "host/db/ExtendedData.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/ed/commands/HostCommands.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"
#include "util/dialogs/HostDialogs.h"
#include "util/images/ClassIcons.h"
#include "util/images/ImageListObject.h"
#include "util/objects/CodeSwaps.h"
#include "util/objects/DetailComponents.h"
#include "util/objects/NamedCopies.h"

using Volo::ErrorStatus;

namespace {

class Objects : public HostTest {
protected:
    ZelDict styles() { return ZelDict(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), database()); }
    // Adds a style that maps the key WALL to the layer A-Wall. The style is still open after it
    // has been added, so it is closed here before others use the returned id.
    XoDbObjectId addStyle(const wchar_t* name) {
        auto* const style = new ZelDbLayerKeyStyle;
        style->setRecords({{L"WALL", L"A-Wall", XoCmColor::ofIndex(1), L"", 50, L"", {}}});
        XoDbObjectId id;
        ZelDict dictionary = styles();
        EXPECT_EQ(dictionary.add(name, style, &id), ErrorStatus::Ok);
        style->close();
        return id;
    }
    XoDbObjectId addLine() {
        return xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(1, 0, 0)));
    }
};

}  // namespace

TEST_F(Objects, LayerKeySpecsAreSplitIntoKeyAndOverrides) {
    const struct {
        const wchar_t *spec, *key;
        ZelRmCStringArray overrides;
    } cases[] = {{L"", L"as it was", {}},
                 {L"WALL", L"WALL", {}},
                 {L"WALL:", L"WALL", {L""}},
                 {L"WALL:A,,B", L"WALL", {L"A", L"", L"B"}}};
    for (const auto& c : cases) {
        // Preset so that a spec without a key can be seen to leave it alone. A colon with nothing
        // after it still yields one empty override, and "WALL:A,,B" keeps the empty field in the
        // middle.
        ZelRmCString key = L"as it was";
        ZelRmCStringArray overrides;
        Zelu::parseLayerKeySpec(c.spec, key, overrides);
        EXPECT_EQ(key, c.key);
        EXPECT_EQ(overrides, c.overrides) << xoToUtf8(c.spec);
    }
}

TEST_F(Objects, HaveIconsForNumberedThings) {
    static constexpr int kFirstIcon = 14858;
    class Icons : public ZelIconQueryPE {
    public:
        bool queryA(const XoDbObject&, int32_t number, int& iconId, ZelRmCString& module) const override {
            iconId = kFirstIcon + number;
            module = L"ZelBase80";
            // Fills in the icon even when it refuses, so the test for number 2 shows that the
            // return value decides. Number 1 gives icon 14859.
            return number < 2;
        }
    } icons;
    const XoDbOpened<XoDbEntity> line(addLine());
    // Registers the query for the whole line class by a pointer to a local object, so it has to be
    // removed again before that object goes out of scope.
    XoDbLine::desc()->addExtension(ZelIconQueryPE::desc(), &icons);
    std::unique_ptr<XoIcon> icon, wanted, common;
    EXPECT_EQ(Zelu::iconFromQueryA(line.get(), 1, icon), ErrorStatus::Ok);
    Zelu::loadIcon(kFirstIcon + 1, L"ZelBase80", wanted);
    ASSERT_TRUE(icon && wanted);
    EXPECT_EQ(icon->image, wanted->image);
    // A refused query still delivers an icon along with the error. It equals the one from
    // iconFromQueryB, which Icons does not answer at all.
    EXPECT_EQ(Zelu::iconFromQueryA(line.get(), 2, icon), ErrorStatus::InvalidInput);
    EXPECT_EQ(Zelu::iconFromQueryB(line.get(), 1, common), ErrorStatus::InvalidInput);
    ASSERT_TRUE(icon && common);
    EXPECT_EQ(icon->image, common->image);
    EXPECT_EQ(Zelu::iconFromQueryB(nullptr, 1, icon), ErrorStatus::InvalidInput);
    XoDbLine::desc()->removeExtension(ZelIconQueryPE::desc());

    // A mass element names its icon itself through iconData, without an extension on its class.
    class Chair : public ZelDbMassElem {
    public:
        bool iconData(int& iconId, ZelRmCString& module) const override {
            iconId = kFirstIcon + 1;
            module = L"ZelBase80";
            return true;
        }
    } chair;
    EXPECT_EQ(Zelu::productEntityIcon(&chair, icon), ErrorStatus::Ok);
    ASSERT_TRUE(icon);
    EXPECT_EQ(icon->image, wanted->image);

    ZelImageListObject images;
    // A path that holds just the line's id gets the same index as the id itself, and an empty path
    // gets the default one.
    EXPECT_EQ(images.imageIndex(ZelStoredPath({}, line->id())), images.imageIndex(line->id()));
    EXPECT_EQ(images.imageIndex(ZelStoredPath()), ZelImageListObject::kDefaultIndex);
}

TEST_F(Objects, ArePutOnTheLayerOfAKey) {
    Zel::ensureLayerKeyStyles(database());  // otherwise done later, which would replace the style below
    styles().remove(L"Standard");
    addStyle(L"Standard");
    const XoDbObjectId line = addLine();
    // Opens the line anew on each call and releases it at once, so it does not stay open while
    // setEntityLayer changes it.
    const auto layer = [&line] { return XoDbOpened<XoDbEntity>(line)->layer(); };
    // With neither a style nor a key, the line stays where it is.
    Zelu::setEntityLayer(line, L"", L"", {});
    EXPECT_EQ(layer(), L"0");
    Zelu::setEntityLayer(line, L"Standard", L"WALL", {L"A", L"B"});  // ignored: the number of fields differs
    EXPECT_EQ(layer(), L"A-Wall");
    // The style added above has no record for DOOR, and the line ends up on a layer with the name
    // of the key.
    Zelu::setEntityLayer(line, L"", L"DOOR", {});
    EXPECT_EQ(layer(), L"DOOR");
    Zelu::setEntityLayer(line, L"", L"", {L"A"});
    EXPECT_EQ(layer(), L"DOOR") << "a line has no layer key";
}

TEST_F(Objects, AreCopiedUnderANewName) {
    const XoDbObjectId source = addStyle(L"S");
    ZelDict dictionary = styles();
    ZelRmCString name;
    // A null source and a dictionary that is not there are both refused with the same error.
    EXPECT_EQ(Zelu::proposeCopyName({}, dictionary, name), ErrorStatus::NullObjectId);
    EXPECT_EQ(Zelu::proposeCopyName(source, ZelDict(), name), ErrorStatus::NullObjectId);
    addStyle(L"S (2)");
    EXPECT_EQ(Zelu::proposeCopyName(source, dictionary, name), ErrorStatus::Ok);
    // "S" and "S (2)" are taken, so the next free number is 3.
    EXPECT_EQ(name, L"S (3)");

    XoDbObjectId copy;
    // An empty name and one that differs from "S (2)" only in case are refused; only the last
    // makes a copy, whose id is checked below.
    for (const wchar_t* typed : {L"", L"s (2)", L"Other"}) {
        XoUiAnswer answer;
        answer.fields[L"name"] = typed;
        XoUiScript::instance().expect(L"ZelUiDlgSymbolName", L"New style", answer);
        EXPECT_EQ(Zelu::copyObjectWithNewName(L"New style", dictionary, source, copy), std::wstring(typed) == L"Other");
    }
    EXPECT_EQ(dictionary.nameOf(copy), L"Other");
    EXPECT_EQ(XoDbOpened<ZelDbLayerKeyStyle>(copy)->records().size(), 1u);
}

TEST_F(Objects, AreComparedByTheirDetailComponents) {
    const XoDbObjectId plain = addLine();
    EXPECT_FALSE(Zelu::haveSameDetailComponent({plain})) << "the drawing has no such data yet";
    // The application name has to be registered before extended data can be stored under it.
    xodbRegApp(L"ZEL_DTLCOMP_INFO", database());
    const auto addDetail = [this](const wchar_t* text, int number, const wchar_t* name) {
        const XoDbObjectId id = addLine();
        const XoDbOpened<XoDbEntity> line(id, XoDb::OpenMode::ForWrite);
        // The order of the values matters: a text, an empty text, a 16-bit 4, the number and the
        // name. XoRb::None ends the list.
        const XoResbufPtr data(buildlist(1001, L"ZEL_DTLCOMP_INFO", 1000, text, 1000, L"", 1070, int16_t{4}, 1071,
                                         int64_t{number}, 1000, name, XoRb::None));
        EXPECT_EQ(line->setExtendedData(data.get()), ErrorStatus::Ok);
        return id;
    };
    // Number and name decide, and the name is compared without regard to case. The first text does
    // not count: "one" and "two" match, while two lines with "one" but numbers 7 and 8 do not.
    const XoDbObjectId brick = addDetail(L"one", 7, L"Brick"), same = addDetail(L"two", 7, L"BRICK"),
                       larger = addDetail(L"one", 8, L"Brick");
    // No objects at all do not count as the same, but a single one with data does.
    EXPECT_FALSE(Zelu::haveSameDetailComponent({}));
    EXPECT_TRUE(Zelu::haveSameDetailComponent({brick}));
    EXPECT_TRUE(Zelu::haveSameDetailComponent({brick, same}));
    EXPECT_FALSE(Zelu::haveSameDetailComponent({brick, larger}));
    EXPECT_FALSE(Zelu::haveSameDetailComponent({brick, plain}));
}

TEST_F(Objects, CodesForOtherModulesAreSwapped) {
    // 0 and 1 change places and 2 stays. Codes outside that range, such as 5 and -1, become 1 in
    // the first function and 3 in the second.
    const struct { int32_t code, swapped, orThree; } cases[] = {{0, 1, 1}, {1, 0, 0}, {2, 2, 2}, {5, 1, 3}, {-1, 1, 3}};
    for (const auto& c : cases) {
        EXPECT_EQ(Zelu::swapFirstTwoCodes(c.code), c.swapped);
        EXPECT_EQ(Zelu::swapFirstTwoCodesOrThree(c.code), c.orThree);
    }
}
