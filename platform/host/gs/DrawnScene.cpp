// A scene is a reactor of its drawing. Notifications only store the id of the changed object. The next query determines
// what has to be drawn again: for a changed attribute its block reference, for a changed block all references to it,
// for a changed layer the entities for which it was read, and for a changed style everything. The boxes of the entities
// are in a hash grid of the display plane.
#include "host/gs/DrawnScene.h"

#include "host/db/Database.h"
#include "host/db/LayerReads.h"
#include "host/db/Opened.h"
#include "host/db/Reactors.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "host/ge/Curves3d.h"
#include "host/gs/ViewState.h"

namespace {

constexpr size_t kMostScenes = 8;  // while the user orbits, every direction needs a new scene

// Returns the extent on the display plane. An arc is measured by its curve and not by its points:
// a half circle of radius 1 from (1, 0) to (-1, 0) reaches up to y = 1, which its ends do not
// show.
XoGeBox2d boxOf(const XoGiRecord& record, const XoGeMatrix3d& toDisplay) {
    XoGeBox2d box;
    if (record.arc) {
        XoGeCircArc3d arc = *record.arc;
        arc.transformBy(toDisplay);
        const auto extents = arc.extents();
        box.add(extents.minPoint().convert2d());
        box.add(extents.maxPoint().convert2d());
        return box;
    }
    for (const auto& point : record.points)
        box.add((toDisplay * point).convert2d());
    return box;
}

// Such lines have no finite box. Their entity is flagged instead and then meets every query.
bool isEndless(const XoGiRecord& record) {
    return record.kind == XoGiRecordKind::Xline || record.kind == XoGiRecordKind::Ray;
}

// Finds entities by the grid cells that their boxes touch. Entities with large boxes are in a separate list.
class BoxGrid {
public:
    using Entity = XoGsDrawnScene::Entity;

    // Forgets all entities, because cells of another size have other numbers. The caller has to
    // add them again.
    void clear(double cellSize) {
        m_cells.clear();
        m_large.clear();
        m_cellSize = cellSize;
    }
    // An entity with an empty box is put into no list, so a query does not find it. One that is
    // endless or touches too many cells goes to the large ones.
    void add(Entity& entity) {
        if (entity.isEndless || !forEachCell(entity.box, [&](uint64_t cell) { m_cells[cell].push_back(&entity); }))
            m_large.push_back(&entity);
    }
    // Finds the lists from the entity's box, so it must be called before the box, the endless flag
    // or the cell size changes. Otherwise a pointer to the entity stays behind in a cell.
    void remove(Entity& entity) {
        if (entity.isEndless || !forEachCell(entity.box, [&](uint64_t cell) {
                auto& list = m_cells[cell];
                std::erase(list, &entity);
                if (list.empty())
                    m_cells.erase(cell);
            }))
            std::erase(m_large, &entity);
    }
    // Returns false if the box is so large that it is faster to test all entities.
    template <class Call>
    bool query(const XoGeBox2d& box, Call call) const {
        // An entity is listed in each cell that its box touches, but must be reported only once.
        std::unordered_set<const Entity*> seen;
        const auto visit = [&](const Entity* entity) {
            if ((entity->isEndless || entity->box.meets(box)) && seen.insert(entity).second)
                call(*entity);
        };
        // This is tested before the first call, so that a caller who gets false can go through all
        // entities without reporting one twice.
        if (cellCount(box) > static_cast<double>(kMostCells))
            return false;
        forEachCell(box, [&](uint64_t cell) {
            const auto found = m_cells.find(cell);
            if (found != m_cells.end())
                for (const Entity* entity : found->second)
                    visit(entity);
        });
        for (const Entity* entity : m_large)
            visit(entity);
        return true;
    }

private:
    // A box of 8 by 8 cells is still entered cell by cell; one of 9 by 8 cells, which makes 72,
    // counts as large.
    static constexpr int kMostCells = 64;

