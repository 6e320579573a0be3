#pragma once

#include "base/anchors/CurveAnchor.h"
#include "base/entity/MassElem.h"
#include "tests/blocks/BlocksTest.h"

class AnchorsTest : public BlocksTest {
protected:
    using Curve = ZelDbCurveAnchor;

    // A box of 2 by 2 whose location is the middle of its base.
    XoDbObjectId box(const XoGePoint3d& location = {}) {
        auto made = std::make_unique<ZelDbMassElem>();
        made->setSize(2, 2, 2);
        made->setLocation(location);
        return add(std::move(made));
    }
    // A box 5 to the left of the curve, out of the way of picks. A negative distance counts from the end.
    XoDbObjectId boxOn(XoDbObjectId curve, double distance) {
        auto anchor = std::make_unique<Curve>();
        EXPECT_EQ(anchor->setHostId(curve), Volo::ErrorStatus::Ok);
        anchor->setPositionAlongCurve({Curve::kMiddle, distance, distance < 0 ? Curve::kEnd : Curve::kStart});
        anchor->setPositionAcrossCurve({Curve::kMiddle, 5});
        const XoDbObjectId id = box();
        EXPECT_EQ(Anchorable(id, kWrite)->setAnchor(std::move(anchor)), Volo::ErrorStatus::Ok);
        return id;
    }

    // Returns a copy of the object's anchor, or null.
    template <class Anchor>
    static std::unique_ptr<Anchor> anchorOf(XoDbObjectId id) {
        const Anchorable entity(id, XoDb::OpenMode::ForRead, {.erased = true});
        const ZelOpenedAnchor<Anchor> anchor(*entity);
        return std::unique_ptr<Anchor>(anchor ? xoCast<Anchor>(anchor->clone()) : nullptr);
    }
    static double distanceOf(XoDbObjectId id) { return anchorOf<Curve>(id)->positionAlongCurve().distance; }
    static XoDbObjectId hostOf(XoDbObjectId id) { return anchorOf<ZelDbAnchor>(id)->hostId(); }

    void dragGrip(XoDbObjectId id, const XoGePoint3d& from, const XoGePoint3d& to) {
        session().feed(Token::select({id}));
        session().feed(Token::grip(id, {from.x, from.y}));
        run(typed(to));
        session().feed(Token::select({}));
        run();
    }
};
