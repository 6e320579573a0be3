// Tests how the fields of dialogs are filled, and how the standard dialogs change a drawing.
#include <numbers>

#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "companion/dialogs/DialogForm.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/HostTest.h"
#include "ui/styles/StyleHelper.h"
#include "ui/styles/StyleRegister.h"

using Volo::ErrorStatus;

namespace {

class Dialogs : public HostTest {
protected:
    // Queues one answer for the next time that the dialog is asked for, so it has to be called
    // before the command runs. Several answers for one dialog are used in the order in which they
    // were queued. Button 1 accepts and 2 cancels.
    static void answer(const wchar_t* dialog, decltype(XoUiAnswer::fields) fields, int32_t button = 1) {
        XoUiAnswer queued;
        queued.button = button;
        queued.fields = std::move(fields);
        XoUiScript::instance().expect(dialog, L"", queued);
    }
};

// Packs both fields into one number: the count, negative if closed is set. The defaults 3 and no
// give 3, while 7 and Yes give -7, so one comparison covers both fields.
TEST_F(Dialogs, FormTakesAnswersOrDefaultsAndRefusesBadValues) {
    const ZelDialogFields fields = {{L"count", L"3"}, {L"closed", L"no"}};
    const struct {
        const char* name;
        decltype(XoUiAnswer::fields) given;
        int32_t button;
        ErrorStatus status;
        int result;
        const char* refusal = "";
    } cases[] = {
        {"defaults", {}, 1, ErrorStatus::Ok, 3},
        {"both, in any case", {{L"COUNT", L"7"}, {L"closed", L"Yes"}}, 1, ErrorStatus::Ok, -7},
        {"cancelled", {{L"count", L"7"}}, 2, ErrorStatus::RefusedByUser, 0},
        {"a fraction", {{L"count", L"1.5"}}, 1, ErrorStatus::InvalidInput, 0, "\"1.5\": it is not an integer."},
        {"too large", {{L"count", L"1e12"}}, 1, ErrorStatus::InvalidInput, 0, "\"1e12\": it is not an integer."},
        {"negative", {{L"count", L"-1"}}, 1, ErrorStatus::InvalidInput, 0, "\"-1\": it must not be negative."},
        {"no flag", {{L"closed", L"maybe"}}, 1, ErrorStatus::InvalidInput, 0, "\"maybe\": it is neither yes nor no."},
    };
    for (const auto& c : cases) {
        answer(L"Sample", c.given, c.button);
        // Stays 0 if the form is cancelled or a value is refused. The function below doesn't
        // return InvalidInput itself, so that status must come from run, and the 0 shows that the
        // assignment was never reached.
        int result = 0;
        const ErrorStatus status = ZelDialogForm::run(L"Sample", fields, [&](ZelDialogForm& form) {
            if (!form.ask())
                return ErrorStatus::RefusedByUser;
            result = form.integer(L"count", XoInit::NoNegative) * (form.flag(L"closed") ? -1 : 1);
            return ErrorStatus::Ok;
        });
        EXPECT_EQ(status, c.status) << c.name;
        EXPECT_EQ(result, c.result) << c.name;
        const std::string printed = xoToUtf8(output());
        // Keeps the message from its first quotation mark on. Without one, find returns npos,
        // which is cut to the length of the text so that substr gives an empty string and doesn't
        // throw.
        EXPECT_EQ(printed.substr(std::min(printed.find('"'), printed.size())), c.refusal) << c.name;
    }
}

// The option Style is typed twice in each command, once for each queued answer.
TEST_F(Dialogs, DefinitionDialogCreatesNothingFromARefusedAnswer) {
    const ZelDbPolygonStyleDictionary styles(database());
    answer(L"ZelPolygonStyleEditor", {{L"name", L"a|b"}});
    // The name is good and the flag isn't, so the style may be created no earlier than all fields
    // have been read.
    answer(L"ZelPolygonStyleEditor", {{L"name", L"Glass"}, {L"hidesLinework", L"maybe"}});
    run(L"ZelPolygon Style Style\n\n");
    EXPECT_FALSE(styles.has(L"a|b") || styles.has(L"Glass"));

    answer(L"ZelPolygonStyleEditor", {{L"name", L"Glass"}, {L"description", L"Clear"}});
    // Names the same style in other letters, so this answer changes the style that the first one
    // created. It gives no description, and the one from the first answer has to remain.
    answer(L"ZelPolygonStyleEditor", {{L"name", L"glass"}, {L"hidesLinework", L"yes"}});
    run(L"ZelPolygon Style Style\n\n");
    {
        // Opened in a scope of its own, so that the style is closed again before U takes it back.
        const XoDbOpened<ZelDbPolygonStyle> glass(styles.idOf(L"Glass"));
        ASSERT_TRUE(glass);
        EXPECT_TRUE(glass->hidesLineworkBelow());
        EXPECT_EQ(glass->description(), L"Clear") << "A field that is left alone changes nothing.";
    }
    // One U is enough for the creation and the change, because both happened within one command.
    run(L"U\n");
    EXPECT_FALSE(styles.has(L"Glass"));
}

// The first answer holds a good layer before a bad rotation. If values were written one by one,
// the polygons would already be on layer 0 when the rotation is refused.
TEST_F(Dialogs, ModifyDialogChangesNothingIfAValueIsRefused) {
    const auto layers = [&] {
        std::wstring names;
        for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds())
            names += XoDbOpened<XoDbEntity>(id)->layer() + std::wstring(L" ");
        return names;
    };
    run(L"ZelPolygonAdd 0,0 1,0 1,1 Close\nZelPolygonAdd 0,5 1,5 1,6 Close\n");
    answer(L"ZelUiObjectProperties", {{L"Layer", L"0"}, {L"Rotation", L"steep"}});
    run(L"ZelPolygonProps ALL\n\n");
    EXPECT_EQ(layers(), L"A-POLY A-POLY ") << xoToUtf8(output());
    // The same layer with a rotation that can be read: now both polygons change, and 30 degrees
    // are stored as pi / 6.
    answer(L"ZelUiObjectProperties", {{L"Layer", L"0"}, {L"Rotation", L"30"}});
    run(L"ZelPolygonProps ALL\n\n");
    EXPECT_EQ(layers(), L"0 0 ") << xoToUtf8(output());
    const XoDbOpened<ZelDbEntity> polygon(Zel::objectsOfClass(database(), ZelDbPolygon::desc()).front());
    EXPECT_NEAR(polygon->rotation(), std::numbers::pi / 6, 1e-9) << "Angles are typed in degrees.";
}