    // Rounds down also below zero: with cells of size 10, the value -5 is in cell -1 and not in
    // cell 0.
    double cellAt(double value) const { return std::floor(value / m_cellSize); }
    double cellCount(const XoGeBox2d& box) const {
        // Counts in floating point, since the product can exceed the integers for a huge box.
        return (cellAt(box.maxX) - cellAt(box.minX) + 1) * (cellAt(box.maxY) - cellAt(box.minY) + 1);
    }
    template <class Call>
    bool forEachCell(const XoGeBox2d& box, Call call) const {
        if (box.isEmpty())
            return true;
        // The negated comparison also rejects a count that is not a number. The limit of 1e9 keeps
        // the cell numbers within 32 bits, even with the up to 64 cells that follow the first.
        if (!(cellCount(box) <= kMostCells) || !(std::abs(cellAt(box.minX)) < 1e9 && std::abs(cellAt(box.minY)) < 1e9))
            return false;
        // The key has x in the upper and y in the lower 32 bits. Negative numbers wrap around, so
        // -1 becomes 0xFFFFFFFF and stays different from all other cells in the range.
        for (double x = cellAt(box.minX); x <= cellAt(box.maxX); ++x)
            for (double y = cellAt(box.minY); y <= cellAt(box.maxY); ++y)
                call(static_cast<uint64_t>(static_cast<uint32_t>(static_cast<int64_t>(x))) << 32 |
                     static_cast<uint32_t>(static_cast<int64_t>(y)));
        return true;
    }

    double m_cellSize = 1;
    // The grid does not own the entities. They must be removed from it, or the grid cleared,
    // before they are destroyed.
    std::unordered_map<uint64_t, std::vector<Entity*>> m_cells;
    std::vector<Entity*> m_large;
};

// Views with equal keys show the same picture, apart from its position and size.
struct SceneKey {
    // Target and height are not part of the key, so panning and zooming find the same scene again.
    XoDbObjectId space, viewport, visualStyle;
    XoGeVector3d direction;
    double twist;

    SceneKey(XoDbObjectId space, const XoGsViewState& view)
        : space(space),
          viewport(view.viewportId),
          visualStyle(view.visualStyleId),
          direction(view.viewDirection()),
          twist(view.twist) {}
    bool operator==(const SceneKey& other) const {
        // Direction and twist are compared with a tolerance, so that rounding in the view data
        // does not lead to a new scene.
        return space == other.space && viewport == other.viewport && visualStyle == other.visualStyle &&
               direction.isEqualTo(other.direction) && std::abs(twist - other.twist) < XoGeContext::gTol.equalVector;
    }
};

// The settings of a viewport that change how its whole scene is drawn. They are stored in it, beside the view data that
// changes with every zoom.
struct ViewportSettings {
    // If the id is not that of a viewport that can be opened, both settings stay empty, and two
    // such objects are equal.
    explicit ViewportSettings(XoDbObjectId id) {
        if (const XoDbOpened<XoDbViewport> viewport(id); viewport) {
            frozenLayers = viewport->frozenLayers();
            annotationScale = viewport->annotationScaleId();
        }
    }
    bool operator==(const ViewportSettings&) const = default;

    XoDbObjectIdArray frozenLayers;
    XoDbObjectId annotationScale;
};

}  // namespace

// Holds the entities of one scene and keeps them up to date. Notifications collect ids in
// m_changed or set flags; update works through them, and drawAhead does so for chosen entities.
// The scene is usable only while database() is not null.
class XoGsDrawnScene::Content : public XoDbDatabaseReactor {
public:
    Content(const SceneKey& key, XoDbDatabase& database, const XoGsViewState& view)
        : key(key), m_database(&database), m_view(view) {
        // Without the target, toDisplay depends on the direction and twist but not on the panned
        // position, so the boxes remain valid for all views with this key.
        m_view.target = {};
        toDisplay = m_view.worldToDisplay();
        database.addReactor(this);
    }

    XoDbDatabase* database() const { return m_database; }
    void markAll() { m_isAllChanged = true; }

