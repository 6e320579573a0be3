// Simple dimensions, constraints and modes for testing the grip framework.
#pragma once

#include "base/grip/EditDimension.h"
#include "base/grip/EditMode.h"
#include "base/grip/GripFactory.h"
#include "host/db/entities/Dimension.h"
#include "host/ed/Ucs.h"
#include "host/ed/WinMsg.h"
#include "host/ge/Plane.h"

// Measures the distance between two points. If `isFixed` is false, it is a radius.
class TestLength : public ZelEditDimension {
public:
    // `m_from` and `m_to` follow the drag, while the initial pair keeps the start, from which
    // typed values are measured.
    TestLength(const XoGePoint3d& from, const XoGePoint3d& to, const XoGeVector3d& direction, bool isFixed,
               ZelGripDimSetValue* handler)
        : ZelEditDimension({}, handler),
          m_from(from),
          m_to(to),
          m_initialFrom(from),
          m_initialTo(to),
          m_direction(direction) {
        m_directionFixed = isFixed;
        m_flags = kEditable;
    }

    // `m_from` has to be set first, because setMovingPoint() measures the host dimension again at
    // once.
    void place(const XoGePoint3d& from, const XoGePoint3d& to) {
        m_from = from;
        setMovingPoint(to);
    }
    void setMovingPoint(const XoGePoint3d& point) override {
        m_to = point;
        updateHostDimension();
    }
    // Gives an unsigned value the cursor's side: with `m_to` against `m_direction`, 3 becomes -3.
    // A projection of zero, as with the cursor still on the grip, counts as positive.
    double signedValue(const XoGeVector3d&, double value) override {
        return (m_to - m_from).dotProduct(m_direction) < 0 ? -value : value;
    }
    // The result is the way from the initial end, not from the cursor. For a radius from the
    // origin to (10, 0), a value of 20 gives (10, 0); where both ends start at the base point it
    // is just `m_direction * value`.
    void displacementForValue(XoGeVector3d& displacement, double value) override {
        displacement = m_initialFrom + m_direction * value - m_initialTo;
    }
    void appendHostDimension(XoEdDimDataArray& list) override {
        if (!m_hostData)
            list.append(createHostDimension());
    }
    std::shared_ptr<XoEdDimData> createHostDimension() override {
        // Has to come first: updateHostDimension() does nothing while `m_hostData` is empty.
        makeHostData(std::make_unique<XoDbAlignedDimension>());
        updateHostDimension();
        return m_hostData;
    }
    void updateHostDimension() override {
        if (!m_hostData)
            return;
        auto& dimension = static_cast<XoDbAlignedDimension&>(*m_hostData->dimension);
        dimension.setXLine1Point(m_from);
        dimension.setXLine2Point(m_to);
        // The measured length has no sign, so the side is put back here.
        m_measurement = signedValue({}, dimension.measurement());
    }

private:
    XoGePoint3d m_from, m_to, m_initialFrom, m_initialTo;
    XoGeVector3d m_direction;
};

// Measures the angle about a centre, starting at the point where the drag began.
class TestAngle : public ZelEditDimension {
public:
    TestAngle(const XoGePoint3d& center, const XoGePoint3d& first, ZelGripDimSetValue* handler)
        : ZelEditDimension({}, handler), m_center(center), m_first(first) {
        m_flags = kEditable;
    }
    void setMovingPoint(const XoGePoint3d&) override {}
    double signedValue(const XoGeVector3d&, double value) override { return value; }
    // Turns the start point about the centre: from (10, 0) about the origin, a quarter turn gives
    // (-10, 10).
    void displacementForValue(XoGeVector3d& displacement, double value) override {
        displacement = m_center + (m_first - m_center).rotateBy(value, XoGeVector3d::kZAxis) - m_first;
    }
    void appendHostDimension(XoEdDimDataArray& list) override { list.append(createHostDimension()); }
    std::shared_ptr<XoEdDimData> createHostDimension() override {
        return makeHostData(std::make_unique<XoDb3PointAngularDimension>());
    }
    void updateHostDimension() override {}

private:
    XoGePoint3d m_center, m_first;
};

// One length for each axis. They are joined end to end, from the base point to the grip.
class TestPosition : public ZelGripDimensions {
public:
    TestPosition(ZelGrip* grip, std::vector<XoGeVector3d> axes, std::vector<ZelRefPtr<ZelGripDimSetValue>> handlers)
        : ZelGripDimensions(grip, kDrawsFeedback), m_axes(std::move(axes)), m_handlers(std::move(handlers)) {}

