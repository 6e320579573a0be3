// Layout curves as the properties palette sees them. They lie on their base, so they have no location and rotation.
#include "base/automation/WrappedEntity.h"
#include "base/layout/GridWrappers.h"
#include "base/layout/LayoutCurve.h"

using Volo::ErrorStatus;

namespace {

// These are the ids that the rows pass on, from 1 for the mode to 5 for the nodes. A value
// inserted in between would shift those after it.
enum CurveProperty : int32_t { kMode = 1, kStartOffset, kEndOffset, kSpacing, kNodes };

// The mode applies to every curve, but row() needs a condition as its template argument.
bool hasMode(const ZelDbLayoutCurve&) {
    return true;
}
// Manual is the only mode without offsets.
bool hasOffsets(const ZelDbLayoutCurve& curve) {
    return curve.layoutMode() != ZelLayoutMode::Manual;
}
bool isRepeating(const ZelDbLayoutCurve& curve) {
    return curve.layoutMode() == ZelLayoutMode::Repeat;
}
bool isEvenlySpaced(const ZelDbLayoutCurve& curve) {
    return curve.layoutMode() == ZelLayoutMode::SpaceEvenly;
}

int32_t modeOf(const ZelDbLayoutCurve& curve) {
    return static_cast<int32_t>(curve.layoutMode());
}
ErrorStatus setMode(ZelDbLayoutCurve& curve, int32_t mode) {
    // The number comes from outside, so it is checked before the cast. The upper bound relies on
    // SpaceEvenly being the last mode: one added behind it is refused until the bound is moved.
    const bool isMode = mode >= 0 && mode <= static_cast<int32_t>(ZelLayoutMode::SpaceEvenly);
    return isMode ? curve.setLayoutMode(static_cast<ZelLayoutMode>(mode)) : ErrorStatus::InvalidInput;
}

// In the palette, offsets that leave no nodes are refused: nothing there would show what has become of them.
ErrorStatus setStartOffset(ZelDbLayoutCurve& curve, double offset) {
    // A negative offset skips the test for room and goes straight to the curve, whose status is
    // then the answer. With an end offset of 3, a start offset of 2 asks for room between 2 and 3.
    const bool hasRoom = offset < 0 || curve.hasRoomBetween(offset, curve.endOffset());
    return hasRoom ? curve.setStartOffset(offset) : ErrorStatus::OutOfRange;
}
ErrorStatus setEndOffset(ZelDbLayoutCurve& curve, double offset) {
    const bool hasRoom = offset < 0 || curve.hasRoomBetween(curve.startOffset(), offset);
    return hasRoom ? curve.setEndOffset(offset) : ErrorStatus::OutOfRange;
}

ErrorStatus setNodeCount(ZelDbLayoutCurve& curve, int32_t count) {
    return count > 0 ? curve.setNodeCount(count) : ErrorStatus::InvalidInput;
}

// Chooses the conversion by the type that the getter returns: whole numbers for int32_t, as with
// modeOf, and real numbers for the rest. An empty result means that the value could not be
// converted.
template <class Number>
std::optional<Number> numberFrom(const XoVariant& value) {
    if constexpr (std::is_same_v<Number, int32_t>)
        return value.toInt();
    else
        return value.toReal();
}

// Each row of the table joins a condition, a getter and a setter. The wrapper opens the entity for
// every access and tests the condition then, so the properties on offer follow the curve's present
// mode.
class CurveWrapper final : public ZelEntityWrapper<CurveWrapper, IDispatch, ZelDbLayoutCurve> {
public:
    static std::span<const XoAutomationProperty<CurveWrapper>> properties() {
        using Curve = ZelDbLayoutCurve;
        constexpr auto kLength = XoPropertyKind::Length;
        // The table is built at the first call and then kept, so the returned span stays valid.
        static const XoAutomationProperty<CurveWrapper> kProperties[] = {
            common<ZelProperty::kLayer>(L"Layer"),
            common<ZelProperty::kLinetype>(L"Linetype"),
            common<ZelProperty::kColor>(L"Color"),
            common<ZelProperty::kDescription>(L"Description"),
            row<&hasMode, &modeOf, &setMode>(L"Mode", kMode, XoPropertyKind::Choice, kZelLayoutModes),
            row<&hasOffsets, &Curve::startOffset, &setStartOffset>(L"StartOffset", kStartOffset, kLength),
            row<&hasOffsets, &Curve::endOffset, &setEndOffset>(L"EndOffset", kEndOffset, kLength),
            row<&isRepeating, &Curve::spacing, &Curve::setSpacing>(L"Spacing", kSpacing, kLength),
            row<&isEvenlySpaced, &Curve::nodeCount, &setNodeCount>(L"Nodes", kNodes, XoPropertyKind::Count)};
        return kProperties;
    }

private:
    // A curve for which `applies` is false lacks the property.
    template <auto applies, auto get, auto set>
    static XoAutomationProperty<CurveWrapper> row(const wchar_t* name, int32_t id, XoPropertyKind kind,
                                                  std::span<const XoPropertyChoice> choices = {}) {
        // The lambdas capture nothing. The functions that they call are template arguments, so
        // each row gets its own pair of lambdas.
        return {name,
                id,
                [](const CurveWrapper& wrapper, XoVariant& value) {
                    return wrapper.m_entity.read([&](const XoDbEntity& entity) {
                        // The cast is not checked at run time. It relies on the wrapped entity
                        // being of the type that the base class names.
                        const auto& curve = static_cast<const ZelDbLayoutCurve&>(entity);
                        // For example, Spacing can be read only in Repeat mode. In other modes the
                        // caller learns that there is no such member, rather than getting a
                        // meaningless number.
                        if (!applies(curve))
                            return DISP_E_MEMBERNOTFOUND;
                        value = std::invoke(get, curve);
                        return S_OK;
                    });
                },
                [](CurveWrapper& wrapper, const XoVariant& value) {
                    return wrapper.m_entity.write([&](XoDbEntity& entity) {
                        auto& curve = static_cast<ZelDbLayoutCurve&>(entity);
                        // The type comes from the getter, so the getter and setter of a row must
                        // agree on it. A property that does not apply is reported ahead of a value
                        // that cannot be converted.
                        const auto number = numberFrom<decltype(std::invoke(get, curve))>(value);
                        if (!applies(curve))
                            return DISP_E_MEMBERNOTFOUND;
                        return number ? ZelWrappedEntity::resultOf(std::invoke(set, curve, *number)) : E_INVALIDARG;
                    });
                },
                kind,
                choices};
    }
};

// Each call makes a new wrapper. The cast to IDispatch settles through which base the IUnknown
// pointer is taken.
const ZelAutomationClass kCurveClass(ZelDbLayoutCurve::kWrapper,
                                     []() -> IUnknown* { return static_cast<IDispatch*>(new CurveWrapper); });

}  // namespace
