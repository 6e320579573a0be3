/*
 * Checks which values property sets accept and show, and what becomes of them when a type changes,
 * a command is undone, or the object is copied, exploded or brought in from another drawing. A
 * test attaches a set to an entry, which is an object plus the path of insertions leading to it,
 * and compares the displayed text. Work wrapped in inCommand forms a step that U and REDO can take
 * back or repeat. After a drawing is reopened, entities are looked up anew.
 */
#include "base/entity/MassElem.h"
#include "base/properties/ListDef.h"
#include "base/properties/Maintenance.h"
#include "base/properties/PsdFilters.h"
#include "base/properties/ScheduleDataFormat.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Lines.h"
#include "tests/support/PropertyDataTest.h"

namespace {

using Type = ZelPropertyType;

// The tree has to be built with classify before node or addClassifiedBox is used on the same
// database, since both look names up in it.
class PropertySets : public PropertyDataTest {
protected:
    XoDbObjectId addLine(XoDbObjectId block = {}) { return add(new XoDbLine({0, 0, 0}, {1, 0, 0}), block); }

    // The tree "Use": Wall > Exterior, and Door.
    static void classify(XoDbDatabase* db) {
        auto* const tree = new ZelDbClassificationDef;
        ASSERT_EQ(ZelDbClassificationDefDictionary(db).add(L"Use", tree), ErrorStatus::Ok);
        XoDbObjectId wall, other;
        tree->addClassification(L"Wall", {}, wall);
        tree->addClassification(L"Exterior", wall, other);
        tree->addClassification(L"Door", {}, other);
        tree->close();
    }
    static XoDbObjectId node(XoDbDatabase* db, const wchar_t* name) {
        return Opened<ZelDbClassificationDef>(ZelDbClassificationDefDictionary(db).idOf(L"Use"))->find(name);
    }
    XoDbObjectId addClassifiedBox(XoDbDatabase* db, const wchar_t* classification) {
        auto* const box = new ZelDbMassElem;
        box->setClassifications({node(db, classification)});
        return add(box, db->modelSpaceId());
    }
};

}  // namespace

TEST_F(PropertySets, AcceptOnlyValuesThatFitAndShowThemFormatted) {
    auto* const list = new ZelDbListDef;
    auto* const format = new ZelDbScheduleDataFormat;
    XoDbObjectId listId, formatId;
    list->setItems({L"Oak", L"Ash"});
    format->setValues({.prefix = L"<", .suffix = L">", .precision = 1, .trueText = L"yes", .undefinedText = L"-"});
    ZelDbListDefDictionary(database()).add(L"Woods", list, &listId);
    ZelDbScheduleDataFormatDictionary(database()).add(L"Angled", format, &formatId);
    list->close();
    format->close();
    const XoDbObjectId line = addLine();
    const XoDbObjectId set = attach({line, {}}, define(L"D", {}, nullptr,
                                                       {{.name = L"Real", .type = Type::Real, .format = formatId},
                                                        {.name = L"Flag", .type = Type::TrueFalse, .format = formatId},
                                                        {.name = L"Mark", .type = Type::AlphaIncrement},
                                                        {.name = L"Wood", .type = Type::List, .listDefinition = listId},
                                                        {.name = L"Fixed", .defaultData = L"x", .isLocked = true}}));
    // The rows build on each other, as they write to one set, and a refused value must leave what
    // was there: Wood keeps Ash when Elm, which is not in the list, is refused. Mark counts in
    // letters from 1, so 0 is refused, 26 would be Z and 28 becomes AB. At one decimal 1.26 rounds
    // to 1.3.
    const struct {
        const wchar_t* property;
        ZelVariant value;
        bool isAccepted;
        const wchar_t* shown;
    } cases[] = {{L"Real", L"text", false, L"-"}, {L"Real", 2, true, L"<2.0>"},     {L"Real", 1.26, true, L"<1.3>"},
                 {L"Flag", true, true, L"<yes>"}, {L"Mark", 0, false, L"A"},        {L"Mark", 28, true, L"AB"},
                 {L"Wood", L"Ash", true, L"Ash"}, {L"Wood", L"Elm", false, L"Ash"}, {L"Fixed", L"y", false, L"x"}};
    for (const auto& c : cases) {
        EXPECT_EQ(setValue(set, c.property, c.value), c.isAccepted ? ErrorStatus::Ok : ErrorStatus::InvalidInput);
        EXPECT_EQ(valueOf(line, (std::wstring(L"d:") + c.property).c_str()), c.shown);
    }
    saveAndReopen();
    EXPECT_EQ(valueOf(modelEntities()[0], L"D:Real") + valueOf(modelEntities()[0], L"D:Flag"), L"<1.3><yes>");
}

