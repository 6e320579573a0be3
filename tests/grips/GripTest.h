// A fixture with a mass element whose grips are dragged through the host's input.
#pragma once

#include <cmath>
#include <sstream>

#include "base/entity/MassElem.h"
#include "base/grip/GripManager.h"
#include "host/db/Opened.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "host/gs/ViewState.h"
#include "tests/support/HostTest.h"

// A grip that moves the whole element.
class ElementGrip : public ZelGrip {
public:
    using ZelGrip::ZelGrip;
    // The static cast is unchecked, so this grip may be made for a mass element only; offer()
    // registers its factory with the description of that class. The offset is added to the
    // location the element has when the call arrives.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override {
        auto* const element = static_cast<ZelDbMassElem*>(object);
        return element->setLocation(element->location() + offset);
    }
};

class GripTest : public HostTest {
protected:
    using Token = XoEdInputToken;
    // Creates the grips of the element for a view.
    using Maker =
        std::function<void(ZelGripFactory*, ZelDbMassElem*, const XoGeVector3d& viewDirection, ZelGripPointArray2&)>;

    // The grip manager is a singleton, so a factory left in it would outlive the test, together
    // with a maker that may refer to the test's local variables.
    void TearDown() override {
        ZelGripManager::instance().removeFactories(L"test");
        HostTest::TearDown();
    }

    // A second call replaces the first maker, because all factories named "test" are removed
    // before the new one is added. The maker is kept after this call returns, so whatever it
    // captures by reference must live until the last drag is over.
    void offer(Maker maker) {
        class Factory : public ZelGripFactory {
        public:
            explicit Factory(Maker maker)
                : ZelGripFactory(L"test", ZelDbMassElem::desc(), 0), m_maker(std::move(maker)) {}
            Volo::ErrorStatus createGrips(XoDbEntity* object, double, const XoGeVector3d& viewDirection,
                                          ZelGripPointArray2& grips) override {
                m_maker(this, static_cast<ZelDbMassElem*>(object), viewDirection, grips);
                return Volo::ErrorStatus::Ok;
            }

        private:
            Maker m_maker;
        };
        ZelGripManager::instance().removeFactories(L"test");
        ZelGripManager::instance().addFactory(new Factory(std::move(maker)));
    }

    // Later calls add another element and let m_object refer to the new one; the earlier elements
    // stay in the drawing.
    void draw(const XoGePoint3d& location, double rotation = 0) {
        session().check([&] {
            auto element = std::make_unique<ZelDbMassElem>();
            element->setLocation(location);
            element->setRotation(rotation);
            m_object = xoedAddToCurrentSpace(std::move(element));
        });
        run();
    }
    void lookAlong(const XoGeVector3d& viewDirection) {
        XoGsViewState view = XoGsViewState::current(database());
        view.direction = viewDirection;
        view.store();
    }

    // Selects the element, clicks its grip at this point, and feeds the other input.
    void drag(const XoGePoint3d& grip, const std::vector<Token>& tokens) {
        // The selection is fed first, since the host offers grips on selected objects.
        session().feed(Token::select({m_object}));
        session().feed(Token::grip(m_object, grip));
        for (const Token& token : tokens)
            session().feed(token);
        run();
    }

    // An element that cannot be opened gives "gone", so tests can compare one string in either
    // case.
    std::string location() const {
        const XoDbOpened<ZelDbMassElem> element(m_object);
        return element ? shown(element->location()) : "gone";
    }
    static std::string shown(const XoGePoint3d& point) {
        // Adding 0.0 turns a negative zero into zero: -0.00001 rounds to -0, which would otherwise
        // print as "-0".
        const auto rounded = [](double value) { return std::round(value * 1e4) / 1e4 + 0.0; };
        return (std::ostringstream() << rounded(point.x) << "," << rounded(point.y) << "," << rounded(point.z)).str();
    }

    XoDbObjectId m_object;
};
