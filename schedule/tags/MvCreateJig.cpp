/*
 * Lets the user drag a tag that is not yet in the drawing, and appends it once a point is
 * accepted. createAndDrag() builds the tag and runs the drag, during which the jig calls sampler()
 * to read the input and update() to move the tag. The public fields carry the values between these
 * calls and to the caller.
 */
#include "schedule/tags/MvCreateJig.h"

#include <cmath>

#include "base/blocks/MvBlockRef.h"
#include "schedule/tags/TagTexts.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PromptImp.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr Zelu::KeywordRow kKeywords[] = {{L"Centered", ZelTag::Keyword::kCentered}};
constexpr int32_t kCenteredResult = 1;  // the result of a drag that ends with the first keyword
constexpr double kSameAngle = 1e-8;

}  // namespace

ZelUiPromptMvCreate::ZelUiPromptMvCreate() = default;
ZelUiPromptMvCreate::~ZelUiPromptMvCreate() = default;

int ZelUiPromptMvCreate::createAndDrag(const ZelNewTag& tag, XoGePoint3d& placedAt) {
    m_entity = tag.build();
    if (!m_entity)
        return PromptResult::Cancelled;
    // A caller may have left another mode set, in which update() would not move the tag.
    dragMode = DragMode::Point;
    location = m_entity->location();
    // Starts with kOther so that the drag runs at least once; a result that is not handled below
    // starts it again.
    for (int32_t result = kOther; result != kNormal;) {
        updateKeywords();
        result = drag();
        if (result == kCancel)
            return PromptResult::Cancelled;
        // An empty answer counts as the keyword, so pressing Enter asks for the centre too.
        if (result == kEmpty || result == kCenteredResult)
            return PromptResult::Keyword;
    }
    // The tag is handed over here, so entity() returns null from now on.
    m_createdId = tag.append(std::move(m_entity));
    placedAt = location;
    return m_createdId.isNull() ? PromptResult::Cancelled : PromptResult::Value;
}

void ZelUiPromptMvCreate::updateKeywords() {
    // One list supplies both the keywords that the jig accepts and the word shown in the prompt,
    // so the two agree.
    const ZelKeywordArray keywords = Zelu::keywordsOf(kKeywords);
    setKeywordList(keywords.initGetString().c_str());
    setDispPrompt(xoFormat(zelText(ZelTag::TagLocation), keywords.at(0)->displayText()).c_str());
}

int32_t ZelUiPromptMvCreate::sampler() {
    switch (dragMode) {
        case DragMode::Point:
            return samplePoint();
        case DragMode::Distance:
            return sampleDistance();
        case DragMode::Angle:
            return sampleAngle();
    }
    return kNoChange;
}

int32_t ZelUiPromptMvCreate::samplePoint() {
    setUserInputControls(kBlankEnds | k3d | kEmptyAccepted);
    // Kept because acquirePoint() writes to `location`, and a cursor at rest must be reported as
    // no change.
    const XoGePoint3d former = location;
    const int32_t result = acquirePoint(location);
    return result == kNormal && location.isEqualTo(former) ? kNoChange : result;
}

int32_t ZelUiPromptMvCreate::sampleDistance() {
    setUserInputControls(kBlankEnds | kNoNegative | kNoZero | kEmptyAccepted);
    const double tolerance = XoGeContext::gTol.equalPoint;
    double value = defaultDistance;
    const int32_t result = acquireDist(value);
    if (result != kNormal && result != kEmpty)
        return result;
    // With a distance of 1, a reading of 1 or 0 changes nothing, while 2.5 is stored. An empty
    // answer skips this test and is reported as kNormal.
    if (result == kNormal && (std::abs(value) <= tolerance || std::abs(value - distance) <= tolerance))
        return kNoChange;
    distance = value;
    return kNormal;
}

int32_t ZelUiPromptMvCreate::sampleAngle() {
    setUserInputControls(kBlankEnds | kOrtho | kEmptyAccepted);
    double value = defaultRotation;
    const int32_t result = acquireAngle(value, location);
    if (result != kNormal && result != kEmpty)
        return result;
    // The plain difference is compared, so 0 and a full turn count as different angles.
    if (result == kNormal && std::abs(value - rotation) <= kSameAngle)
        return kNoChange;
    rotation = value;
    return kNormal;
}

bool ZelUiPromptMvCreate::update() {
    if (m_entity && dragMode == DragMode::Point)
        m_entity->setLocation(location);
    return true;
}

XoDbEntity* ZelUiPromptMvCreate::entity() const {
    return m_entity.get();
}
