// A fixture for dimension sets, with a grip and the host's dimensions as text.
#pragma once

#include <cmath>
#include <sstream>

#include "grips/constraints/ConstrainToLine.h"
#include "host/db/entities/Dimension.h"
#include "tests/grips/GripTest.h"

class SetTest : public GripTest {
protected:
    static constexpr double kLineOffset = 2;
    static inline const XoGeVector3d kX{1, 0, 0}, kY{0, 1, 0}, kZ{0, 0, 1};
    using Setter = ZelRefPtr<ZelGripDimSetValue>;
    using SetMaker = std::function<ZelGripDimensions*(ZelGrip*)>;

    // Returns a handler that moves the grip by what the typed value means.
    static Setter setterOf(ZelGrip* grip) { return Setter(new ZelGripDimSetValue(grip)); }

    // Makes the set for m_grip at that point, and creates the dimensions of a hover or of a drag.
    void hover(const XoGePoint3d& point, const SetMaker& make) {
        start(point, make);
        m_set->createFixedDimension({}, kLineOffset, m_list);
    }
    void beginDrag(const XoGePoint3d& point, const SetMaker& make) {
        start(point, make);
        m_set->createEditableDimension({}, kLineOffset, m_list);
    }
    void moveTo(const XoGePoint3d& point) {
        m_grip.setCurrentPoint(point);
        m_set->update();
    }

    const XoDbLinearDimension& dimension(size_t index) const {
        return static_cast<const XoDbLinearDimension&>(*m_list.at(index)->dimension);
    }

    // Lists the lengths that are shown. "*" marks the focal one, "+" any other editable one, and "^2" a dimension line
    // that stands two line offsets away from its first point.
    std::string lengths() const {
        std::ostringstream text;
        for (size_t i = 0; i < m_list.size(); ++i) {
            if (!m_list[i]->isShown())
                continue;
            const XoDbLinearDimension& one = dimension(i);
            const double level = std::round(one.dimLinePoint().distanceTo(one.xLine1Point()) / kLineOffset * 1e3) / 1e3;
            text << (text.tellp() > 0 ? " " : "") << std::round(one.measurement() * 1e3) / 1e3;
            text << (m_list[i]->flags & XoEdDimData::kFocal ? "*" : m_list[i]->isEditable() ? "+" : "");
            if (level != 1 && xoCast<XoDbAlignedDimension>(&one))
                text << '^' << level;
        }
        return text.str();
    }

    // Drags a real grip with this set along X, and returns where the typed steps leave it.
    std::string afterDrag(const XoGePoint3d& point, const SetMaker& make, const std::vector<Token>& steps) {
        draw(point);
        offer([&](ZelGripFactory* factory, ZelDbMassElem* element, const XoGeVector3d&, ZelGripPointArray2& grips) {
            const ZelRefPtr<ZelGrip> grip(new ElementGrip(factory, element));
            grip->setPoint(element->location());
            grip->setConstraint(ZelRefPtr<ZelGripConstraint>(new ZelGripConstrainToLine(grip.get(), kX)));
            grip->addDimensions(make(grip.get()));
            grips.push_back(grip);
        });
        drag(point, steps);
        return location();
    }

    ZelGrip m_grip;
    std::unique_ptr<ZelGripDimensions> m_set;
    XoEdDimDataArray m_list;

private:
    void start(const XoGePoint3d& point, const SetMaker& make) {
        m_grip.setPoint(point);
        m_grip.setCurrentPoint(point);
        m_list.clear();
        m_set.reset(make(&m_grip));
    }
};
