// The recorded primitives of all top-level entities of a space as one view shows them, with their boxes on the screen.
// Only changed entities are drawn again, at the next query.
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
        std::vector<XoGiRecord> records;                    // world coordinates
        XoGeBox2d box;                                      // display coordinates; empty if nothing is drawn
        bool isEndless = false;                             // has infinite lines, which are not included in the box
        double order = 0;                                   // entities with a higher order are on top
        const std::vector<XoDbObjectId>* layers = nullptr;  // those that were read to draw it, sorted
        int redraws = 0;
    };

    // Returns the updated scene of a block, or null if the block can't be read. Views that differ only in position and
    // size share a scene. The result is valid until the next call.
    static const XoGsDrawnScene* of(XoDbObjectId space, const XoGsViewState& view);
    // Causes all entities of a drawing to be drawn again. Called when its display settings have changed.
    static void markAll(XoDbDatabase* database);
    // Draws the outdated ones of these top-level entities in all present scenes, so that the next query has less to do.
    static void drawAhead(const XoDbObjectIdArray& entities);
    // For tests: returns how often the present scenes have drawn a top-level entity.
    static int redrawCount(XoDbObjectId entity);

    ~XoGsDrawnScene();

    // The display coordinates of the scene are those of the view, but their origin is the world origin.
    const XoGeMatrix3d& worldToDisplay() const;
    // Calls `call` for each entity whose box touches the given one or that has infinite lines, in no particular order.
    void forEachIn(const XoGeBox2d& display, const std::function<void(const Entity&)>& call) const;
    void forEach(const std::function<void(const Entity&)>& call) const;
    const Entity* find(XoDbObjectId entity) const;  // null if it isn't in the space

private:
    class Content;
    explicit XoGsDrawnScene(std::unique_ptr<Content> content);
    std::unique_ptr<Content> m_content;
};