    // Brings the scene up to date and returns false if the space cannot be opened. The new size of
    // the view is stored first, but a zoom alone draws nothing again: it counts for entities that
    // are drawn from now on.
    bool update(const XoGsViewState& view) {
        m_view.height = view.height, m_view.width = view.width, m_view.heightInPixels = view.heightInPixels;
        if (m_isAllChanged)
            return drawAll();
        if (m_changed.empty())
            return true;
        std::unordered_set<XoDbObjectId> toDraw, changedLayers;
        // The set is emptied before drawing, because redraw and draw insert the ids that have to
        // wait for the next query. These must not be lost or handled in the same pass.
        const auto changed = std::exchange(m_changed, {});
        std::unordered_set<XoDbObjectId> blocksDone;
        for (const XoDbObjectId id : changed) {
            // Layers are collected and looked up together afterwards, so that the entities are
            // searched only once for all of them.
            if (id.isKindOf(XoDbLayerTableRecord::desc()))
                changedLayers.insert(id);
            else
                addTopEntities(id, toDraw, blocksDone);
            // A changed style or viewport setting makes the rest of the list pointless, since
            // everything is drawn anyway.
            if (m_isAllChanged)
                return drawAll();
        }
        addUsersOf(changedLayers, toDraw);
        XoGiRecorder recorder(m_database);
        prepare(recorder);
        for (const XoDbObjectId id : toDraw)
            redraw(id, recorder);
        // New entities can usually be put on top cheaply. The whole order is determined again only
        // if it was changed or if they belong between older ones.
        if (m_isOrderChanged || !orderNewEntities())
            updateDrawOrder();
        // The cell size suits the entities that were there at the last layout. After a layout with
        // 50 entities, the next one comes with the 301st.
        if (entities.size() > 4 * m_sizeAtLayout + 100)
            layOutGrid();
        return true;
    }

    // Draws those of the given entities that are known and marked as changed, and takes their
    // marks away. New ones are left to update, which also gives them their place in the order.
    void drawAhead(const XoDbObjectIdArray& ids) {
        if (m_isAllChanged)
            return;  // everything is drawn at the next query
        XoGiRecorder recorder(m_database);
        prepare(recorder);
        for (const XoDbObjectId id : ids)
            if (entities.contains(id) && m_changed.erase(id) > 0)
                redraw(id, recorder);
    }

    // Notifications. They only store the object's id, since the object can be in the middle of a change.
    void objectAppended(XoDbDatabase* from, const XoDbObject* object) override { note(from, object); }
    void objectUnAppended(XoDbDatabase* from, const XoDbObject* object) override { note(from, object); }
    void objectReAppended(XoDbDatabase* from, const XoDbObject* object) override {
        // The object returns to its old place in the block, which need not be the end.
        m_isOrderChanged = true;
        note(from, object);
    }
    void objectModified(XoDbDatabase* from, const XoDbObject* object) override { note(from, object); }
    void objectErased(XoDbDatabase* from, const XoDbObject* object, bool isErased) override {
        // Only an object that is restored can change the order; erasing one leaves the others as
        // they are.
        m_isOrderChanged |= !isErased;
        note(from, object);
    }
    void objectQueuedForRegen(XoDbDatabase* from, XoDbObjectId id) override { note(from, id); }
    // The drawing is not compared, so that a change in another drawing that is shown here also has
    // everything drawn again.
    void headerVariableChanged(XoDbDatabase*, const wchar_t* name, bool) override {
        const std::wstring_view changed = name;
        if (changed == xodbSettingName(XoDbSetting::AttributeMode) ||
            changed == xodbSettingName(XoDbSetting::AnnotationScale))
            markAll();
    }
    void goodbye(XoDbDatabase* from) override {
        if (from == m_database) {
            // From now on database() returns null, by which XoGsDrawnScene::of recognizes a scene
            // to remove.
            m_database = nullptr;
            // The grid points to the entities and therefore has to be emptied first.
            grid = {};
            entities.clear();  // The scene itself is removed at the next query, which can be much later.
        }
        markEntitiesThatShow(from);
        // If another drawing later gets the same address, it must count as new, so that it gets a
        // reactor too.
        m_shownDrawings.erase(from);
    }

    const SceneKey key;
    XoGeMatrix3d toDisplay;
    // Owns the entities. Each is allocated separately, so that the pointers in the grid remain
    // valid when the map grows.
    std::unordered_map<XoDbObjectId, std::unique_ptr<Entity>> entities;
    BoxGrid grid;

private:
    void note(XoDbDatabase* from, const XoDbObject* object) { note(from, object->id()); }
    // An object of another drawing has no entity here, so the entities that show its drawing are
    // marked instead. While everything is marked, ids need not be collected.
    void note(XoDbDatabase* from, XoDbObjectId id) {
        if (from != m_database)
            markEntitiesThatShow(from);
        else if (!m_isAllChanged)
            m_changed.insert(id);
    }

    void markEntitiesThatShow(XoDbDatabase* drawing) {
        if (const auto found = m_shownDrawings.find(drawing); found != m_shownDrawings.end())
            m_changed.insert(found->second.begin(), found->second.end());
    }

