#pragma once

#include <unordered_set>

#include "host/db/ObjectId.h"

class XoDbDatabase;

// Collects the layers that an operation thaws. At the end of its scope it walks the current space once and queues
// their entities for regeneration.
class ZelThawedLayers {
public:
    explicit ZelThawedLayers(XoDbDatabase* database) : m_database(database) {}
    ~ZelThawedLayers();
    ZelThawedLayers(const ZelThawedLayers&) = delete;

    void add(XoDbObjectId layer) { m_layers.insert(layer); }

private:
    XoDbDatabase* m_database;
    std::unordered_set<XoDbObjectId> m_layers;
};