// Of the pieces of an object, each gets a number of its own.
TEST_F(PropertySets, GiveTheirValuesToPiecesAlsoIfTheyAllowNoEdits) {
    const XoDbObjectId line = addLine(), piece = addLine();
    // Number counts up for each new set: the line takes 1, so the piece must get 2, while Use is
    // copied as it is.
    const XoDbObjectId definition = define(
        L"Room", {}, nullptr, {{.name = L"Number", .type = Type::AutoIncrement, .defaultData = 1}, {.name = L"Use"}});
    EXPECT_EQ(setValue(attach({line, {}}, definition), L"Use", L"Office"), ErrorStatus::Ok);
    // Access is changed only after Office has been entered; the copy below must then still bring
    // the value into the new set.
    EXPECT_EQ(Opened<ZelDbPropertySetDef>(definition, kWrite)->setAccess(true, false), ErrorStatus::Ok);
    EXPECT_EQ(ZelScheduleDataUtils::copyPropertySets(*Opened<XoDbObject>(line), *Opened<XoDbObject>(piece, kWrite)),
              ErrorStatus::Ok);
    EXPECT_EQ(valueOf(piece, L"Room:Use"), L"Office");
    EXPECT_EQ(valueOf(piece, L"Room:Number"), L"2");
}

// Each case switches the property to another type and back, comparing the text before, between and
// after. The way back shows that the entry itself is kept: the text " 007 " reads 7 as an integer,
// yet returns with its blanks and zeros.
TEST_F(PropertySets, KeepTheirValuesWhenThePropertyGetsAnotherType) {
    // 3000000000 exceeds the largest 32-bit integer, 2147483647, so it stays as entered, while the
    // real 7.0 converts because it has no fraction. The sum 0.1 + 0.2 needs 17 digits to be told
    // from 0.3.
    const struct {
        ZelVariant value;
        Type type;
        const wchar_t* shown;  // What the type cannot say stays as it was entered.
    } cases[] = {
        {90, Type::Text, L"90"},
        {7.25, Type::Text, L"7.25"},
        {0.1 + 0.2, Type::Text, L"0.30000000000000004"},
        {100000.0, Type::Text, L"100000"},
        {true, Type::Text, L"True"},
        {L"90", Type::Integer, L"90"},
        {L" 007 ", Type::Integer, L"7"},
        {L"-7.25", Type::Real, L"-7.25"},
        {L"101a", Type::Integer, L"101a"},
        {L"7.25", Type::Integer, L"7.25"},
        {L"5'6\"", Type::Real, L"5'6\""},
        {L"1e5", Type::Integer, L"1e5"},
        {L"3000000000", Type::Integer, L"3000000000"},
        {7.0, Type::Integer, L"7"},
        {7.25, Type::Integer, L"7.25"},
        {90, Type::Real, L"90"},
        {L"true", Type::TrueFalse, L"True"},
        {L"yes", Type::TrueFalse, L"yes"},
        {L"", Type::Integer, L""},
        {3, Type::AlphaIncrement, L"C"},
    };
    for (const auto& c : cases) {
        const Type former = c.value.type() == ZelVariant::kInt32  ? Type::Integer
                            : c.value.type() == ZelVariant::kReal ? Type::Real
                            : c.value.type() == ZelVariant::kBool ? Type::TrueFalse
                                                                  : Type::Text;
        const XoDbObjectId line = addLine(), definition = define(L"D", {}, nullptr, {{.name = L"P", .type = former}});
        setValue(attach({line, {}}, definition), L"P", c.value);
        const std::wstring before = valueOf(line, L"D:P");
        SCOPED_TRACE(xoToUtf8(before) + " as " + xoToUtf8(Zel::propertyTypeName(c.type)));
        // The definition changes first, then the set is synchronized with it. Each Opened is a
        // temporary that ends with its statement, so the two are not held together.
        const auto setType = [&](Type type) {
            inCommand([&] {
                EXPECT_EQ(Opened<ZelDbPropertySetDef>(definition, kWrite)
                              ->replaceProperty({.name = L"P", .type = type, .id = 1}),
                          ErrorStatus::Ok);
                EXPECT_EQ(Opened<ZelDbPropertySet>(Zel::propertySetsOf(line)[0], kWrite)->synchronize(),
                          ErrorStatus::Ok);
            });
        };
        setType(c.type);
        EXPECT_EQ(valueOf(line, L"D:P"), c.shown);
        setType(former);
        EXPECT_EQ(valueOf(line, L"D:P"), before);
        // Frees the name D, which the next case defines again.
        ZelDbPropertySetDefDictionary(database()).rename(L"D", L"Former");
        ZelDbPropertySetDefDictionary(database()).remove(L"Former");
    }
}

