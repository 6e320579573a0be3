// The six materials that the hidden keyword "Hardwire" of ZelMaterial adds.
#include "base/display/DisplayManager.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/relations/WriteBracket.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "styles/materials/MaterialCommands.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;
using Props = ZelMaterialDisplayProps;

namespace {

// Describes a hatch in one of two ways. If a pattern is named, setHatch looks at neither spacing
// nor isDouble; the default value names no pattern and no spacing, which stands for no hatch.
struct SampleHatch {
    const wchar_t* pattern = nullptr;  // null for user-defined lines
    double spacing = 0;                // of the lines, in inches
    bool isDouble = false;

    bool isGiven() const { return pattern || spacing > 0; }
};

struct Sample {
    const wchar_t* name;
    int color;            // of the outlines and the surface hatch
    SampleHatch surface;  // not shown unless it is given
    SampleHatch section;
    int32_t hatchedSides = Props::kAllSides;
    bool isTransparent = false;  // only its outlines are drawn, and it hides nothing in sections
    // The word used in the description. It repeats the name unless a row gives its own, as Brick
    // does to read "a sample brick material".
    const wchar_t* described = name;
};

constexpr int kSectionColor = 37;
constexpr int32_t kUprightSides = Props::kLeft | Props::kRight | Props::kFront | Props::kBack;

// Fields that a row leaves out take the defaults of Sample, so Concrete has kAllSides. Its empty
// braces mean a surface without a hatch.
constexpr Sample kSamples[] = {
    {L"Brick", 22, {.pattern = L"AR-BRSTD"}, {.spacing = 2.667}, kUprightSides, false, L"brick"},
    {L"CMU", 253, {.pattern = L"AR-B816"}, {.spacing = 8}, kUprightSides},
    {L"Concrete", 254, {}, {.pattern = L"AR-CONC"}},
    {L"Siding", 43, {.spacing = 4}, {.spacing = 1}, kUprightSides},
    {L"FloorTile", 135, {.spacing = 16, .isDouble = true}, {.spacing = 1}, Props::kTop},
    {.name = L"Glass", .color = 141, .surface = {}, .section = {}, .isTransparent = true},
};

// Reads the present look, changes it and writes it back, so that its other settings survive.
// Without a color the present one stays.
void setLook(Props& properties, Props::Component component, bool isShown, std::optional<int> color) {
    ZelDispItem::Look look = properties.look(component);
    look.isShown = isShown;
    if (color)
        look.color = XoCmColor::ofIndex(*color);
    properties.setLook(component, look);
}

void setHatch(Props& properties, Props::Component component, const SampleHatch& sample) {
    if (!sample.isGiven())
        return;
    ZelHatchSettings hatch = properties.hatch(component);  // its scale and its spacing are an inch
    if (sample.pattern) {
        hatch.type = ZelHatchSettings::kPredefined;
        hatch.patternName = sample.pattern;
    } else {
        // The spacing found here is one inch, so the product is the sample's spacing in the same
        // unit. Where an inch is 25.4, the 4 inches of Siding become 101.6.
        hatch.spacing *= sample.spacing;
        hatch.isDouble = sample.isDouble;
    }
    properties.setHatch(component, hatch);
}

void applySample(const Sample& sample, Props& properties) {
    setLook(properties, Props::kPlanOutline, true, sample.color);
    setLook(properties, Props::kBodyOutline, true, sample.color);
    // Glass takes this branch. Its outlines are set above, the three fillings are switched off
    // with their colors unchanged, and the return keeps the hatch settings and the sides as they
    // were.
    if (sample.isTransparent) {
        for (const Props::Component hidden : {Props::kSurfaceHatch, Props::kSection, Props::kHiddenLines})
            setLook(properties, hidden, false, std::nullopt);
        properties.setShowHidden(true);
        return;
    }
    // The surface hatch gets the sample's color even if it stays hidden, as for Concrete. The
    // section is shown for each sample that gets here, in the common section color.
    setLook(properties, Props::kSurfaceHatch, sample.surface.isGiven(), sample.color);
    setHatch(properties, Props::kSurfaceHatch, sample.surface);
    setLook(properties, Props::kSection, true, kSectionColor);
    setHatch(properties, Props::kSection, sample.section);
    properties.setHatchedSides(sample.hatchedSides);
}

// A failure leaves the definition without display properties.
void addDisplayProps(const Sample& sample, ZelDbMaterialDef& definition, XoDbObjectId representation) {
    auto properties = std::make_unique<Props>();
    // Must come before applySample, because setHatch multiplies the spacing that it finds in the
    // properties.
    properties->initFromDatabase(definition.database());
    properties->setRepresentationId(representation);
    applySample(sample, *properties);
    XoDbObjectId id;
    if (definition.database()->addObject(properties.get(), definition.id(), id) != ErrorStatus::Ok)
        return;
    // Up to here the unique_ptr owns the object and deletes it if the add fails. Once the database
    // has taken it, it must be released and closed, not deleted.
    properties.release()->close();
    ZelWriteBracket(definition).attach({representation, id});
}

// False means that the dictionary did not take the definition. Missing display properties do not
// count as a failure.
bool addSample(const Sample& sample, ZelDict& materials, XoDbObjectId representation) {
    auto made = std::make_unique<ZelDbMaterialDef>();
    made->setDescription(xoFormat(L"This is a sample %s material.", sample.described).c_str());
    if (materials.add(sample.name, made.get()) != ErrorStatus::Ok)
        return false;
    ZelDbMaterialDef* const definition = made.release();
    if (!representation.isNull())
        addDisplayProps(sample, *definition, representation);
    // Closed last, since addDisplayProps uses the open definition as the owner of the properties
    // and attaches them to it.
    definition->close();
    return true;
}

// Takes the first representation if there are several. Null, for want of a manager, a current
// configuration or a representation, makes addSample leave out the display properties.
XoDbObjectId materialRepresentationOf(XoDbDatabase* db) {
    ZelDisplayManager* const manager = zelBaseSession()->displayManager(db);
    if (!manager || manager->currentConfiguration().isNull())
        return {};
    const XoDbObjectIdArray found = manager->repsOfClass(ZelDbMaterialDef::desc());
    return found.isEmpty() ? XoDbObjectId() : found.front();
}

}  // namespace

void ZelUiCmdMaterialDef::hardwireSampleMaterials() {
    ZelDbMaterialDefDictionary materials(xodbWorkingDatabase());
    if (!materials.open())
        return;
    const XoDbObjectId representation = materialRepresentationOf(materials.database());
    // A material that is already there is reported and not changed, so running the keyword again
    // adds just the missing ones. One failed add does not stop the others.
    for (const Sample& sample : kSamples) {
        if (materials.has(sample.name))
            xoutPrintf(L"\nMaterial \"%s\" already there.", sample.name);
        else if (addSample(sample, materials, representation))
            xoutPrintf(L"\nHardwired material \"%s\".", sample.name);
    }
}
