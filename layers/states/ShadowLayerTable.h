// A copy of a drawing's layers that the layer manager edits and then writes back in one operation. Names are compared
// without regard to case. The table owns its entries, but not the standards list.
#pragma once

#include <unordered_map>

#include "layers/states/LayerInfo.h"
#include "system/objects/Collections.h"

class ZelLayerShadowLayerTable {
public:
    // Walks the entries in the order in which they were put in.
    class Iterator {
    public:
        explicit Iterator(ZelLayerShadowLayerTable* table) : m_table(table) { start(); }
        void start() { m_position = m_table ? m_table->m_entries.startPosition() : kNoPosition; }
        CLayerInfo* next();  // Returns null at the end.

    private:
        ZelLayerShadowLayerTable* m_table;
        POSITION m_position = kNoPosition;
    };

    // Keeps a table, which may be null, from reading the drawing while its own edits are being written there.
    class BusyScope {
    public:
        explicit BusyScope(ZelLayerShadowLayerTable* table)
            : m_table(table), m_wasBusy(table && std::exchange(table->m_isBusy, true)) {}
        ~BusyScope() {
            if (m_table)
                m_table->m_isBusy = m_wasBusy;
        }
        BusyScope(const BusyScope&) = delete;

    private:
        ZelLayerShadowLayerTable* m_table;
        bool m_wasBusy;
    };

    ZelLayerShadowLayerTable(XoDbDatabase& database, const XoZelUkLayerStandardsList* standards)
        : m_database(database), m_standards(standards) {}
    ZelLayerShadowLayerTable(const ZelLayerShadowLayerTable&) = delete;

    XoDbDatabase* database() const { return &m_database; }
    const XoZelUkLayerStandardsList* standards() const { return m_standards; }
    bool isBusy() const { return m_isBusy; }
    int getCount() const { return m_entries.getCount(); }

    // These read the drawing and drop the pending edits of what they read. They do nothing while the table is busy.
    void capture();  // Layers that still exist keep their entry objects.
    void rebuild();
    void captureLayer(const XoDbLayerTableRecord& layer);
    void dropLayer(const XoDbLayerTableRecord& layer);
    void captureStandards();
    // Reads the freeze in the current viewport if another viewport has become current or its frozen layers have
    // changed.
    void followViewport();

    void clear();
    CLayerInfo* lookup(const ZelRmCString& name) const;
    // These two show a message and fail if the name is taken.
    CLayerInfo* addLayer(const ZelRmCString& name);
    bool rename(const ZelRmCString& oldName, const ZelRmCString& newName);
    // These two hand the entry that leaves the table, if there is one, to the caller. The drawing keeps its layer.
    std::unique_ptr<CLayerInfo> put(std::unique_ptr<CLayerInfo> entry);
    std::unique_ptr<CLayerInfo> remove(const ZelRmCString& name);

    // Writes all entries and, in a layout, the frozen layers of the current viewport. Entries that cannot be written
    // are reported and stay pending. Returns whether the drawing needs a regeneration.
    bool applyToDrawing();

private:
    struct ViewportFreeze {
        XoDbObjectId viewport{};  // Null in model space, where no layers are frozen in this way.
        XoDbObjectIdArray layers{};
        bool operator==(const ViewportFreeze&) const = default;
    };

    ViewportFreeze currentViewportFreeze() const;
    void captureViewportFreeze();
    CLayerInfo* entryOf(XoDbObjectId layer) const;
    bool commitEntries(XoDbSymbolTable& layers);
    bool applyViewportFreeze();

    CMap<ZelRmCString, std::unique_ptr<CLayerInfo>> m_entries;  // By name in upper case.
    std::unordered_map<XoDbObjectId, ZelRmCString> m_keys;      // Where the entry of a layer was put last.
    XoDbDatabase& m_database;
    const XoZelUkLayerStandardsList* m_standards;
    ViewportFreeze m_seenFreeze;  // As it was when the table last read or wrote it.
    bool m_isBusy = false;
};
