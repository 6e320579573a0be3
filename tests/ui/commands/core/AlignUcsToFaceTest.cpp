/*
 * Plays pointer moves, clicks and typed answers into ZelAlignUcsToFace and compares the resulting
 * coordinate system with the face that was picked. The fixture looks at the boxes from an angle,
 * because a plan offers no faces to pick. Each run goes through align(), which also checks that
 * the command has put its temporary settings back, whether it succeeded or was cancelled. One test
 * uses the monitor that finds the faces on its own, during another command.
 */
#include "host/ed/Ucs.h"
#include "host/ed/input/InputPoint.h"
#include "tests/graphics/DrawingTest.h"
#include "tools/ucs/AlignUcsToFaceMonitor.h"
#include "util/documents/SysVarStack.h"

namespace {

class AlignUcsToFace : public DrawingTest {
protected:
    // The start value of -1 matches none of the expected values, so a variable that could not be
    // read makes the check fail.
    static int variable(const wchar_t* name) {
        int value = -1;
        Zelu::getSysVar(name, value);
        return value;
    }
    // The input is queued first and then played by run(). The result is the coordinate system that
    // is current afterwards, which is the former one if the command changed nothing.
    XoGeMatrix3d align(const std::vector<Token>& tokens) {
        session().type(L"ZelAlignUcsToFace\n");
        for (const Token& token : tokens)
            session().feed(token);
        run();
        EXPECT_FALSE(document()->inputPointManager()->isPickingForced());
        EXPECT_EQ(variable(L"OSMODE"), 3);
        EXPECT_EQ(variable(L"UCSICON"), 3);
        XoGeMatrix3d ucs;
        xoedGetCurrentUCS(ucs);
        return ucs;
    }

    AlignUcsToFace() {
        lookFrom({3, 2, 1}, 40);
        // A value other than 0 is needed to tell restored object snaps from ones that were left
        // off.
        Zelu::setSysVar(L"OSMODE", 3);
    }
};

}  // namespace

TEST_F(AlignUcsToFace, AlignsUcsWithPickedFace) {
    // The second turn repeats everything far from the origin, where rounding errors in the picked
    // points are much larger.
    for (const double offset : {0.0, 1e7}) {
        const XoGeVector3d shift(offset, -offset, 0);
        addBox(XoGePoint3d::kOrigin + shift, {10, 10, 10});
        int snapsDuringPick = -1;
        // The probe runs while the command waits for the face. Object snaps must be off at that
        // moment, as they could pull the point away from the face. The second click sets the
        // origin, and Enter accepts the offered rotation.
        const XoGeMatrix3d top = align(
            {Token::move(XoGePoint3d(5, 5, 10) + shift), Token::probe([&] { snapsDuringPick = variable(L"OSMODE"); }),
             Token::click(XoGePoint3d(5, 5, 10) + shift), Token::click(XoGePoint3d(4, 6, 10) + shift), Token::enter()});
        EXPECT_EQ(snapsDuringPick, 0);
        EXPECT_TRUE((top * XoGePoint3d::kOrigin).isEqualTo(XoGePoint3d(4, 6, 10) + shift));
        EXPECT_TRUE((top * XoGeVector3d::kZAxis).isEqualTo(XoGeVector3d::kZAxis));

        // The typed origin does not lie on the picked face. The result must still have x = offset
        // + 10, so the point is brought back to the plane of the face.
        const auto side = [&](const wchar_t* angle) {
            return align({Token::click(XoGePoint3d(10, 5, 5) + shift), Token::typed(L"0,0,7\n"), Token::typed(angle)});
        };
        const XoGeMatrix3d straight = side(L"0\n"), turned = side(L"90\n");
        EXPECT_TRUE((turned * XoGeVector3d::kZAxis).isEqualTo(XoGeVector3d::kXAxis));
        // A turn by 90 degrees about the face's normal moves the x axis to where the y axis was
        // without the turn.
        EXPECT_TRUE((turned * XoGeVector3d::kXAxis).isEqualTo(straight * XoGeVector3d::kYAxis));
        EXPECT_NEAR(turned.translation().x, offset + 10, 1e-6) << "the origin stays on the face";
    }
}

TEST_F(AlignUcsToFace, MonitorOffersFaceAndPointToItsOwner) {
    const XoDbObjectId box = addBox({0, 0, 0}, {10, 10, 10});
    ZelAlignUcsToFaceMonitor monitor;
    // If there is no hit, the first check leaves the lambda, so the lines after it can use the hit
    // without testing it again.
    const auto look = [&] {
        ASSERT_TRUE(monitor.hit());
        EXPECT_EQ(monitor.hit()->owner.entity, box);
        EXPECT_TRUE(monitor.hit()->point.isEqualTo({4, 6, 10}));
        EXPECT_TRUE(monitor.hit()->face->plane().normal().isEqualTo(XoGeVector3d::kZAxis));
    };
    session().type(L"LINE\n");
    // The probe stands between the move and the cancel, so it looks at the monitor while LINE is
    // still waiting for its first point.
    for (const Token& token : {Token::move({4, 6, 10}), Token::probe(look), Token::cancel()})
        session().feed(token);
    run();
}

TEST_F(AlignUcsToFace, KeepsUcsWithoutFaceOrAfterCancel) {
    addBox({0, 0, 0}, {10, 10, 10});
    // The former system is turned and shifted, so it can't be mistaken for the world system or for
    // one that lies on the face.
    const XoGeMatrix3d former = XoGeMatrix3d::rotation(0.5, XoGeVector3d::kZAxis, {1, 2, 0});
    xoedSetCurrentUCS(former);
    const Token onFace = Token::click({5, 5, 10});
    // The command is left at each stage: before a face is found, after a click beside the box,
    // after the face and after the origin.
    const std::vector<Token> cases[] = {{Token::cancel()},
                                        {Token::move({5, 5, 10}), Token::click({0, 0, 90})},
                                        {onFace, Token::cancel()},
                                        {onFace, onFace, Token::cancel()}};
    for (const auto& tokens : cases)
        EXPECT_TRUE(align(tokens).isEqualTo(former)) << tokens.size();
    lookFrom({0, 0, 1});
    output();
    EXPECT_TRUE(align({onFace}).isEqualTo(former));
    EXPECT_TRUE(said(L"No face was found there")) << "a plan shows no bodies";
}