// The repeated attachment must get 101 and AA, the successors of 100 and Z; if undo left the
// counters alone, it would get 102 and AB.
TEST_F(PropertySets, IncrementsCountNewSetsAndUndoRestoresTheCount) {
    const XoDbObjectId definition = define(L"D", {}, nullptr,
                                           {{.name = L"N", .type = Type::AutoIncrement, .defaultData = 100},
                                            {.name = L"A", .type = Type::AlphaIncrement, .defaultData = L"Z"}});
    const XoDbObjectId first = addLine(), second = addLine();
    inCommand([&] { attach({first, {}}, definition); });
    inCommand([&] { attach({second, {}}, definition); });
    run(L"U\n");
    EXPECT_EQ(setsOf(second), L"");
    inCommand([&] { attach({second, {}}, definition); });
    EXPECT_EQ(valueOf(first, L"D:N") + valueOf(first, L"D:A"), L"100Z");
    EXPECT_EQ(valueOf(second, L"D:N") + valueOf(second, L"D:A"), L"101AA");
    EXPECT_EQ(Zel::addPropertySet(*Opened<XoDbObject>(first, kWrite), definition), ErrorStatus::DuplicateKey);
}

// A set can belong to the line itself or to the line as seen through one insertion, and the more
// specific one wins: through first the value is 1, through second it falls back to the line's own
// 7.
TEST_F(PropertySets, InsertionsOfOneBlockKeepTheirOwnValues) {
    const XoDbObjectId definition = define(L"D", {}), block = newBlock(L"B"), line = addLine(block);
    const XoDbObjectId first = add(new XoDbBlockReference({}, block)), second = add(new XoDbBlockReference({}, block));
    attach({line, {}}, definition);
    inCommand([&] { setValue(attach({line, {first}}, definition), L"Number", 1); });
    // The number after @ tells how many outer insertions of the path the set leaves out: 0 for the
    // set made through first, 1 for the line's own.
    EXPECT_EQ(setsOf(line, {first}), L"D@0 D@1");
    EXPECT_EQ(valueOf({line, {first}}, L"D:Number") + valueOf({line, {second}}, L"D:Number"), L"17");

    XoDbIdMapping mapping;
    inCommand([&] { database()->deepCloneObjects({first}, database()->modelSpaceId(), mapping); });
    const XoDbObjectId copy = mapping.valueOf(first);
    inCommand([&] { EXPECT_EQ(Zel::removePropertySet({line, {first}}, definition), ErrorStatus::Ok); });
    // With its set removed, first falls back to 7, while the copy keeps the 1 it was cloned with.
    EXPECT_EQ(valueOf({line, {first}}, L"D:Number") + valueOf({line, {copy}}, L"D:Number"), L"71");
    run(L"U\n");
    EXPECT_EQ(valueOf({line, {first}}, L"D:Number"), L"1");
    // The U above brought the removed set back. These two undo the cloning and then the
    // attachment, which leaves the line's own set, and REDO repeats the attachment.
    run(L"U\nU\n");
    EXPECT_EQ(setsOf(line, {first}), L"D@1");
    run(L"REDO\n");
    EXPECT_EQ(valueOf({line, {first}}, L"D:Number"), L"1");
}