    // Adds reactors to the other drawings that the entity shows through external references.
    void listenToDrawingsIn(const Entity& entity) {
        // Successive records often share a path, which is then looked at only once.
        const XoGiRecordPath* last = nullptr;
        for (const auto& record : entity.records) {
            if (record.path.get() == last)
                continue;
            last = record.path.get();
            for (const XoDbObjectId id : last->ids)
                if (id.drawingNumber() != key.space.drawingNumber()) {
                    XoDbDatabase* drawing = id.database();
                    // The reactor is added only with the first entity that shows the drawing.
                    // Further entities just join the set.
                    const auto [shown, isNew] = m_shownDrawings.try_emplace(drawing);
                    if (isNew && drawing)
                        drawing->addReactor(this);
                    shown->second.insert(entity.id);
                }
        }
    }

    // Adds the entities of the space that have to be drawn again because of a changed object.
    void addTopEntities(XoDbObjectId id, std::unordered_set<XoDbObjectId>& found,
                        std::unordered_set<XoDbObjectId>& blocksDone) {
        // A viewport is also modified by each zoom in it. Everything is drawn again only if its
        // frozen layers or its annotation scale differ from those of the last full drawing.
        if (id == key.viewport && id.isKindOf(XoDbViewport::desc()) && ViewportSettings(id) != m_viewportSettings)
            return markAll();
        // A change of the space itself needs nothing here, because its entities send their own
        // notifications.
        if (id.isKindOf(XoDbBlockTableRecord::desc()))
            return id == key.space ? void() : addReferences(id, found, blocksDone);
        // The order within another block is part of the picture of its references, so these have
        // to be drawn again. For the space itself, new order numbers are enough.
        if (id.isKindOf(XoDbSortentsTable::desc())) {
            m_isOrderChanged = true;
            const XoDbOpened<XoDbSortentsTable> order(id);
            if (order && order->blockId() != key.space)
                addReferences(order->blockId(), found, blocksDone);
            return;
        }
        // Layers were sorted out by update and blocks above. Any other table record, except those
        // of views, can affect any entity.
        if (id.isKindOf(XoDbSymbolTableRecord::desc()) && !id.isKindOf(XoDbAbstractViewTableRecord::desc()))
            return markAll();
        // An entity that was drawn here may have moved to another block. The search below would
        // then only find the references of that block, and the old picture would stay.
        if (entities.contains(id))
            found.insert(id);
        // Climbs from owner to owner up to the space or a block. For an attribute, the first step
        // leads to its block reference and the second to the space. Erased objects are opened too,
        // since their owner still has to be drawn again.
        while (id.isKindOf(XoDbEntity::desc())) {
            const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForRead, {.erased = true});
            if (!object)
                return void(found.insert(id));  // erased or open for write, which redraw handles
            const XoDbObjectId owner = object->ownerId();
            if (owner == key.space)
                return void(found.insert(id));
            if (owner.isKindOf(XoDbBlockTableRecord::desc()))
                return addReferences(owner, found, blocksDone);
            id = owner;
        }
    }

    void addReferences(XoDbObjectId blockId, std::unordered_set<XoDbObjectId>& found,
                       std::unordered_set<XoDbObjectId>& blocksDone) const {
        // If a thousand entities of one block change, its references are looked up only once.
        if (!blocksDone.insert(blockId).second)
            return;
        const XoDbOpened<XoDbBlockTableRecord> block(blockId);
        XoDbObjectIdArray references;
        constexpr bool kDirectOnly = false;
        if (block)
            block->referenceIds(references, kDirectOnly);
        // References inside other blocks have no entity of their own in this scene and are
        // skipped.
        for (const XoDbObjectId id : references)
            if (entities.contains(id))
                found.insert(id);
    }

    // Entities with the same layers point to the same set. So the layers are compared once for
    // each set, and each entity then needs only a lookup of its pointer.
    void addUsersOf(const std::unordered_set<XoDbObjectId>& layers, std::unordered_set<XoDbObjectId>& found) const {
        const auto isAmongThem = [&](XoDbObjectId layer) { return layers.contains(layer); };
        std::unordered_set<const std::vector<XoDbObjectId>*> affected;
        for (const std::vector<XoDbObjectId>& set : m_layerSets)
            if (std::ranges::any_of(set, isAmongThem))
                affected.insert(&set);
        if (affected.empty())
            return;
        for (const auto& [id, entity] : entities)
            if (affected.contains(entity->layers))
                found.insert(id);
    }

    void prepare(XoGiRecorder& recorder) const {
        recorder.setView(m_view.viewInfo());
        recorder.setHonourLayers(true);
    }

    // Brings one entity in line with its object: draws it, or removes it if it can no longer be
    // opened or has left the space.
    void redraw(XoDbObjectId id, XoGiRecorder& recorder) {
        const auto known = entities.find(id);
        const XoDbOpened<XoDbEntity> object(id);
        if (object.status() == Volo::ErrorStatus::OpenForWrite)
            return void(m_changed.insert(id));  // keep the old picture until it is closed
        // This needs the old box, which draw replaces.
        if (known != entities.end())
            grid.remove(*known->second);
        if (object && object->ownerId() == key.space) {
            // The order 0 is provisional; update replaces it after all changed entities are drawn.
            if (known == entities.end())
                m_newEntities.insert(id);
            Entity& entity = known != entities.end() ? *known->second : addEntity(id, 0);
            draw(entity, *object, recorder);
            grid.add(entity);
        } else if (known != entities.end()) {
            entities.erase(known);
        }
    }

    Entity& addEntity(XoDbObjectId id, double order) {
        auto entity = std::make_unique<Entity>();
        entity->id = id;
        entity->order = order;
        return *(entities[id] = std::move(entity));
    }

    // Replaces the records, the box and the layers of the entity. It must not be in the grid
    // meanwhile, since its box changes; the callers add it afterwards.
    void draw(Entity& entity, XoDbEntity& object, XoGiRecorder& recorder) {
        recorder.clear();
        const XoDbDrawnViewportScope annotationScale(key.viewport);
        const int cutShortBefore = XoDbBlockWalk::cutShort();
        // Has to exist before the entity is drawn, because it collects the layers that are read
        // during that time.
        XoDbLayerReads reads;
        recorder.draw(&object);
        // Neighbouring entities often read the same layers. Comparing with the last set first
        // saves the search in all sets.
        if (!m_lastLayerSet || *m_lastLayerSet != reads.layers())
            m_lastLayerSet = &*m_layerSets.insert(reads.layers()).first;
        entity.layers = m_lastLayerSet;
        // The picture is incomplete because the user stopped it, so the entity remains marked and
        // is drawn again at the next query.
        if (XoDbBlockWalk::cutShort() != cutShortBefore && XoDbBlockWalk::isCancelled())
            m_changed.insert(entity.id);
        entity.records = recorder.takeRecords();
        ++entity.redraws;
        entity.box = {};
        entity.isEndless = false;
        for (const auto& record : entity.records) {
            if (isEndless(record))
                entity.isEndless = true;
            else
                entity.box.add(boxOf(record, toDisplay));
        }
        listenToDrawingsIn(entity);
    }

    // Draws all entities of the space anew, with new order numbers and a new grid. Returns false,
    // with everything still marked, if the space cannot be opened.
    bool drawAll() {
        XoDbOpened<XoDbBlockTableRecord> block(key.space);
        if (!block)
            return false;
        const XoDbObjectIdArray ids = block->entityIds();
        block.close();
        m_viewportSettings = ViewportSettings(key.viewport);
        // The marks are removed before drawing, so that those set while drawing are kept for the
        // next query.
        m_isAllChanged = false;
        m_changed.clear();

        // The old entities are kept until the end of the function, for their redraw counts and
        // because the grid points to them until it is laid out again.
        auto before = std::exchange(entities, {});
        m_layerSets.clear();
        // This pointed into the sets that were just cleared.
        m_lastLayerSet = nullptr;
        entities.reserve(ids.size());
        m_lastOrder = 0;
        XoGiRecorder recorder(m_database);
        prepare(recorder);
        for (const XoDbObjectId id : ids) {
            const XoDbOpened<XoDbEntity> object(id);
            if (!object) {
                // It cannot be opened now, so it is tried again at the next query.
                m_changed.insert(id);
                continue;
            }
            Entity& entity = addEntity(id, ++m_lastOrder);
            if (const auto old = before.find(id); old != before.end())
                entity.redraws = old->second->redraws;
            draw(entity, *object, recorder);
        }
        updateDrawOrder();
        layOutGrid();
        return true;
    }

    // Puts the new entities above the others, in the order of the block, but below those that were moved to the top.
    // Returns false if they belong elsewhere.
    bool orderNewEntities() {
        if (m_newEntities.empty())
            return true;
        const XoDbOpened<XoDbBlockTableRecord> block(key.space);
        if (!block)
            return false;
        constexpr bool kSkipErased = false;  // Testing all entities takes much longer than copying their ids.
        const XoDbObjectIdArray ids = block->entityIds(kSkipErased);
        auto first = ids.end();
        // Searches backwards from the end until all new entities are found. With A and B known and
        // C and D new, the block A B C D stops at C and succeeds, whereas A C B meets B first and
        // returns false. Ids that are neither new nor known, such as erased ones, are passed over.
        for (size_t left = m_newEntities.size(); left > 0 && first != ids.begin();) {
            if (m_newEntities.contains(*--first))
                --left;
            else if (entities.contains(*first))
                return false;
        }
        // Numbers them forwards, so that they keep the order of the block among themselves.
        for (; first != ids.end(); ++first)
            if (m_newEntities.contains(*first))
                entities.at(*first)->order = ++m_lastOrder;
        m_newEntities.clear();
        return true;
    }

    // Numbers all entities again in the draw order of the block. This includes the new ones, so
    // their list is cleared as well.
    void updateDrawOrder() {
        m_isOrderChanged = false;
        m_newEntities.clear();
        const XoDbOpened<XoDbBlockTableRecord> block(key.space);
        if (!block)
            return;
        std::unordered_set<XoDbObjectId> onTop;
        XoDbSortentsTable* table = nullptr;
        if (block->openDrawOrder(table, XoDb::OpenMode::ForRead, false) == Volo::ErrorStatus::Ok) {
            onTop.insert(table->movedToTop().begin(), table->movedToTop().end());
            table->close();
        }
        // Leaves room below for entities that are added later. If the second of three entities was
        // moved to the top, the numbers are 1, 1e12 + 1 and 2, and the next new entity gets 3. A
        // double still counts exactly in steps of one at this size.
        constexpr double kAboveNewEntities = 1e12;
        double lastOnTop = kAboveNewEntities;
        m_lastOrder = 0;
        for (const XoDbObjectId id : xodbDrawOrder(*block))
            if (const auto found = entities.find(id); found != entities.end())
                found->second->order = onTop.contains(id) ? ++lastOnTop : ++m_lastOrder;
    }

    // Chooses cells of about the average size of the entities, but not so small that most would be empty.
    void layOutGrid() {
        XoGeBox2d all;
        double sizes = 0;
        size_t count = 0;
        for (const auto& [id, entity] : entities)
            if (!entity->box.isEmpty()) {
                all.add(entity->box);
                sizes += entity->box.diagonal();
                ++count;
            }
        // For 100 entities on a drawing with a diagonal of 1000, the spread is 1000 / 10 = 100. If
        // they measure 20 on average, the cells get the size 100; if they measure 300, they get
        // 300.
        const double spread = count ? all.diagonal() / std::sqrt(static_cast<double>(count)) : 0;
        const double size = std::max(spread, count ? sizes / static_cast<double>(count) : 0);
        // The size is 0 if there are no boxes or only single points in one place. It must not be
        // used then, because cellAt divides by it.
        grid.clear(size > 0 ? size : 1);
        for (const auto& [id, entity] : entities)
            grid.add(*entity);
        m_sizeAtLayout = entities.size();
    }

    XoDbDatabase* m_database;
    XoGsViewState m_view;
    ViewportSettings m_viewportSettings{key.viewport};
    std::unordered_set<XoDbObjectId> m_changed;
    // The elements of a std::set keep their addresses when others are inserted, so the entities
    // can point to them.
    std::set<std::vector<XoDbObjectId>> m_layerSets;  // the layers of the entities, most of which share a set
    const std::vector<XoDbObjectId>* m_lastLayerSet = nullptr;
    std::unordered_set<XoDbObjectId> m_newEntities;  // Drawn for the first time, and without an order yet.
    // The other drawings that are shown, with the entities that show them.
    std::unordered_map<XoDbDatabase*, std::unordered_set<XoDbObjectId>> m_shownDrawings;
    // A new scene starts with everything marked, so its first update draws it completely.
    bool m_isAllChanged = true, m_isOrderChanged = false;
    // The highest number given to an entity that was not moved to the top; new entities continue
    // from it.
    double m_lastOrder = 0;
    size_t m_sizeAtLayout = 0;
};

