#pragma once

#include "host/db/ObjectId.h"

// Highlights an entity as a whole for as long as it lives. The entity stays closed.
class ZelHighlight {
public:
    explicit ZelHighlight(XoDbObjectId entity);
    ~ZelHighlight();
    ZelHighlight(const ZelHighlight&) = delete;
    ZelHighlight& operator=(const ZelHighlight&) = delete;

private:
    XoDbObjectId m_entity;
};