// Three places seen through one insertion get the numbers 1, 2 and 3. The pieces must take these
// over although exploding shortens the paths that lead to them.
TEST_F(PropertySets, PiecesOfAnExplodedInsertionTakeOverItsValues) {
    const XoDbObjectId definition = define(L"D", {}, nullptr,
                                           {{.name = L"Number", .type = Type::Integer, .defaultData = 7},
                                            {.name = L"Count", .type = Type::AutoIncrement}});
    const XoDbObjectId innerBlock = newBlock(L"Inner"), innerLine = addLine(innerBlock);
    const XoDbObjectId outerBlock = newBlock(L"Outer"), line = addLine(outerBlock), bare = addLine(outerBlock);
    const XoDbObjectId inner = add(new XoDbBlockReference({}, innerBlock), outerBlock);
    // The insertion to explode is added after the other one, because the command below picks its
    // object with Last.
    const XoDbObjectId other = add(new XoDbBlockReference({}, outerBlock)),
                       exploded = add(new XoDbBlockReference({0, 5, 0}, outerBlock));
    attach({line, {}}, definition);
    const ZelObjectEntry places[] = {{line, {exploded}}, {bare, {exploded}}, {innerLine, {exploded, inner}}};
    for (int value = 1; const ZelObjectEntry& place : places)
        setValue(attach(place, definition), L"Number", value++);
    const std::wstring count = valueOf(places[2], L"D:Count");

    // Strings the numbers of the model space entities together. The insertion left whole is tested
    // first, since it is a block reference too; other references are asked for the line inside
    // them.
    const auto values = [&](std::wstring text = {}) {
        for (const XoDbObjectId id : modelEntities())
            text += id == other                               ? valueOf({line, {other}}, L"D:Number") + L" "
                    : id.isKindOf(XoDbBlockReference::desc()) ? valueOf({innerLine, {id}}, L"D:Number")
                                                              : valueOf(id, L"D:Number");
        return text;
    };
    const auto explodeLast = [&] {
        session().type(L"EXPLODE\nLast\n\n");
        run();
    };
    // Yields two lines and the inner insertion, whose line now has a path of one step. The second
    // call explodes that insertion, and its line ends up in model space with no path.
    explodeLast();
    EXPECT_EQ(values(), L"7 123") << xoToUtf8(output());
    explodeLast();
    EXPECT_EQ(values(), L"7 123");
    // The count travels along and is not drawn anew, unlike the number of a piece filled by
    // copyPropertySets.
    EXPECT_EQ(valueOf(modelEntities().back(), L"D:Count"), count);
    saveAndReopen();
    EXPECT_EQ(valueOf(modelEntities().back(), L"D:Number"), L"3");
}

// The line lies two insertions deep: the reference in this drawing and the insertion of B inside
// it. The referenced file holds the set Inner, this drawing holds Outer, and both must show after
// each step.
TEST_F(PropertySets, ValuesInsideAReferenceSurviveReopenReloadAndBind) {
    const std::wstring path = saveDrawing(L"floor.dwg", [&](XoDbDatabase& floor) {
        const XoDbObjectId block = newBlock(L"B", &floor), line = addLine(block);
        const XoDbObjectId insertion = add(new XoDbBlockReference({}, block), floor.modelSpaceId());
        setValue(attach({line, {insertion}}, define(L"Inner", {}, &floor)), L"Number", 2);
    });
    attachReference(path);
    // Looked up afresh at each call, so no ids have to stay valid over a reload or reopening.
    const auto nestedLine = [&] {
        const XoDbObjectId outer = modelEntities()[0], inner = shownBy(outer)[0];
        return ZelObjectEntry{shownBy(inner)[0], {outer, inner}};
    };
    setValue(attach(nestedLine(), define(L"Outer", {})), L"Number", 1);

    // The steps are cumulative: each starts from what the previous one left, and U and REDO act on
    // the bind. The third saves and reopens while the reference is unloaded, so Outer must last
    // without the line it belongs to.
    const std::function<void()> steps[] = {
        [&] { saveAndReopen(); },
        [&] { inCommand([] { xoedXrefReload({L"floor"}); }); },
        [&] {
            inCommand([] { xoedXrefUnload(L"floor"); });
            saveAndReopen();
            inCommand([] { xoedXrefReload({L"floor"}); });
        },
        [&] { inCommand([] { EXPECT_EQ(xoedXrefBind(L"floor", false), ErrorStatus::Ok); }); },
        [&] { run(L"U\n"); },
        [&] { run(L"REDO\n"); },
        [&] { saveAndReopen(); }};
    for (const auto& step : steps) {
        step();
        const ZelObjectEntry line = nestedLine();
        EXPECT_EQ(setsOf(line.id, line.path), L"Inner@1 Outer@0") << &step - steps;
        EXPECT_EQ(valueOf(line, L"Outer:Number") + valueOf(line, L"Inner:Number"), L"12") << &step - steps;
    }
}

