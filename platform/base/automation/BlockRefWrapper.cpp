#include "base/automation/BlockRefWrapper.h"

#include "base/automation/PaletteFlag.h"
#include "base/automation/WrappedEntity.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/blocks/MvBlockRef.h"

namespace {

HRESULT getFactor(const ZelWrappedEntity& wrapped, double XoGeScale3d::*axis, XoVariant& value) {
    return wrapped.read([&](const XoDbEntity& entity) {
        const auto* const block = xoCast<ZelDbBlockRef>(&entity);
        if (block)
            value = block->blockRefScale().*axis;
        return block ? S_OK : E_FAIL;
    });
}

HRESULT putFactor(ZelWrappedEntity& wrapped, double XoGeScale3d::*axis, const XoVariant& value) {
    return wrapped.write([&](XoDbEntity& entity) {
        auto* const block = xoCast<ZelDbBlockRef>(&entity);
        if (!block)
            return E_FAIL;
        XoGeScale3d scale = block->blockRefScale();
        scale.*axis = value.toReal().value_or(0);
        return ZelWrappedEntity::resultOf(block->blockRefSetScale(scale));
    });
}

template <class Interface, class Entity>
class BlockWrapper final : public ZelEntityWrapper<BlockWrapper<Interface, Entity>, Interface, Entity> {
    using Property = XoAutomationProperty<BlockWrapper>;

public:
    static IUnknown* make() { return static_cast<Interface*>(new BlockWrapper); }

    static std::span<const Property> properties() {
        static const std::vector<Property> kProperties = BlockWrapper::withCommonProperties(
            {definitionName(), factor<&XoGeScale3d::sx>(L"XScale", ZelBlockProperty::kXScale),
             factor<&XoGeScale3d::sy>(L"YScale", ZelBlockProperty::kYScale),
             factor<&XoGeScale3d::sz>(L"ZScale", ZelBlockProperty::kZScale),
             ZelPaletteFlag::row<BlockWrapper, ZelBlockProperty::kScaleOnScreen>(L"ScaleOnScreen"),
             ZelPaletteFlag::row<BlockWrapper, ZelBlockProperty::kRotationOnScreen>(L"RotationOnScreen")});
        return kProperties;
    }

private:
    static Property definitionName() {
        Property row = BlockWrapper::template common<ZelProperty::kStyleName>(L"DefinitionName");
        row.id = Interface::kDefinitionName;
        return row;
    }

    template <double XoGeScale3d::*axis>
    static Property factor(const wchar_t* name, int32_t id) {
        return {name, id,
                [](const BlockWrapper& wrapper, XoVariant& value) { return getFactor(wrapper.m_entity, axis, value); },
                [](BlockWrapper& wrapper, const XoVariant& value) { return putFactor(wrapper.m_entity, axis, value); },
                XoPropertyKind::Number};
    }
};

const ZelPaletteFlagHandler kScaleOnScreen(L"ZelDbBlockRef", ZelBlockProperty::kScaleOnScreen);
const ZelPaletteFlagHandler kRotationOnScreen(L"ZelDbBlockRef", ZelBlockProperty::kRotationOnScreen);

const ZelAutomationClass kMasks(XoIds::kMaskBlockRefWrapper, &BlockWrapper<IZelMaskBlockRef, ZelDbMaskBlockRef>::make);
const ZelAutomationClass kMvBlocks(XoIds::kMVBlockRefWrapper, &BlockWrapper<IZelMVBlockRef, ZelDbMvBlockRef>::make);

}  // namespace