    void deleteDimensions() override { m_lengths.clear(); }
    void createFixedDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void createEditableDimension(XoDbObjectId, double, XoEdDimDataArray& list) override {
        for (size_t i = 0; i < m_axes.size(); ++i) {
            // Each length starts with both ends at the base point; update() lays them end to end
            // later. `m_lengths` keeps the order of `m_axes`, on which update() relies.
            m_lengths.push_back(std::make_unique<TestLength>(grip->basePoint(), grip->basePoint(), m_axes[i], true,
                                                             m_handlers[i].get()));
            m_handlers[i]->set = this;
            m_lengths.back()->appendHostDimension(list);
        }
    }
    // Projects the offset on each axis in turn. From (10, 20) to (13, 24) the lengths run to (13,
    // 20) and then to (13, 24). This needs unit axes.
    void update() override {
        const XoGeVector3d offset = grip->currentPoint() - grip->basePoint();
        XoGePoint3d corner = grip->basePoint();
        for (size_t i = 0; i < m_lengths.size(); ++i) {
            const XoGePoint3d next = corner + m_axes[i] * offset.dotProduct(m_axes[i]);
            m_lengths[i]->place(corner, next);
            corner = next;
        }
    }
    void setInactive(bool isInactive) override {
        m_isInactive = isInactive;
        for (const auto& length : m_lengths)
            length->setFlag(ZelEditDimension::kInvisible, isInactive);
    }

private:
    std::vector<XoGeVector3d> m_axes;
    std::vector<ZelRefPtr<ZelGripDimSetValue>> m_handlers;
    std::vector<std::unique_ptr<TestLength>> m_lengths;
};

// Moves only along the given axes. A typed value locks its coordinate.
class TestAxes : public ZelGripConstraint {
public:
    // `m_locked` takes its size from the member because the parameter has been moved from;
    // `m_axes` therefore has to be declared first.
    TestAxes(ZelGrip* grip, std::vector<XoGeVector3d> axes)
        : ZelGripConstraint(grip), m_axes(std::move(axes)), m_locked(m_axes.size()) {}

    // The incoming `point` is ignored and built again from the base point, so parts of the offset
    // off the axes vanish. From (10, 20) with X locked at 5 and the cursor at (99, 30), it becomes
    // (15, 30).
    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override {
        const XoGeVector3d offset = rawPoint - grip->basePoint();
        point = grip->basePoint();
        for (size_t i = 0; i < m_axes.size(); ++i)
            point += m_axes[i] * m_locked[i].value_or(offset.dotProduct(m_axes[i]));
        return Volo::ErrorStatus::Ok;
    }
    Volo::ErrorStatus clearValues() override {
        m_locked.assign(m_axes.size(), {});
        return Volo::ErrorStatus::Ok;
    }
    // Keeps only the part along the axis of `index`, so what other typed values add at right
    // angles has no influence.
    Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint) override {
        m_locked[static_cast<size_t>(index)] = fromBasePoint.dotProduct(m_axes[static_cast<size_t>(index)]);
        return Volo::ErrorStatus::Ok;
    }

private:
    std::vector<XoGeVector3d> m_axes;
    // An empty entry lets the cursor decide that coordinate.
    std::vector<std::optional<double>> m_locked;
};

