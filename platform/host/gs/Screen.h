// What is on the screen beside the drawing: vectors that vanish at the next redraw, and objects hidden until then.
#pragma once

#include <set>
#include <vector>

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"

class XoDbDatabase;

class XoGsScreen {
public:
    static constexpr int kExclusiveOr = -1;  // a colour: the same vector drawn twice, in either direction, is gone

    struct Vector {
        XoGePoint3d from, to;  // world
        int color;
        int highlight;
    };

    // Of a drawing, made at the first call; gone with the drawing.
    static XoGsScreen& of(XoDbDatabase* database);

    void draw(const Vector& vector);
    void redraw();                                                    // drops the vectors, shows hidden objects again
    const std::vector<Vector>& vectors() const { return m_vectors; }  // in drawing order
    int redrawCount() const { return m_redrawCount; }

    void hide(XoDbObjectId entity) { m_hidden.insert(entity); }
    void show(XoDbObjectId entity) { m_hidden.erase(entity); }
    bool isHidden(XoDbObjectId entity) const { return m_hidden.contains(entity); }

    static int displayUpdateCount();

private:
    std::vector<Vector> m_vectors;
    std::set<XoDbObjectId> m_hidden;
    int m_redrawCount = 0;
};

// All act on the working drawing and answer XoResult::Normal, or XoResult::Error without one.
// Points in the current UCS. Colour -1 is exclusive-or ink, 0 to 255 an index.
int xoedGrDraw(const XoGePoint3d& from, const XoGePoint3d& to, int color, int highlight);
// Without a name, and with mode 0 or 1: redraws all. With one: 1 shows the object, 2 hides it until the next redraw.
int xoedRedraw(const XoDbEntityName* entity, int mode);
void xoedUpdateDisplay();

// Red in the low byte.
struct XoEdColorSettings {
    uint32_t modelBackground = 0x000000;
    uint32_t layoutBackground = 0xFFFFFF;
};
bool xoedGetCurrentColors(XoEdColorSettings& colors);
