/*
 * Runs the commands that show, edit, merge, renumber and clean property data, and checks both the
 * printed text and the stored values. Answers for a dialog are laid down before its command runs;
 * typed text and clicks are lined up and then played by run. The fixture gives w1 and w2 the set
 * Hardwired and leaves w3 without it, so most value checks end in "none" for w3. The last tests
 * call grips, text conversion and the copying object directly.
 */
#include "base/automation/ObjectCopy.h"
#include "base/display/CollectingStreams.h"
#include "base/grip/GripManager.h"
#include "base/properties/DataLocation.h"
#include "base/properties/ListDef.h"
#include "base/properties/ScheduleDataFormat.h"
#include "schedule/commands/AttributeFromText.h"
#include "schedule/commands/ScheduleDataSupport.h"
#include "schedule/grips/DataLocationGrip.h"
#include "siblings/project/Project.h"
#include "system/files/File.h"
#include "tests/schedule/ScheduleTest.h"

namespace {

class DataCommands : public ScheduleTest {
protected:
    // The order matters: attached one after the other, w1 gets number 1 and w2 number 2, on which
    // later checks rely. Reading the output at the end throws away what the setup printed.
    DataCommands() {
        addThreeWalls();
        hardwire();
        attach({w1, {}}, definitionId(L"Hardwired"));
        attach({w2, {}}, definitionId(L"Hardwired"));
        output();
    }
    // The increment is fixed at 10, so a start of 101 gives 101, 111, 121. The command is typed
    // but not yet run, which lets the caller add clicks on walls before calling run.
    void startRenumbering(const wchar_t* property, const wchar_t* start = L"101", const wchar_t* attaches = L"yes") {
        answer(L"ZelUiDlgScheduleRenumber",
               {{L"property", property}, {L"start", start}, {L"increment", L"10"}, {L"attach", attaches}});
        type(L"ZelPropertyRenumberData\n");
    }
    // Joins the values of w1, w2 and w3 with spaces. A missing set reads "none" and an empty value
    // leaves nothing between the spaces, so two empty values and a missing set give "  none".
    std::wstring wallValues(const wchar_t* name) {
        return valueOf(w1, name) + L" " + valueOf(w2, name) + L" " + valueOf(w3, name);
    }
};

}  // namespace

