/*
 * Exposes a flat grid and a grid volume through tables of automation properties. The rows for the
 * axes come from AxesWrapper, which binds one value of one axis to a getter and a putter. A get
 * opens the entity, tests whether its shape has the property and converts the value to a variant.
 * A put takes the opposite path: setValue runs inside the entity's changeAxis, and the resulting
 * status becomes an HRESULT. The constants at the end tie both wrappers to their class identifiers
 * and palette flags.
 */
#include "base/layout/GridWrappers.h"

#include "base/automation/PaletteFlag.h"
#include "base/automation/WrappedEntity.h"
#include "base/layout/LayoutGrid2d.h"
#include "base/layout/LayoutGrid3d.h"

using Volo::ErrorStatus;

namespace {

// Serves as a template argument, so that a property row is bound to its value at compile time.
enum class AxisValue { Extent, Mode, BaySize, BayCount, StartOffset };

using Kind = XoPropertyKind;

// The numbers must match ZelGridShape, because getShape and putShape cast directly between the
// two. There is no entry for 2.
constexpr XoPropertyChoice kShapes[] = {{0, L"REctangular"}, {1, L"RAdial"}, {3, L"Custom"}};

HRESULT resultOf(ErrorStatus status) {
    return ZelWrappedEntity::resultOf(status);
}

// The mode leaves as its plain number, for which kZelLayoutModes has the names. The empty variant
// at the end is reached only by a value outside the enumeration.
XoVariant valueOf(const ZelLayoutAxis& axis, AxisValue which) {
    switch (which) {
        case AxisValue::Extent:
            return axis.extent();
        case AxisValue::Mode:
            return static_cast<int32_t>(axis.mode());
        case AxisValue::BaySize:
            return axis.baySize();
        case AxisValue::BayCount:
            return axis.bayCount();
        case AxisValue::StartOffset:
            return axis.startOffset();
    }
    return {};
}

// Checks the number before it reaches the axis, because a cast to an enumeration accepts other
// integers too. A number such as -1 gives InvalidInput and leaves the mode as it was.
ErrorStatus setMode(ZelLayoutAxis& axis, int32_t number) {
    const auto mode = static_cast<ZelLayoutMode>(number);
    if (mode < ZelLayoutMode::Manual || mode > ZelLayoutMode::SpaceEvenly)
        return ErrorStatus::InvalidInput;
    axis.setMode(mode);
    return ErrorStatus::Ok;
}

// A variant that cannot be converted is not reported here but replaced by -1, which lies outside
// the range of the setters. A bay count that toInt cannot convert thus reaches divideIntoBays as
// -1 and comes back as InvalidInput.
ErrorStatus setValue(ZelLayoutAxis& axis, AxisValue which, const XoVariant& value) {
    constexpr int32_t kRefused = -1;  // by every setter
    switch (which) {
        case AxisValue::Extent:
            return axis.setExtent(value.toReal().value_or(kRefused));
        case AxisValue::Mode:
            return setMode(axis, value.toInt().value_or(kRefused));
        case AxisValue::BaySize:
            return axis.repeatBays(value.toReal().value_or(kRefused));
        case AxisValue::BayCount:
            return axis.divideIntoBays(value.toInt().value_or(kRefused));
        case AxisValue::StartOffset:
            return axis.setStartOffset(value.toReal().value_or(kRefused));
    }
    return ErrorStatus::InvalidInput;
}

// Gives the usual kind. On the Y axis of a radial grid the extent and the bay size are angles, so
// those rows must pass Kind::Angle themselves.
constexpr Kind kindOf(AxisValue which) {
    return which == AxisValue::Mode ? Kind::Choice : which == AxisValue::BayCount ? Kind::Count : Kind::Length;
}

bool always(const XoDbEntity&) {
    return true;
}

// The cast is unchecked, so this test only suits rows of a wrapper whose entity is a
// ZelDbLayoutGrid2d.
template <ZelGridShape shape>
bool hasShape(const XoDbEntity& grid) {
    return static_cast<const ZelDbLayoutGrid2d&>(grid).shape() == shape;
}

template <ZelGridShape shape>
bool lacksShape(const XoDbEntity& grid) {
    return !hasShape<shape>(grid);
}

template <class Wrapper, class Interface, class Grid>
class AxesWrapper : public ZelEntityWrapper<Wrapper, Interface, Grid> {
protected:
    // A grid for which `applies` is false does not have the property.
    template <ZelGridAxis axis, AxisValue which, bool (*applies)(const XoDbEntity&) = &always>
    static constexpr XoAutomationProperty<Wrapper> row(const wchar_t* name, int32_t id, Kind kind = kindOf(which)) {
        // Axis, value and test are template arguments, so neither of the two accessors has to
        // capture anything.
        return {name,
                id,
                [](const Wrapper& wrapper, XoVariant& value) {
                    return wrapper.m_entity.read([&](const XoDbEntity& grid) {
                        // The shape can change between two calls, so the test is made on the
                        // opened entity at each access and not when the table is built.
                        if (!applies(grid))
                            return DISP_E_MEMBERNOTFOUND;
                        value = valueOf(static_cast<const Grid&>(grid).axis(axis), which);
                        return S_OK;
                    });
                },
                [](Wrapper& wrapper, const XoVariant& value) {
                    // The edit is passed to changeAxis as a function instead of being made on the
                    // axis directly. The grid thus takes part in the change, and the client gets
                    // the status that the grid returns.
                    const auto change = [&](ZelLayoutAxis& changed) { return setValue(changed, which, value); };
                    return wrapper.m_entity.write([&](XoDbEntity& grid) {
                        return applies(grid) ? resultOf(static_cast<Grid&>(grid).changeAxis(axis, change))
                                             : DISP_E_MEMBERNOTFOUND;
                    });
                },
                kind,
                kind == Kind::Choice ? std::span<const XoPropertyChoice>(kZelLayoutModes)
                                     : std::span<const XoPropertyChoice>()};
    }
};

class GridWrapper final : public AxesWrapper<GridWrapper, IZelLayoutGrid2D, ZelDbLayoutGrid2d> {
public:
    static std::span<const XoAutomationProperty<GridWrapper>> properties() {
        using namespace ZelGridProperty;
        // One axis value can stand under two names. The Y extent is Depth in a rectangular grid
        // and Angle in a radial one, and as the tests exclude each other, a grid answers to only
        // one of them. A custom grid has none of the axis properties.
        constexpr auto isRectangular = &hasShape<ZelGridShape::Rectangular>, isRadial = &hasShape<ZelGridShape::Radial>;
        constexpr auto hasAxes = &lacksShape<ZelGridShape::Custom>;
        // Static because the returned span only points into the table, which is built once, at the
        // first call.
        static const auto kProperties = withCommonProperties({
            {L"Shape", kShape, &getShape, &putShape, Kind::Choice, kShapes},
            row<kZelAxisX, AxisValue::Extent, hasAxes>(L"Width", kWidth),
            row<kZelAxisX, AxisValue::StartOffset, isRadial>(L"InsideRadius", kInsideRadius),
            row<kZelAxisX, AxisValue::Mode, hasAxes>(L"XMode", kXMode),
            row<kZelAxisX, AxisValue::BaySize, hasAxes>(L"XBaySize", kXBaySize),
            row<kZelAxisX, AxisValue::BayCount, hasAxes>(L"XBayCount", kXBayCount),
            row<kZelAxisY, AxisValue::Extent, isRectangular>(L"Depth", kDepth),
            row<kZelAxisY, AxisValue::Extent, isRadial>(L"Angle", kAngle, Kind::Angle),
            row<kZelAxisY, AxisValue::Mode, hasAxes>(L"YMode", kYMode),
            row<kZelAxisY, AxisValue::BaySize, isRectangular>(L"YBaySize", kYBaySize),
            row<kZelAxisY, AxisValue::BaySize, isRadial>(L"BayAngle", kBayAngle, Kind::Angle),
            row<kZelAxisY, AxisValue::BayCount, hasAxes>(L"YBayCount", kYBayCount),
            ZelPaletteFlag::row<GridWrapper, kSetOnScreen>(L"SetOnScreen"),
        });
        return kProperties;
    }