static std::vector<std::unique_ptr<XoGsDrawnScene>>& scenes() {
    static std::vector<std::unique_ptr<XoGsDrawnScene>> all;  // the most recently used one is last
    return all;
}

// Calls a function that changes the scene. If an exception ends it, everything is drawn anew at the next query.
template <class Content, class Change>
static auto changeScene(Content& content, const Change& change) {
    // A change that breaks off can leave marks already removed and entities missing from the grid.
    // Only a full drawing is sure to restore both.
    try {
        return change();
    } catch (...) {
        content.markAll();
        throw;
    }
}

XoGsDrawnScene::XoGsDrawnScene(std::unique_ptr<Content> content) : m_content(std::move(content)) {}

XoGsDrawnScene::~XoGsDrawnScene() = default;

// Finds or creates the scene for the view, makes it the most recently used one and brings it up to
// date. Returns null without a database or if the space cannot be opened. The scene belongs to the
// list, so a later call for another view can destroy it.
const XoGsDrawnScene* XoGsDrawnScene::of(XoDbObjectId space, const XoGsViewState& view) {
    XoDbDatabase* database = space.database();
    if (!database)
        return nullptr;
    auto& all = scenes();
    // Scenes of closed drawings must go first, since their keys could still match and update needs
    // the database.
    std::erase_if(all, [](const auto& scene) { return !scene->m_content->database(); });
    const SceneKey key(space, view);
    auto found = std::find_if(all.begin(), all.end(), [&](const auto& scene) { return scene->m_content->key == key; });
    if (found == all.end()) {
        // The first one is the one that has not been used for the longest time.
        if (all.size() >= kMostScenes)
            all.erase(all.begin());
        all.emplace_back(new XoGsDrawnScene(std::make_unique<Content>(key, *database, view)));
    } else {
        // Moves the scene to the end and keeps the order of the others: from A B C, finding A
        // gives B C A.
        std::rotate(found, found + 1, all.end());
    }
    auto* scene = all.back().get();
    const bool isDrawn = changeScene(*scene->m_content, [&] { return scene->m_content->update(view); });
    return isDrawn ? scene : nullptr;
}

