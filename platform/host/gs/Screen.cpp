/*
 * Keeps temporary vectors and hidden entities separately for each drawing. The free functions look
 * up the working drawing, get its screen from XoGsScreen::of() and change that. The vectors are
 * stored in world coordinates, and redraw() drops them together with the hidden entities.
 */
#include "host/gs/Screen.h"

#include "host/db/Database.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ResultBuffer.h"

static int displayUpdates = 0;

XoGsScreen& XoGsScreen::of(XoDbDatabase* database) {
    // References into a std::map stay valid while other entries come and go, so a returned screen
    // survives the clean-up below.
    static std::map<uint32_t, XoGsScreen> screens;
    const auto found = screens.find(database->number());
    if (found != screens.end())
        return found->second;
    std::erase_if(screens, [](const auto& entry) {  // of closed drawings, whose numbers are never used again
        const auto& living = xodbLivingDatabases();
        return std::none_of(living.begin(), living.end(), [&](auto* db) { return db->number() == entry.first; });
    });
    return screens[database->number()];
}

void XoGsScreen::draw(const Vector& vector) {
    // The direction of the vector and its highlight don't count: A to B followed by B to A leaves
    // nothing, and a third call adds the vector again.
    if (vector.color == kExclusiveOr) {
        const auto isSame = [&](const Vector& other) {
            return other.color == kExclusiveOr &&
                   ((other.from.isEqualTo(vector.from) && other.to.isEqualTo(vector.to)) ||
                    (other.from.isEqualTo(vector.to) && other.to.isEqualTo(vector.from)));
        };
        const auto drawn = std::find_if(m_vectors.begin(), m_vectors.end(), isSame);
        if (drawn != m_vectors.end()) {
            m_vectors.erase(drawn);
            return;
        }
    }
    m_vectors.push_back(vector);
}

void XoGsScreen::redraw() {
    m_vectors.clear();
    m_hidden.clear();
    ++m_redrawCount;
}

int XoGsScreen::displayUpdateCount() {
    return displayUpdates;
}

int xoedGrDraw(const XoGePoint3d& from, const XoGePoint3d& to, int color, int highlight) {
    XoDbDatabase* database = xodbWorkingDatabase();
    if (!database)
        return XoResult::Error;
    // Converted at once, so a later change of the UCS doesn't move vectors that are already drawn.
    const auto toWorld = database->spaces().ucs();
    XoGsScreen::of(database).draw({toWorld * from, toWorld * to, color, highlight});
    return XoResult::Normal;
}

int xoedRedraw(const XoDbEntityName* entity, int mode) {
    XoDbDatabase* database = xodbWorkingDatabase();
    if (!database)
        return XoResult::Error;
    XoGsScreen& screen = XoGsScreen::of(database);
    if (!entity) {
        screen.redraw();
        return XoResult::Normal;
    }
    constexpr int kHide = 2;
    XoDbObjectId id;
    if (xodbGetObjectId(id, *entity) != Volo::ErrorStatus::Ok)
        return XoResult::Error;
    mode == kHide ? screen.hide(id) : screen.show(id);
    return XoResult::Normal;
}

bool xoedGetCurrentColors(XoEdColorSettings& colors) {
    colors = {};
    return true;
}

void xoedUpdateDisplay() {
    ++displayUpdates;
}
