// What is drawn of a space as one view shows it: each top-level entity recorded once, with its box on the screen.
// Changed entities are drawn again at the next query, and no others.
#pragma once

#include <functional>
#include <memory>

#include "host/db/ObjectId.h"
#include "host/ge/PlanarEdge.h"
#include "host/gi/DrawRecorder.h"

class XoGsViewState;

class XoGsDrawnScene {
public:
    struct Entity {
        XoDbObjectId id;
        std::vector<XoGiRecord> records;  // world coordinates
        XoGeBox2d box;                    // display coordinates of the scene; empty when nothing is drawn
        bool isEndless = false;           // has rays or endless lines, which the box leaves out
        int order = 0;                    // later drawn ones lie on top
    };

    // The scene of a block as the view shows it, brought up to date. Views that differ in centre and size share one.
    // Null when the block can't be read. Valid until the drawing changes.
    static XoGsDrawnScene* of(XoDbObjectId space, const XoGsViewState& view);
    // Everything drawn of a drawing is out of date: display settings changed.
    static void markAll(XoDbDatabase* database);
    static void mark(XoDbObjectId entity);
    // How often an entity has been drawn for scenes since the program started.
    static int redrawCount(XoDbObjectId entity);

    ~XoGsDrawnScene();

    const XoGeMatrix3d& worldToDisplay() const;
    // Each entity whose box touches the given one, and every endless one; in no order.
    void forEachIn(const XoGeBox2d& display, const std::function<void(const Entity&)>& call) const;
    void forEach(const std::function<void(const Entity&)>& call) const;  // in drawing order
    const Entity* find(XoDbObjectId entity) const;                       // null when it isn't in the space

private:
    struct Parts;
    explicit XoGsDrawnScene(std::unique_ptr<Parts> parts);
    std::unique_ptr<Parts> m_parts;
};
