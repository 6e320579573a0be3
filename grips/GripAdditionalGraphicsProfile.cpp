/*
 * Collects drawables it owns and draws them while a grip is dragged, in the coordinate system of
 * the entity the grip belongs to.
 */
#include "grips/GripAdditionalGraphicsProfile.h"

#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "base/grip/Grip.h"
#include "host/db/Opened.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripAdditionalGraphicsProfile, ZelGripAdditionalGraphics,
                    xorxMake<ZelGripAdditionalGraphicsProfile>)

namespace {
constexpr int kProfileColor = 1;
}

ZelGripAdditionalGraphicsProfile::ZelGripAdditionalGraphicsProfile() = default;
ZelGripAdditionalGraphicsProfile::~ZelGripAdditionalGraphicsProfile() = default;

void ZelGripAdditionalGraphicsProfile::addGraphics(std::unique_ptr<XoGiDrawable> drawable) {
    if (!drawable)
        return;
    m_drawables.push_back(std::move(drawable));
    // Clears this one bit; the cast is needed because ~ yields an int.
    m_flags &= static_cast<uint16_t>(~kUpToDate);
}
void ZelGripAdditionalGraphicsProfile::clearGraphics() {
    // With nothing to remove, the flag keeps its state.
    if (m_drawables.empty())
        return;
    m_drawables.clear();
    m_flags &= static_cast<uint16_t>(~kUpToDate);
}

bool ZelGripAdditionalGraphicsProfile::drawsFor(int32_t kind) {
    return kind == static_cast<int32_t>(ZelGripDrawKind::Dragged);
}

void ZelGripAdditionalGraphicsProfile::draw(XoDbObjectId object, ZelStreamVolo* stream) {
    if (m_drawables.empty())
        return;
    const XoDbOpened<ZelDbEntity> entity(object);
    // The transform comes from the entity, so nothing is drawn if it cannot be opened.
    if (!entity)
        return;
    for (const auto& drawable : m_drawables) {
        beginDraw(stream, false);
        stream->pushColor(kProfileColor);
        // The drawables are therefore given in the entity's local coordinates.
        stream->pushModelTransform(entity->localToWorld());
        stream->drawDrawable(drawable.get());
        // Undone in reverse order, so that neither transform nor colour reaches the next drawable.
        stream->popModelTransform();
        stream->popColor();
        endDraw(stream);
    }
}