// The first UCS is turned by 45 degrees in the plan, the second stands upright and the third is
// tilted. The rectangle of 10 by 4 with height 3 must measure the same in the element's own frame
// each time, which fails if the curve is extruded along the wrong axis or measured along those of
// the world.
TEST_F(Dialogs, ExtrudedCurvesFollowTheUcs) {
    for (const wchar_t* const ucs : {L"0,0 1,1 -1,1", L"0,0 1,0,1 -1,0,1", L"0,0 1,0,1 0,1,0"}) {
        run(std::wstring(L"UCS 3 ") + ucs + L"\nRECTANG 0,0 10,4\n");
        answer(L"ZelExtrudeLinework", {{L"height", L"3"}});
        // The plain UCS at the end goes back to the world, so the three points of the next round
        // aren't read in the UCS of this one.
        run(L"ZelExtrudeLinework L \nUCS\n\n");
        const XoDbObjectIdArray all = XoDbOpened<XoDbBlockTableRecord>(currentSpaceId())->entityIds();
        // The new element is the last entity of the space. If the command made something else,
        // opening it as a mass element fails and the output is shown.
        const XoDbOpened<ZelDbMassElem> element(all.back());
        ASSERT_TRUE(element) << xoToUtf8(output());
        EXPECT_TRUE(element->anchoredExtents().size().isEqualTo({10, 4, 3})) << xoToUtf8(ucs);
    }
}

TEST_F(Dialogs, PolygonStylesAreRegisteredWhileTheCompanionIsLoaded) {
    // Looks the data up at each call, since a pointer kept from before the unloading must not be
    // used after it.
    const auto registered = [] { return ZelStyleHelper::theHelper().findRegisterData(ZelDbPolygonStyle::desc()); };
    ASSERT_NE(registered(), nullptr);
    EXPECT_EQ(registered()->getKey(), ZelDbPolygonStyle::kDictionary);
    ASSERT_EQ(session().unload(L"ZelCompanion.qpo"), ErrorStatus::Ok);
    EXPECT_EQ(registered(), nullptr);
}

}  // namespace