// A typed distance keeps the grip on a circle about the centre, a typed angle on a ray from it.
class TestPolar : public ZelGripConstraint {
public:
    TestPolar(ZelGrip* grip, const XoGePoint3d& center) : ZelGripConstraint(grip), m_center(center) {}

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override {
        const XoGeVector3d arm = rawPoint - m_center;
        point = m_center + m_ray.value_or(arm.normal()) * m_radius.value_or(arm.length());
        return Volo::ErrorStatus::Ok;
    }
    Volo::ErrorStatus clearValues() override {
        m_ray.reset();
        m_radius.reset();
        return Volo::ErrorStatus::Ok;
    }
    // The value of `index` gets locked; the other is taken again only if it was locked before, so
    // a radius typed alone leaves the angle to the cursor.
    Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint) override {
        const XoGeVector3d arm = grip->basePoint() + fromBasePoint - m_center;
        if (index == 0 || m_radius)
            m_radius = arm.length();
        if (index == 1 || m_ray)
            m_ray = arm.normal();
        return Volo::ErrorStatus::Ok;
    }
    // Turns a value typed second into an offset that fits the first. `offset` starts as the
    // displacement from the base point, as if nothing had been typed.
    bool offsetForValue(ZelGripDimSetValue* handler, double value, const XoGeVector3d& typedSoFar,
                        XoGeVector3d& offset) override {
        handler->dimension->displacementForValue(offset, value);
        const XoGeVector3d base = grip->basePoint() - m_center, now = base + typedSoFar;
        if (handler->setters->indexOf(handler) == 0) {
            // The dimension measures the radius along its first direction, so the step is turned
            // by the typed angle. After 30 degrees, 20 gives (10, 0) turned to (8.66, 5), which
            // leads from (8.66, 5) to (17.32, 10).
            offset = offset.rotateBy(base.angleTo(now, XoGeVector3d::kZAxis), XoGeVector3d::kZAxis);
            return true;
        }
        // Nothing to adapt to: `offset` keeps the turn at the starting radius.
        if (typedSoFar.isZeroLength())
            return false;
        const double turn = base.angleTo(base + offset, XoGeVector3d::kZAxis);
        // The same turn at the typed radius: with 20 typed first, 30 degrees lead from (20, 0) to
        // (17.32, 10), an offset of (-2.68, 10).
        offset = now.rotateBy(turn, XoGeVector3d::kZAxis) - now;
        return true;
    }

private:
    XoGePoint3d m_center;
    std::optional<XoGeVector3d> m_ray;
    std::optional<double> m_radius;
};

// The world plane, rotated about Z so that tests can see whether it is active.
class TestPlane : public ZelWorkingPlane {
public:
    Volo::ErrorStatus getPlane(XoGePlane& plane) override {
        plane = XoGePlane({}, XoGeVector3d::kYAxis, -XoGeVector3d::kXAxis);
        return Volo::ErrorStatus::Ok;
    }
    Volo::ErrorStatus setPlane(const XoGePlane& plane) override {
        XoGePoint3d origin;
        XoGeVector3d x, y;
        plane.getCoordSystem(origin, x, y);
        XoGeMatrix3d ucs;
        ucs.setCoordSystem(origin, x, y, x.crossProduct(y));
        return xoedSetCurrentUCS(ucs) == XoResult::Normal ? Volo::ErrorStatus::Ok : Volo::ErrorStatus::NotDone;
    }
    Volo::ErrorStatus setPlaneInViewport(const XoGePlane& plane) override { return setPlane(plane); }
};

// Releasing Ctrl switches to the next mode and applies the cursor position again.
class TestModes : public ZelGripEditModeSwitchBase {
public:
    using ZelGripEditModeSwitchBase::ZelGripEditModeSwitchBase;
    void begin() override {
        // Set before the watcher is registered and cleared after it is removed, because watch() is
        // static and reaches the switch through this pointer.
        s_current = this;
        xoedRegisterWatchWinMsg(&watch);
        ZelGripEditModeSwitchBase::begin();
    }
    void end() override {
        xoedRemoveWatchWinMsg(&watch);
        s_current = nullptr;
        ZelGripEditModeSwitchBase::end();
    }

private:
    static void watch(const XoWindowMessage* message) {
        if (message->message != WM_KEYUP || message->wParam != kXoEdControlKey)
            return;
        s_current->nextMode();
        // Posted, not sent, so it is handled after the watcher has returned and the new mode is in
        // place.
        PostMessageW(VoloGetCurrentDwgView(), WM_MOUSEMOVE, 0, 0);
    }
    inline static TestModes* s_current = nullptr;
};

class TestFactory : public ZelGripFactory {
public:
    using Maker = std::function<void(ZelGripFactory*, XoDbEntity*, ZelGripPointArray2&)>;
    // The name is the one by which GripDrag removes its factories.
    TestFactory(XoRxClass* served, Maker maker) : ZelGripFactory(L"test", served, 0), m_maker(std::move(maker)) {}
    Volo::ErrorStatus createGrips(XoDbEntity* object, double, const XoGeVector3d&, ZelGripPointArray2& grips) override {
        m_maker(this, object, grips);
        return Volo::ErrorStatus::Ok;
    }

private:
    Maker m_maker;
};
