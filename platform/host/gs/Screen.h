// Temporary changes of the screen that last until the next redraw: additional vectors and hidden objects.
#pragma once

#include <set>
#include <vector>

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"

class XoDbDatabase;

class XoGsScreen {
public:
    static constexpr int kExclusiveOr = -1;  // a colour: drawing the same vector a second time removes it

    struct Vector {
        XoGePoint3d from, to;  // world
        int color;
        int highlight;
    };

    // Returns the screen of a drawing, which exists as long as the drawing.
    static XoGsScreen& of(XoDbDatabase* database);

    void draw(const Vector& vector);
    void redraw();  // removes the vectors and shows hidden objects again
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

// These functions act on the working drawing. They return XoResult::Normal, or XoResult::Error without a drawing.
// Draws a vector between two points of the current UCS. The colour is XoGsScreen::kExclusiveOr or an index from 0 to
// 255.
int xoedGrDraw(const XoGePoint3d& from, const XoGePoint3d& to, int color, int highlight);
// Without an entity, redraws the screen. Otherwise mode 2 hides the entity until the next redraw; other modes show it.
int xoedRedraw(const XoDbEntityName* entity, int mode);
void xoedUpdateDisplay();

// Colours with red in the low byte.
struct XoEdColorSettings {
    uint32_t modelBackground = 0x000000;
    uint32_t layoutBackground = 0xFFFFFF;
};
bool xoedGetCurrentColors(XoEdColorSettings& colors);