TEST_F(DataCommands, HardwireAddsOnlyWhatIsMissing) {
    auto* const list = new ZelDbListDef;
    list->setItems({L"Oak"});
    ZelDbListDefDictionary(database()).add(L"Woods", list);
    list->close();
    EXPECT_EQ(Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"))->properties().size(), 13u);
    // With the name Hardwired free again, the second hardwire makes that definition anew but finds
    // the formats and the list in place and leaves them alone.
    ZelDbPropertySetDefDictionary(database()).rename(L"Hardwired", L"Former");
    hardwire();
    const std::wstring printed = output();
    EXPECT_TRUE(contains(printed, L"Property data [Edit/Browse/Sets/Formats/Renumber/Anchor]"));
    EXPECT_TRUE(contains(printed, L"\"WestCoast\" already there.\nSchedule data format \"EastCoast\" already there."));
    attach({w1, {}}, definitionId(L"Hardwired"));
    // "Oak" shows that the new definition uses the list changed above; "AA" shows that w1 still
    // has its old set under the new name.
    EXPECT_EQ(valueOf(w1, L"Hardwired:List - Locked") + valueOf(w1, L"Former:AlphaIncrement - Locked"), L"OakAA");
}

TEST_F(DataCommands, CommandLineEditAsksByTypeAndCountsTheResults) {
    // The cases build on each other, since nothing is undone between them. The first sets Integer
    // to 777, and the later ones with faulty names check that it is still 777. The empty lines
    // typed at the end answer the remaining prompts.
    const struct {
        const wchar_t *typed, *printed, *property, *values;
    } cases[] = {
        {L"Hardwired:Integer\n777\n\n", L"1 object(s) do not have this property set.\nThe value was set on 2",
         L"Hardwired:Integer", L"777 777 none"},
        {L"hardwired:real\n-1.5\n\n", L"set on 2", L"Hardwired:Real", L"-1.5 -1.5 none"},
        {L"Hardwired:Text\ntwo words\n\n", L"<Default Text>", L"Hardwired:Text", L"two words two words none"},
        {L"Hardwired:TrueFalse\nF\n\n", L"[False] <True>", L"Hardwired:TrueFalse", L"False False none"},
        {L"Hardwired:Integer - Locked\n1\n\n", L"could not be set on 2", L"Hardwired:Integer - Locked",
         L"456 456 none"},
        {L"Hardwired:\n\n", L"name of the property is missing", L"Hardwired:Integer", L"777 777 none"},
        {L":Integer\n\n", L"name of the definition is missing", L"Hardwired:Integer", L"777 777 none"},
        {L"Hardwired\n\n", L"a colon", L"Hardwired:Integer", L"777 777 none"},
        {L"Hardwired:Colour\n\n", L"no such property.", L"Hardwired:Integer", L"777 777 none"},
        {L"Hardwired:Text - Not Set\n", L"Definition:Property", L"Hardwired:Text - Not Set", L"  none"},
        {L"Hardwired:Foreign Text\nF30\n\n", L"set on 2", L"Hardwired:Foreign Text", L"F30 F30 none"},
        {L"Hardwired:Foreign Real\n1.5\n\n", L"set on 2", L"Hardwired:Foreign Real", L"1.5 1.5 none"},
        {L"Hardwired:Foreign TrueFalse\nT\n\n", L"set on 2", L"Hardwired:Foreign TrueFalse", L"True True none"},
    };
    // Adds "Foreign Text", "Foreign Real" and "Foreign TrueFalse", which the last three cases set
    // in the same way as ordinary properties.
    for (const ZelPropertyType type : {ZelPropertyType::Text, ZelPropertyType::Real, ZelPropertyType::TrueFalse})
        Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"), kWrite)
            ->addForeignProperty({.name = ZelRmCString(L"Foreign ") + Zel::propertyTypeName(type), .type = type});
    for (const auto& c : cases) {
        select({w1, w2, w3});
        run(std::wstring(L"-ZelPropertyDataEdit\n") + c.typed);
        EXPECT_TRUE(contains(output(), c.printed));
        EXPECT_EQ(wallValues(c.property), c.values);
    }
}

TEST_F(DataCommands, LockedLayersAndDeniedAccessProtectValues) {
    // The walls are on layer 0. Both edit commands leave them out of the selection, and
    // renumbering refuses the click, so w1 keeps number 1.
    run(L"LAYER Lock 0\n\n");
    select({w1});
    run(L"ZelPropertyDataEdit\n\n");
    EXPECT_TRUE(contains(output(), L"left out; 0 remain.\nSelect"));
    type(L"ZelPropertyDataReferenced\n"), click(5, 0.5);
    run(L"\n\n");
    EXPECT_TRUE(contains(output(), L"left out; 0 remain."));
    startRenumbering(L"Hardwired:AutoIncrement");
    click(5, 0.5);
    run(L"\n");
    EXPECT_TRUE(contains(output(), L"locked layer"));
    EXPECT_EQ(valueOf(w1, L"Hardwired:AutoIncrement"), L"1");

    // The unknown name Nobody is reported and the command asks again; then Hardwired is taken and
    // access to it denied. The layer is unlocked first, so that the refusal below comes from the
    // access and not from the lock.
    run(L"LAYER Unlock 0\n\nZelPropertySetAccess\nNobody\nHardwired\n\nNo\n\n");
    EXPECT_TRUE(contains(output(), L"no property set definition \"Nobody\""));
    answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", L"1"}});
    select({w1});
    run(L"ZelPropertyDataEdit\n");
    EXPECT_TRUE(contains(output(), L"cannot be set"));
    EXPECT_EQ(valueOf(w1, L"Hardwired:Integer"), L"234");
}

TEST_F(DataCommands, ARefusedWorksheetChangesNothingAndOthersReportWhatDoesNotApply) {
    // In the first five cases one field is wrong, and the valid Integer field beside it must not
    // be stored either: the values stay 234. The sixth stores 1 where the set exists and reports
    // where it is missing. The seventh attaches the set to w3, so the last case changes three
    // walls; it also shows that feet and inches are accepted for a real.
    const struct {
        Fields fields;
        const char* message;
        const wchar_t* values;
    } cases[] = {
        {{{L"Hardwired:Integer", L"1"}, {L"Hardwired:Real", L"many"}},
         "\nHardwired:Real cannot be set to \"many\": it is not a number.",
         L"234 234 none"},
        {{{L"Hardwired:Integer", L"1"}, {L"Hardwired:TrueFalse", L"no"}},
         "\nHardwired:TrueFalse cannot be set to \"no\": the choices are True, False.",
         L"234 234 none"},
        {{{L"Hardwired:Integer", L"1"}, {L"Hardwired:Misspelt", L"2"}},
         "\nThe property set \"Hardwired\" has no property \"Misspelt\".",
         L"234 234 none"},
        {{{L"Hardwired:Integer", L"1"}, {L"Hardwierd:Real", L"2"}},
         "\nThere is no property set definition \"Hardwierd\".",
         L"234 234 none"},
        {{{L"Hardwired:Integer", L"1"}, {L"detach", L"Loked"}},
         "\nThere is no property set definition \"Loked\".",
         L"234 234 none"},
        {{{L"Hardwired:Integer", L"1"}, {L"detach", L"Locked"}},
         "\nThe property set \"Hardwired\" is missing on 1 object(s).\nThe property set \"Locked\" is missing on 3 "
         "object(s).",
         L"1 1 none"},
        {{{L"Hardwired:Integer", L"2"}, {L"attach", L"Hardwired"}}, "", L"2 2 2"},
        {{{L"Hardwired:Real", L"5'6\""}, {L"Hardwired:Integer", L"3"}}, "", L"3 3 3"},
    };
    for (const auto& c : cases) {
        answer(L"ZelUiWshtEditScheduleData", c.fields);
        select({w1, w2, w3});
        run(L"ZelPropertyDataEdit\n");
        // Compares the whole output, so an additional message would fail the check as well.
        EXPECT_EQ(xoToUtf8(output()), std::string("\nCommand: ZelPropertyDataEdit\n") + c.message);
        EXPECT_EQ(wallValues(L"Hardwired:Integer"), c.values);
    }
}

TEST_F(DataCommands, RefuseAPrecisionAndAnIncrementThatMakeNoSense) {
    answer(L"ZelUiDlgScheduleDataFormatDict", {{L"name", L"Rough"}, {L"precision", L"-1"}});
    run(L"ZelPropertyFormatDefine\n");
    EXPECT_TRUE(contains(output(), L"precision cannot be set to \"-1\": it must not be negative."));
    // The refused format must not be stored under its name either.
    EXPECT_FALSE(ZelDbScheduleDataFormatDictionary(database()).has(L"Rough"));
    answer(L"ZelUiDlgScheduleRenumber", {{L"property", L"Hardwired:Integer"}, {L"increment", L"0"}});
    run(L"ZelPropertyRenumberData\n");
    EXPECT_TRUE(contains(output(), L"increment cannot be set to \"0\": it must not be zero."));
}

TEST_F(DataCommands, DumpSyncCleanAndPurgeWorkOnTheChosenSets) {
    // Nothing matches "x*", so the command asks a second time. "lock*" then finds Locked, which
    // shows that case does not matter.
    run(L"ZelPropertySetDefDump\nx*\nlock*\n");
    EXPECT_TRUE(contains(output(),
                         L"No property set definition matches.\nNames of the property set definitions <*>: lock*\n"
                         L"Property set definition Locked, for ZelDbWall\n  Text (Text) = Default Text"));
    type(L"ZelPropertySetDump\n");
    click(5, 0.5);
    run(L"\n");
    EXPECT_TRUE(contains(output(), L"no property set \"Locked\".\nProperty set Hardwired of"));
    run(L"ZelPropertySetDump all\n");
    // The letter B belongs to w2, the second wall to get the set, so the dump goes beyond the wall
    // that was clicked before.
    EXPECT_TRUE(contains(output(), L"AlphaIncrement = B"));

    // The present sets keep the default that a new property had first.
    const auto setDefault = [&](int32_t value) {
        const Opened<ZelDbPropertySetDef> definition(definitionId(L"Hardwired"), kWrite);
        const ZelPropertyDef* const former = definition->property(L"New");
        // The first call finds no property New and adds it with id 0. Later calls replace it under
        // the id it already has, so the values stored in the sets still belong to it.
        const ZelPropertyDef property{
            .name = L"New", .type = ZelPropertyType::Integer, .defaultData = value, .id = former ? former->id : 0};
        former ? definition->replaceProperty(property) : definition->addProperty(property);
    };
    setDefault(1);
    run(L"ZelPropertySetDefSync No\n");
    setDefault(2);
    run(L"ZelPropertySetDefSync Yes\n\n");
    setDefault(3);
    // Neither of the two syncs, nor the defaults 2 and 3, changes the 1 that the sets hold.
    EXPECT_EQ(wallValues(L"Hardwired:New"), L"1 1 none");

    const XoDbObjectId line = add(new XoDbLine({0, 0, 0}, {1, 0, 0}));
    // Hardwired is meant for walls, so the line should not have it. Cleaning removes that one set
    // and leaves the walls alone; the purge then takes the set from w1, and the single name left
    // in the last check is that of w2.
    attach({line, {}}, definitionId(L"Hardwired"));
    run(L"ZelPropertySetClean\nHard*\n");
    EXPECT_TRUE(contains(output(), L"Cleaning Hardwired: 1 property set(s) removed."));
    run(L"ZelPropertySetPurge 5,0.5\n\n");
    EXPECT_EQ(setsOf(line) + setsOf(w1) + setsOf(w2), L"Hardwired@0");
}

TEST_F(DataCommands, NumbersAreNeverGivenTwice) {
    const auto numbers = [&] { return wallValues(L"Hardwired:New") + L" " + wallValues(L"Hardwired:AutoIncrement"); };
    // Adds a counting property that starts at 10. The present sets are numbered at once, 10 for w1
    // and 11 for w2, and w3 gets 12 when it receives the set.
    answer(L"ZelUiDlgPropertySetDefDict", {{L"name", L"Hardwired"}, {L"properties", L"New:AutoIncrement:10"}});
    run(L"ZelPropertySetDefine\n");
    EXPECT_EQ(numbers(), L"10 11 none 1 2 none");
    attach({w3, {}}, definitionId(L"Hardwired"));
    EXPECT_EQ(numbers(), L"10 11 12 1 2 3");

    startRenumbering(L"Hardwired:New", L"101");
    click(5, 0.5), click(20.5, 5);
    run(L"\n");
    // w3 now stands for a new wall, while the former one stays in the drawing and keeps its
    // numbers. After renumbering, the largest value of New is 111, so the new wall gets 112;
    // AutoIncrement goes on from 3 to 4.
    w3 = addWall({30, 0, 0}, {30, 10, 0});
    attach({w3, {}}, definitionId(L"Hardwired"));
    EXPECT_EQ(numbers(), L"101 111 112 1 2 4");

    // A lower start does not lead to numbers that are taken.
    answer(L"ZelUiDlgPropertySetDefDict", {{L"name", L"Hardwired"}, {L"properties", L"New:AutoIncrement:9"}});
    run(L"ZelPropertySetDefine\n");
    w3 = addWall({30, 0, 0}, {30, 10, 0});
    attach({w3, {}}, definitionId(L"Hardwired"));
    // The start of 9 is ignored because 112 is in use, so the next number is 113.
    EXPECT_EQ(numbers(), L"101 111 113 1 2 5");

    // A file with larger numbers is inserted.
    const std::wstring path = session().home() + L"/numbers.dwg";
    // The wall has 500 while the file is saved and 112 afterwards, so that 500 remains in the
    // file. Once the file is inserted, the next wall must get 501.
    setValue(Zel::findPropertySet(w3, definitionId(L"Hardwired")), L"New", 500);
    ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
    setValue(Zel::findPropertySet(w3, definitionId(L"Hardwired")), L"New", 112);
    run(L"INSERT " + path + L"\n100,100 1 0\n\n");
    w3 = addWall({30, 0, 0}, {30, 10, 0});
    attach({w3, {}}, definitionId(L"Hardwired"));
    EXPECT_EQ(numbers(), L"101 111 501 1 2 6");
}

TEST_F(DataCommands, MergeKeepsTheNumbersOfTheTarget) {
    // The old set counts from 7, which gives the walls 7, 8 and 9. On merging, w1 and w2 keep
    // their 1 and 2; w3 had no number in Hardwired and takes over the 9.
    const XoDbObjectId source =
        define(L"Old", {L"ZelDbWall"}, nullptr,
               {{.name = L"AutoIncrement", .type = ZelPropertyType::AutoIncrement, .defaultData = 7}});
    for (const XoDbObjectId wall : {w1, w2, w3})
        attach({wall, {}}, source);
    run(L"ZelPropertySetDefMerge\nOld\nHardwired\nNo\nYes\n");
    EXPECT_EQ(wallValues(L"Hardwired:AutoIncrement"), L"1 2 9");
}

TEST_F(DataCommands, MergeMovesValuesByName) {
    const XoDbObjectId source = define(L"Old", {L"ZelDbWall"}, nullptr,
                                       {{.name = L"Extra", .defaultData = L"x"},
                                        {.name = L"Integer", .type = ZelPropertyType::Integer, .defaultData = 5}});
    for (const XoDbObjectId wall : {w1, w2, w3})
        attach({wall, {}}, source);
    // Makes w1 differ from the default of 234. In the first case this 1 is kept, while w2, still
    // at the default, and w3, without the set, take 5 from the old set.
    setValue(Zel::findPropertySet(w1, definitionId(L"Hardwired")), L"Integer", 1);
    // The first case also offers Old as its own target, which is not accepted, so the name is
    // asked for again. In the second, answering Yes twice lets 5 replace even the 1 on w1 and
    // takes the old sets away. In the third, merging into Locked, both sets stay as they were.
    const struct {
        const wchar_t *typed, *integers, *olds;
    } cases[] = {{L"Old\nOld\nHardwired\n\n\n", L"1 5 5", L"x x x"},
                 {L"Old\nHardwired\nYes\nYes\n", L"5 5 5", L"none none none"},
                 {L"Old\nLocked\nYes\nYes\n", L"1 234 none", L"x x x"}};
    for (const auto& c : cases) {
        run(std::wstring(L"ZelPropertySetDefMerge\n") + c.typed);
        EXPECT_EQ(wallValues(L"Hardwired:Integer"), c.integers);
        EXPECT_EQ(wallValues(L"Old:Extra"), c.olds);
        // Takes the merge back so that the next case starts from the same values.
        run(L"U\n");
    }
}

TEST_F(DataCommands, RenumberSkipsWhatItCannotNumberAndKeepsTheNumber) {
    startRenumbering(L"Hardwired:AutoIncrement");
    // w1 is clicked twice and the question about numbering it again is answered with No. That uses
    // up no number, so w3 gets 121, and it gets the set as well because attaching is allowed.
    click(5, 0.5), click(20.5, 5), click(5, 0.5), type(L"No\n"), click(3, 20.5);
    run(L"\n");
    EXPECT_EQ(wallValues(L"Hardwired:AutoIncrement"), L"101 111 121");
    // Numbered objects are highlighted while the command runs; no highlight may remain after it
    // ends.
    EXPECT_EQ(Opened<XoDbEntity>(w1)->highlightCount(), 0);

    run(L"U\n");
    startRenumbering(L"Hardwired:AlphaIncrement", L"26", L"no");
    // Attaching is off, so w3 is refused and the number stays 26. The first click gives w1 that
    // number, which is Z; the second, confirmed with Yes, gives it 36, which is AJ.
    click(3, 20.5), click(5, 0.5), click(5, 0.5), type(L"Yes\n");
    run(L"\n");
    EXPECT_TRUE(contains(output(), L"does not have the property set"));
    EXPECT_EQ(wallValues(L"Hardwired:AlphaIncrement"), L"AJ B none");

    startRenumbering(L"Hardwired:Integer - Locked");
    click(5, 0.5);
    run(L"\n");
    // A locked property takes no number, so the prompt must not move on to 111.
    EXPECT_FALSE(contains(output(), L"number 111"));

    // The next number would be 2147483650, above the 32-bit limit of 2147483647. The run below
    // therefore types nothing to end the command.
    startRenumbering(L"Hardwired:Integer", L"2147483640");
    click(5, 0.5);
    run();  // there is no next number, so the command has ended
    EXPECT_EQ(valueOf(w1, L"Hardwired:Integer"), L"2147483640");
}

TEST_F(DataCommands, RenumberInAReferenceWritesOnTheLevelOfTheProject) {
    // The reference has a definition of the same name in which the property has another id.
    const std::wstring path = saveFloor([&](XoDbDatabase& floor, XoDbObjectId) {
        define(L"Hardwired", {L"ZelDbWall"}, &floor, {{.name = L"AutoIncrement", .type = ZelPropertyType::Integer}});
    });
    const std::string bytes = bytesOf(path);
    const XoDbObjectId floor = attachReference(path, L"40,0");
    const auto renumber = [&](const wchar_t* start) {
        startRenumbering(L"Hardwired:AutoIncrement", start);
        // The reference is placed at 40,0, so this point is at 5,0.5 in its own drawing and hits
        // the wall there.
        click(45, 0.5);
        run(L"\n");
    };
    renumber(L"131");
    EXPECT_EQ(valueOf({shownBy(floor)[0], {floor}}, L"Hardwired:AutoIncrement"), L"131");
    // At first the number goes into the current drawing, and the file stays as it was. With the
    // level set to 1 below, it is written to the file.
    EXPECT_EQ(bytesOf(path), bytes);

    ZelProject::setLevelInPath(database(), 1);
    renumber(L"141");
    EXPECT_EQ(savedValue(path, L"Hardwired:AutoIncrement"), L"141");

    XoFile otherProcess;
    // A file held open for writing makes the save fail, and 151 is offered again. Further down, a
    // lock file beside the drawing already prevents the change. In both cases 141 must remain in
    // the file.
    ASSERT_EQ(otherProcess.open(path, XoFileMode::Update, XoFileShare::Reading), XoFileStatus::Ok);
    renumber(L"151");
    EXPECT_TRUE(contains(output(), L"its file is in use.\nSelect the object to get number 151"));
    otherProcess.close();
    ASSERT_EQ(otherProcess.open(session().home() + L"/floor.dwk", XoFileMode::Create), XoFileStatus::Ok);
    renumber(L"151");
    EXPECT_TRUE(contains(output(), L"cannot be changed.\nThe object was not numbered."));
    otherProcess.close();
    EXPECT_EQ(savedValue(path, L"Hardwired:AutoIncrement"), L"141");
}

TEST_F(DataCommands, NestedObjectsGetTheirOwnValuesInTheWorksheet) {
    const XoDbObjectId block = newBlock(L"B"), wall = addWall({0, 0, 0}, {10, 0, 0}, block);
    const XoDbObjectId first = add(new XoDbBlockReference({40, 0, 0}, block));
    const XoDbObjectId second = add(new XoDbBlockReference({40, 10, 0}, block));
    // This set belongs to the wall in the block, without a path, and so to both insertions at
    // once.
    setValue(attach({wall, {}}, definitionId(L"Hardwired")), L"Text", L"shared");
    answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", L"9"}});
    type(L"ZelPropertyDataReferenced\n"), click(45, 0.5);
    run(L"\n");
    // The edit gives the first insertion a set of its own. It has the new 9 and takes "shared"
    // from the wall's set; through the second insertion the Integer is still 234.
    EXPECT_EQ(valueOf({wall, {first}}, L"Hardwired:Integer") + valueOf({wall, {first}}, L"Hardwired:Text"), L"9shared");
    EXPECT_EQ(valueOf({wall, {second}}, L"Hardwired:Integer"), L"234");

    type(L"ZelPropertyDataExt\n"), click(45, 0.5);
    run(L"\n");
    EXPECT_TRUE(contains(XoUiScript::instance().transcript().back(), L"Integer=9"));
}

TEST_F(DataCommands, WithoutTheCompanionOnlyCommandLineFormsRemain) {
    ASSERT_EQ(session().unload(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    // The commands that went with the module are now unknown to the host, which would otherwise
    // count as a failure of the test.
    allowUnknownCommands();
    run(L"ZelPropertyDataExt\nZelPropertyData Anchor\n\nZelScheduleTag\n");
    const std::wstring printed = output();
    EXPECT_TRUE(contains(printed, L"Property data [Anchor]: Anchor\nTag anchor [Attach/Free]"));
    EXPECT_TRUE(contains(printed, L"Unknown command"));
    EXPECT_FALSE(contains(printed, L"Select an object"));
}

TEST_F(DataCommands, DataLocationGripMovesTheOverrideAndStretchStillMovesTheWall) {
    const XoDbObjectId wall = addWall({10, 0, 0}, {10, 4, 0});
    const auto stored = [&] {
        return pointText(ZelScheduleDataUtils::getDataLocationOverride(*Opened<ZelDbEntity>(wall))->location());
    };
    // The number of grips before the override exists is the index of the one that is added behind
    // them.
    const size_t ownGrips = ZelGripManager::instance().grips(wall).size();
    inCommand([&] { ZelOverrideScheduleDataLocation::setLocation(*Opened<ZelDbEntity>(wall, kWrite), {5, 5, 0}); });
    const ZelRefPtr<ZelGrip> grip = ZelGripManager::instance().grips(wall).at(ownGrips);
    EXPECT_EQ(pointText(grip->point()), L"5,5");
    // Called directly, the move answers Ok and yet leaves the stored location alone. It changes
    // below, when the grip is dragged with two clicks.
    EXPECT_EQ(grip->moveObject(Opened<XoDbEntity>(wall, kWrite).get(), {1, 2, 0}), ErrorStatus::Ok);
    EXPECT_EQ(stored(), L"5,5");

    select({wall}), click(5, 5), click(6, 7);
    run();
    // The location is stored in the wall's own axes: x runs along the wall, y to its left. The
    // wall starts at 10,0 and points upwards, so 6,7 lies 7 along it and 4 to its left. The first
    // point, 5,5, happens to read the same in both systems.
    EXPECT_EQ(stored(), L"7,4");
    XoArray<XoGePoint3d> points;
    Opened<XoDbEntity>(wall)->gripPoints(points);
    ASSERT_EQ(points.size(), 1u);
    // Dragging the data location must not drag the wall along.
    EXPECT_EQ(pointText(points[0]), L"10,0");
}

TEST_F(DataCommands, DataLocationLinkIsTwoOppositeArcsUnlessItIsVerticalOrEmpty) {
    ZelGripAdditionalGraphicsScheduleDataLocation link;
    // Without a stored location there is nothing to link to, and the update says so.
    EXPECT_EQ(link.update(Opened<XoDbEntity>(w3).get()), ErrorStatus::InvalidInput);
    ZelOverrideScheduleDataLocation::setLocation(*Opened<ZelDbEntity>(w3, kWrite), {4, 0, 0});
    ASSERT_EQ(link.update(Opened<XoDbEntity>(w3).get()), ErrorStatus::Ok);
    // With an offset of 4 the link runs from x = 0 to 8, and its arcs reach 0.4 to both sides of y
    // = 20. An offset of -4 cancels the location, so both ends meet and nothing is drawn. With 3
    // added in z the link is vertical, which draws nothing either.
    const struct {
        XoGeVector3d offset;
        const wchar_t* box;
    } cases[] = {{{4, 0, 0}, L"0,19.6 8,20.4"}, {{-4, 0, 0}, L""}, {{-4, 0, 3}, L""}};
    for (const auto& c : cases) {
        ZelStreamExtents stream(database());
        link.setOffset(c.offset);
        link.draw(w3, &stream);
        const XoDbExtents& box = stream.extents();
        EXPECT_EQ(box.isEmpty() ? L"" : pointText(box.minPoint()) + L" " + pointText(box.maxPoint()), c.box);
    }
}

TEST_F(DataCommands, SupportFunctionsFindStylesLevelsAndClasses) {
    run(L"ZelPolygonAdd 0,0 4,0 4,4 \n");
    const XoDbObjectId polygon = modelEntities().back(), style = Opened<ZelDbEntity>(polygon)->styleId();
    const XoDbObjectId ofStyle = define(L"OfStyle", {});
    Opened<ZelDbPropertySetDef>(ofStyle, kWrite)->setAppliesTo({L"ZelDbPolygonStyle"}, true);
    // Walls serve as the path of w1 here; resolving needs their ids and no real references.
    const ZelObjectContainer objects{{{polygon, {}}, {w1, {w2, w3}}}};
    using Source = ZelScheduleDataSource;
    // For OfStyle the source is the polygon's style, and the wall yields nothing. For Locked at
    // level -1 the path stays whole and is marked as set by the project. Level 1 drops the
    // outermost entry and leaves w3. Level 2, the length of the path, keeps it whole without the
    // mark.
    const struct {
        XoDbObjectId definition;
        int level;
        std::vector<Source> expected;
    } cases[] = {{ofStyle, -1, {{style, {}, Source::kRelated}}},
                 {definitionId(L"Locked"), -1, {{polygon, {}}, {w1, {w2, w3}, Source::kProjectLevel}}},
                 {definitionId(L"Locked"), 1, {{polygon, {}}, {w1, {w3}, Source::kProjectLevel}}},
                 {definitionId(L"Locked"), 2, {{polygon, {}}, {w1, {w2, w3}}}}};
    for (const auto& c : cases) {
        ZelProject::setLevelInPath(database(), c.level);
        std::vector<Source> sources;
        EXPECT_EQ(resolveScheduleDataSources(objects, c.definition, sources), ErrorStatus::Ok);
        EXPECT_EQ(sources, c.expected) << c.level;
    }

    XoDbObjectIdArray related;
    ZelRmCStringArray names;
    // Starts as true so that the false checked below must come from the call. The names are filled
    // in even though the missing definition makes the call answer InvalidInput.
    bool namesDiffer = true;
    EXPECT_EQ(collectRelatedObjects(objects, {}, related, names, namesDiffer), ErrorStatus::InvalidInput);
    EXPECT_TRUE(names == ZelRmCStringArray{L"Standard"} && !namesDiffer);
    const ZelCoreUiScheduleData classes;
    EXPECT_TRUE(classes.entityClasses.contains(L"ZelDbWall") && !classes.entityClasses.contains(L"ZelDbStyle"));
    EXPECT_TRUE(classes.relatedClasses.contains(L"ZelDbStyle"));
}

TEST_F(DataCommands, TextsBecomeAttributeDefinitionsThatLookTheSame) {
    XoDbMText paragraph;
    // "\P" is the paragraph break of the text. An attribute has a single line, so both parts are
    // joined without a space into "twolines".
    paragraph.setContents(L"two\\Plines");
    paragraph.setAttachment(XoDbMText::kBottomCenter);
    paragraph.setLocation({3, 4, 0});
    paragraph.setWidthFactor(0.5);
    const auto joined = attributeDefinitionFromMText(paragraph, L"Door", L"Number");
    EXPECT_EQ(joined->textString() + joined->tag() + pointText(joined->alignmentPoint()), L"twolinesDOOR:NUMBER3,4");
    EXPECT_TRUE(joined->horizontalMode() == XoDbText::kCenter && joined->verticalMode() == XoDbText::kBottom);
    EXPECT_EQ(joined->widthFactor(), 0.5);

    XoDbText text({1, 2, 0}, L"101", {}, 2, 0.5);
    text.setHorizontalMode(XoDbText::kRight);
    text.setAlignmentPoint({7, 7, 0});
    // Compared with the position of the text itself, not with 1,2, because setting the alignment
    // may have moved it.
    EXPECT_TRUE(attributeDefinitionFromText(text, L"Door", L"Number")->position().isEqualTo(text.position()));
}

TEST_F(DataCommands, ANewObjectTakesThePatternsValuesButCountsItsOwnIncrements) {
    setValue(Zel::findPropertySet(w1, definitionId(L"Hardwired")), L"Integer", 1);
    XoComPtr<IZelObjectCopy> copier;
    ASSERT_EQ(CoCreateInstance(XoIds::kObjectCopyClass, 1, IZelObjectCopy::kIid, copier.receive()), S_OK);
    EXPECT_EQ(copier->copyData(w1, w3), S_OK);
    // w3 had no set before. It gets one with the copied Integer 1, but the pattern's number 1 is
    // not repeated: 1 and 2 are taken, so it gets 3, and the two values read "13".
    EXPECT_EQ(valueOf(w3, L"Hardwired:Integer") + valueOf(w3, L"Hardwired:AutoIncrement"), L"13");
}
