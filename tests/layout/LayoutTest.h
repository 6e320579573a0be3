// A fixture for tests that make and change layout curves and grids the way a user does.
#pragma once

#include <cmath>
#include <iomanip>
#include <sstream>

#include "base/data/Access.h"
#include "base/layout/LayoutCurve.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"
#include "host/db/Opened.h"
#include "host/ed/input/InputQueue.h"
#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"

class LayoutTest : public HostTest {
protected:
    using Token = XoEdInputToken;

    // Runs steps that are separated by blanks. A step is typed and ended with Enter, unless it is one of these:
    //   .      Enter alone            ^       Esc                 ~X,Y    moves the cursor
    //   @A=B   changes the palette    $0  $01 selects the layout objects of these positions
    //   #X,Y   selects the last layout object and takes its grip  !X,Y    clicks at a world point
    //   ?1000  answers the next task dialog with this button
    void play(const std::string& steps) {
        std::istringstream stream(steps);
        for (std::string step; stream >> step;)
            feedStep(step);
        run();
    }

    // Returns the layout curves and grids in the order in which they were made.
    XoDbObjectIdArray layoutObjects() const { return Zel::objectsOfClass(database(), ZelDbNodeHost::desc()); }

    // Describes each object, separated by "; ". A curve is its mode and node distances: "R 10 30". A grid is its
    // location and rotation, then the extent, mode and lines of each axis: "0,0<90 | 600 R5 | 400 M 0 150".
    std::string drawing() const {
        std::ostringstream text;
        for (const XoDbObjectId id : layoutObjects()) {
            text << (text.tellp() > 0 ? "; " : "");
            const XoDbOpened<ZelDbEntity> entity(id);
            if (const auto* const curve = xoCast<ZelDbLayoutCurve>(entity.get()))
                describeCurve(*curve, text);
            else
                describeGrid(*entity, text);
        }
        return text.str();
    }

    // Checks the output and the dialogs since the last call: it holds `message`, or, if that is null, no complaint.
    testing::AssertionResult printed(const wchar_t* message) {
        std::wstring text = output();
        const std::vector<std::wstring>& dialogs = XoUiScript::instance().transcript();
        for (; m_seenDialogs < dialogs.size(); ++m_seenDialogs)
            text += L"\n" + dialogs[m_seenDialogs];
        const auto holds = [&](std::wstring_view part) { return text.find(part) != std::wstring::npos; };
        const std::wstring_view complaints[] = {L"skipped",
                                                L"cannot",
                                                L"not ",
                                                L"nknown",
                                                L"differ",
                                                L"another shape",
                                                L"Many Bays",
                                                voloErrorStatusText(Volo::ErrorStatus::OutOfRange),
                                                voloErrorStatusText(Volo::ErrorStatus::InvalidInput)};
        const bool isAsExpected = message ? holds(message) : std::none_of(complaints, std::end(complaints), holds);
        return testing::AssertionResult(isAsExpected) << xoToUtf8(text);
    }

    struct Case {
        const char* name;
        std::string steps;
        std::string drawing;
        const wchar_t* message = nullptr;
    };

    // Plays each case in a new metric drawing, after `setUp`.
    void check(const std::string& setUp, std::initializer_list<Case> cases) {
        for (const Case& c : cases) {
            XoApDocument* const fresh = session().newDocument(true);
            play(setUp);
            EXPECT_TRUE(printed(nullptr)) << "before " << c.name;
            play(c.steps);
            EXPECT_EQ(drawing(), c.drawing) << c.name;
            EXPECT_TRUE(printed(c.message)) << c.name;
            session().closeDocument(fresh);
        }
    }

    static double rounded(double value) { return std::round(value * 1e3) / 1e3 + 0.0; }

    const wchar_t* const kOutOfRange = voloErrorStatusText(Volo::ErrorStatus::OutOfRange);
    const wchar_t* const kInvalid = voloErrorStatusText(Volo::ErrorStatus::InvalidInput);

private:
    static XoGePoint3d pointOf(const std::string& text) {
        XoGePoint3d point;
        char comma = 0;
        std::istringstream(text) >> point.x >> comma >> point.y;
        return point;
    }

    void feedStep(const std::string& step) {
        const std::string rest = step.substr(1);
        const std::wstring wide(step.begin(), step.end());
        const XoGePoint3d point = pointOf(rest);
        switch (step[0]) {
            case '.':
                return session().feed(Token::enter());
            case '^':
                return session().feed(Token::cancel());
            case '~':
                return session().feed(Token::move({point.x, point.y}));
            case '!':
                return session().feed(Token::click(point));
            case '@':
                return session().feed(
                    Token::palette(wide.substr(1, wide.find(L'=') - 1), wide.substr(wide.find(L'=') + 1)));
            case '?':
                return XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"", {std::stoi(rest), {}});
            case '$': {
                run();
                XoDbObjectIdArray selected;
                for (const char position : rest)
                    selected.append(layoutObjects().at(static_cast<size_t>(position - '0')));
                return session().feed(Token::select(selected));
            }
            case '#':
                run();
                ASSERT_FALSE(layoutObjects().isEmpty());
                session().feed(Token::select({layoutObjects().back()}));
                return session().feed(Token::grip(layoutObjects().back(), point));
            default:
                return session().type(wide + L"\n");
        }
    }

    static char letterOf(ZelLayoutMode mode) { return "MRS"[static_cast<size_t>(mode)]; }

    static void describeCurve(const ZelDbLayoutCurve& curve, std::ostream& text) {
        text << letterOf(curve.layoutMode());
        for (const ZelLayoutNode& node : curve.layoutNodes())
            text << ' ' << rounded(node.distance);
    }

    static void describeGrid(const ZelDbEntity& entity, std::ostream& text) {
        constexpr double kDegrees = 180 / std::numbers::pi;
        const auto* const flat = xoCast<ZelDbLayoutGrid2d>(&entity);
        if (flat && flat->shape() == ZelGridShape::Custom) {
            text << "custom " << flat->customLines().size();
            return;
        }
        text << std::setprecision(12) << rounded(entity.location().x) << ',' << rounded(entity.location().y) << '<'
             << rounded(entity.rotation() * kDegrees);
        const ZelLayoutAxes& axes = dynamic_cast<const ZelLayoutGrid&>(entity).axes();
        for (const ZelLayoutAxis& axis : axes) {
            const double unit = flat && flat->shape() == ZelGridShape::Radial && &axis == &axes.back() ? kDegrees : 1;
            text << " | ";
            if (axis.startOffset() > 0)
                text << rounded(axis.startOffset() * unit) << "..";
            text << rounded(axis.extent() * unit) << ' ' << letterOf(axis.mode());
            if (axis.mode() != ZelLayoutMode::Manual)
                text << axis.lineCount();
            else
                for (const double line : axis.lines())
                    text << ' ' << rounded(line * unit);
        }
    }

    size_t m_seenDialogs = 0;
};
