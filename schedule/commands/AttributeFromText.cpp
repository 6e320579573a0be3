/*
 * Builds attribute definitions that look like an existing text and carry the name of a property in
 * a property set definition. A shared template copies what both classes of text offer in the same
 * form. The single-line version then copies its alignment directly, while the multiline version
 * first joins its fragments and translates its attachment point.
 */
#include "schedule/commands/AttributeFromText.h"

#include "base/properties/PropertySetDef.h"

namespace {

// The two classes of text have these accessors in common, but no base class that declares them.
template <class Text>
std::unique_ptr<XoDbAttributeDefinition> attributeLike(const Text& text, const wchar_t* value,
                                                       const ZelPropertyName& name) {
    auto attribute = std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(), value, name.text().c_str(), L"");
    // Comes before the other setters, so that the properties of the text replace the defaults and
    // not the reverse.
    attribute->setDatabaseDefaults(text.database());
    attribute->setTextStyle(text.textStyle());
    attribute->setColor(text.color());
    attribute->setLinetypeId(text.linetypeId());
    attribute->setLayerId(text.layerId());
    attribute->setNormal(text.normal());
    attribute->setRotation(text.rotation());
    return attribute;
}

}  // namespace

std::unique_ptr<XoDbAttributeDefinition> attributeDefinitionFromText(const XoDbText& text,
                                                                     const ZelRmCString& definition,
                                                                     const ZelRmCString& property) {
    auto attribute = attributeLike(text, text.textString().c_str(), {definition, property});
    attribute->setHorizontalMode(text.horizontalMode());
    attribute->setVerticalMode(text.verticalMode());
    attribute->setPosition(text.position());
    attribute->setAlignmentPoint(text.alignmentPoint());
    attribute->setHeight(text.height());
    attribute->setWidthFactor(text.widthFactor());
    return attribute;
}

std::unique_ptr<XoDbAttributeDefinition> attributeDefinitionFromMText(const XoDbMText& text,
                                                                      const ZelRmCString& definition,
                                                                      const ZelRmCString& property) {
    // The nine attachment points run in rows from the top left.
    constexpr int kColumns[] = {XoDbText::kLeft, XoDbText::kCenter, XoDbText::kRight};
    constexpr int kRows[] = {XoDbText::kTop, XoDbText::kTextMiddle, XoDbText::kBottom};
    const bool isKnown = text.attachment() >= XoDbMText::kTopLeft && text.attachment() <= XoDbMText::kBottomRight;
    // The index counts from 0 at the top left, and an unknown attachment is treated as top left.
    // Index 5 gives column 5 % 3 = 2, right, and row 5 / 3 = 1, middle.
    const size_t point = isKnown ? static_cast<size_t>(text.attachment() - XoDbMText::kTopLeft) : 0;

    ZelRunningText running;
    text.explodeFragments(
        [&](const XoDbMText::Fragment& fragment) { return appendMTextFragment(&fragment, &running); });
    auto attribute = attributeLike(text, running.text.c_str(), {definition, property});
    attribute->setHorizontalMode(kColumns[point % std::size(kColumns)]);
    attribute->setVerticalMode(kRows[point / std::size(kColumns)]);
    attribute->setPosition(text.location());
    // A multiline text has one location, which serves as both points.
    attribute->setAlignmentPoint(text.location());
    attribute->setHeight(text.textHeight());
    attribute->setWidthFactor(running.widthFactor);
    return attribute;
}

bool appendMTextFragment(const XoDbMText::Fragment* fragment, ZelRunningText* running) {
    if (!fragment || !running)
        return false;
    // Fragments are joined without a separator, so "AB" and "CD" become "ABCD".
    running->text += fragment->text;
    // The last fragment decides, as the attribute takes a single width factor: 1.0 followed by 0.8
    // leaves 0.8.
    running->widthFactor = fragment->widthFactor;
    return true;
}