TEST_F(PropertySets, CopyIntoADrawingWithItsOwnDefinitionsMatchesByName) {
    XoDbDatabase source({.withoutDocument = true});
    classify(&source);
    classify(database());
    // Name comes second here and first in the source, so matching by position would put n into the
    // wrong property. Other is unknown to the source and shows its default.
    define(L"D", {L"ZelDbMassElem"}, nullptr, {{.name = L"Other", .defaultData = L"o"}, {.name = L"Name"}});
    const XoDbObjectId box = addClassifiedBox(&source, L"Door");
    setValue(attach({box, {}}, define(L"D", {}, &source, {{.name = L"Name"}})), L"Name", L"n");

    ASSERT_EQ(database()->insert(XoGeMatrix3d(), &source), ErrorStatus::Ok);
    const XoDbObjectId copy = modelEntities()[0];
    EXPECT_EQ(valueOf(copy, L"D:Name") + valueOf(copy, L"D:Other"), L"no");
    EXPECT_EQ(*Opened<ZelDbEntity>(copy)->classifications(), XoDbObjectIdArray{node(database(), L"Door")});
}

// This drawing has no tree at first, so the insertion must bring Exterior along with its parent
// Wall. It does have a Limited of its own, made for lines and without Number.
TEST_F(PropertySets, CopiesBringClassificationsThatTheDrawingLacks) {
    XoDbDatabase source({.withoutDocument = true});
    classify(&source);
    const XoDbObjectId box = addClassifiedBox(&source, L"Exterior");
    const XoDbObjectId limited = define(L"Limited", {L"ZelDbMassElem"}, &source);
    Opened<ZelDbPropertySetDef>(limited, kWrite)->setClassificationFilter({node(&source, L"Exterior")});
    setValue(attach({box, {}}, limited), L"Number", 1);
    define(L"Limited", {L"XoDbLine"}, nullptr, {{.name = L"Other"}});
    inCommand([&] { ASSERT_EQ(database()->insert(XoGeMatrix3d(), &source), ErrorStatus::Ok); });
    const XoDbObjectId copy = modelEntities()[0], exterior = node(database(), L"Exterior");
    EXPECT_EQ(*Opened<ZelDbEntity>(copy)->classifications(), XoDbObjectIdArray{exterior});
    EXPECT_EQ(Opened<ZelDbClassification>(exterior)->parent(), node(database(), L"Wall"));
    EXPECT_EQ(valueOf(copy, L"Limited:Number"), L"1");
    // The drawing's filter still asks for lines, so the definition does not apply to the box;
    // cleaning must spare the set all the same.
    EXPECT_FALSE(ZelPsdFilters(definitionId(L"Limited")).appliesTo(copy));
    int removed = 0;
    EXPECT_EQ(Zel::cleanPropertySetDef(definitionId(L"Limited"), removed), ErrorStatus::Ok);
    EXPECT_EQ(removed, 0);
}

// appliesTo and rejects are asked separately because both can be false: a class that is not loaded
// or a missing definition settles nothing.
TEST_F(PropertySets, FilterTestsClassesAndClassifications) {
    XoDbDatabase other({.withoutDocument = true});
    classify(&other);
    classify(database());
    const XoDbObjectId walls = define(L"Walls", {L"XoDbEntity"});
    // The filter lists Wall alone. In the same drawing the child Exterior is rejected, whereas a
    // box from another drawing passes with Wall or Exterior, but not with Door.
    Opened<ZelDbPropertySetDef>(walls, kWrite)->setClassificationFilter({node(database(), L"Wall")});
    const struct {
        const char* name;
        XoDbObjectId definition, object;
        bool applies, rejects;
    } cases[] = {
        {"derived class", define(L"Curves", {L"XoDbCurve"}), addLine(), true, false},
        {"other class", define(L"Texts", {L"XoDbText"}), addLine(), false, true},
        {"class of a module that is not loaded", define(L"Pipes", {L"Pipe"}), addLine(), false, false},
        {"unreadable definition", {}, addLine(), false, false},
        {"host entity without classifications", walls, addLine(), false, true},
        {"listed classification", walls, addClassifiedBox(database(), L"Wall"), true, false},
        {"child in the same drawing", walls, addClassifiedBox(database(), L"Exterior"), false, true},
        {"same name in another drawing", walls, addClassifiedBox(&other, L"Wall"), true, false},
        {"child in another drawing", walls, addClassifiedBox(&other, L"Exterior"), true, false},
        {"other name in another drawing", walls, addClassifiedBox(&other, L"Door"), false, true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ZelPsdFilters(c.definition).appliesTo(c.object), c.applies) << c.name;
        EXPECT_EQ(ZelPsdFilters(c.definition).rejects(c.object), c.rejects) << c.name;
    }
}
