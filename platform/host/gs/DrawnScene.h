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
        XoGeBox2d box;                    // display coordinates; empty when nothing is drawn
        bool isEndless = false;           // has rays or endless lines, which the box leaves out
        double order = 0;                 // later drawn ones lie on top
        int redraws = 0;
    };

    // The scene of a block as the view shows it, brought up to date: null when the block can't be read. Views that
    // differ only in what they cover share one. Valid until the next call.
    static const XoGsDrawnScene* of(XoDbObjectId space, const XoGsViewState& view);
    // Everything drawn of a drawing is out of date: its display settings changed.
    static void markAll(XoDbDatabase* database);
    // How often the scenes that are kept have drawn a top-level entity.
    static int redrawCount(XoDbObjectId entity);

    ~XoGsDrawnScene();

    // Display coordinates of the scene: those of the view, but with the world origin in the middle.
    const XoGeMatrix3d& worldToDisplay() const;
    // Entities whose box touches the given one, and every endless one; in no order.
    void forEachIn(const XoGeBox2d& display, const std::function<void(const Entity&)>& call) const;
    void forEach(const std::function<void(const Entity&)>& call) const;
    const Entity* find(XoDbObjectId entity) const;  // null when it isn't in the space

private:
    class Content;
    explicit XoGsDrawnScene(std::unique_ptr<Content> content);
    std::unique_ptr<Content> m_content;
};