    HRESULT setBoundary(XoDbObjectId polyline) override {
        return m_entity.write([&](XoDbEntity& grid) {
            return resultOf(static_cast<ZelDbLayoutGrid2d&>(grid).setClipBoundary(polyline));
        });
    }

private:
    static HRESULT getShape(const GridWrapper& wrapper, XoVariant& value) {
        return wrapper.m_entity.read([&](const XoDbEntity& grid) {
            value = static_cast<int32_t>(static_cast<const ZelDbLayoutGrid2d&>(grid).shape());
            return S_OK;
        });
    }

    // Custom grids are only made from linework, and they stay custom.
    static HRESULT putShape(GridWrapper& wrapper, const XoVariant& value) {
        // What is not a number becomes -1. Unless the grid is custom, such a number is passed on
        // to setShape, whose status decides the result.
        const auto shape = static_cast<ZelGridShape>(value.toInt().value_or(-1));
        return wrapper.m_entity.write([&](XoDbEntity& entity) {
            auto& grid = static_cast<ZelDbLayoutGrid2d&>(entity);
            // This comes before the test for Custom, so putting 3 on a grid that is already custom
            // succeeds and changes nothing.
            if (shape == grid.shape())
                return S_OK;
            if (shape == ZelGridShape::Custom || grid.shape() == ZelGridShape::Custom)
                return E_INVALIDARG;
            return resultOf(grid.setShape(shape));
        });
    }
};

class VolumeWrapper final : public AxesWrapper<VolumeWrapper, IZelLayoutGrid3D, ZelDbLayoutGrid3d> {
public:
    static std::span<const XoAutomationProperty<VolumeWrapper>> properties() {
        using namespace ZelVolumeProperty;
        // These rows name no test, so `always` applies and a volume has all of them.
        static const auto kProperties = withCommonProperties({
            row<kZelAxisX, AxisValue::Extent>(L"Width", kWidth),
            row<kZelAxisX, AxisValue::Mode>(L"XMode", kXMode),
            row<kZelAxisX, AxisValue::BaySize>(L"XBaySize", kXBaySize),
            row<kZelAxisX, AxisValue::BayCount>(L"XBayCount", kXBayCount),
            row<kZelAxisY, AxisValue::Extent>(L"Depth", kDepth),
            row<kZelAxisY, AxisValue::Mode>(L"YMode", kYMode),
            row<kZelAxisY, AxisValue::BaySize>(L"YBaySize", kYBaySize),
            row<kZelAxisY, AxisValue::BayCount>(L"YBayCount", kYBayCount),
            row<kZelAxisZ, AxisValue::Extent>(L"Height", kHeight),
            row<kZelAxisZ, AxisValue::Mode>(L"ZMode", kZMode),
            row<kZelAxisZ, AxisValue::BaySize>(L"ZBaySize", kZBaySize),
            row<kZelAxisZ, AxisValue::BayCount>(L"ZBayCount", kZBayCount),
            ZelPaletteFlag::row<VolumeWrapper, kSetOnScreen>(L"SetOnScreen"),
        });
        return kProperties;
    }
};

// The new wrapper is converted by way of its interface, which settles whose IUnknown the caller
// receives.
const ZelAutomationClass kGridClass(XoIds::kLayoutGrid2DWrapper,
                                    []() -> IUnknown* { return static_cast<IZelLayoutGrid2D*>(new GridWrapper); });
const ZelAutomationClass kVolumeClass(XoIds::kLayoutGrid3DWrapper,
                                      []() -> IUnknown* { return static_cast<IZelLayoutGrid3D*>(new VolumeWrapper); });
// The number must be the one under which the SetOnScreen row stands in the table of the same
// wrapper.
const ZelPaletteFlagHandler kGridOnScreen(L"ZelDbLayoutGrid2d", ZelGridProperty::kSetOnScreen);
const ZelPaletteFlagHandler kVolumeOnScreen(L"ZelDbLayoutGrid3d", ZelVolumeProperty::kSetOnScreen);

}  // namespace