void XoGsDrawnScene::markAll(XoDbDatabase* database) {
    for (const auto& scene : scenes())
        if (scene->m_content->database() == database)
            scene->m_content->markAll();
}

void XoGsDrawnScene::drawAhead(const XoDbObjectIdArray& entities) {
    // Goes through the scenes of all drawings; ids that a scene does not know are ignored there.
    for (const auto& scene : scenes())
        if (scene->m_content->database())
            changeScene(*scene->m_content, [&] { scene->m_content->drawAhead(entities); });
}

// Adds up the drawings in all present scenes. The sum can fall, because a removed scene takes its
// count with it.
int XoGsDrawnScene::redrawCount(XoDbObjectId entity) {
    int count = 0;
    for (const auto& scene : scenes())
        if (const Entity* drawn = scene->find(entity))
            count += drawn->redraws;
    return count;
}

const XoGeMatrix3d& XoGsDrawnScene::worldToDisplay() const {
    return m_content->toDisplay;
}

// Reports the entities whose box meets the given one, and all endless ones. They come in no
// particular order, so a caller that paints them has to sort them by their order number.
void XoGsDrawnScene::forEachIn(const XoGeBox2d& display, const std::function<void(const Entity&)>& call) const {
    if (m_content->grid.query(display, call))
        return;
    // The grid has refused the box as too large and reported nothing, so each entity is tested
    // here.
    forEach([&](const Entity& entity) {
        if (entity.isEndless || entity.box.meets(display))
            call(entity);
    });
}

void XoGsDrawnScene::forEach(const std::function<void(const Entity&)>& call) const {
    for (const auto& [id, entity] : m_content->entities)
        call(*entity);
}

const XoGsDrawnScene::Entity* XoGsDrawnScene::find(XoDbObjectId entity) const {
    const auto found = m_content->entities.find(entity);
    return found == m_content->entities.end() ? nullptr : found->second.get();
}
