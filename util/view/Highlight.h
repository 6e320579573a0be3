#pragma once

#include "host/db/ObjectId.h"

// Highlights a whole entity for the length of a scope. The entity is not kept open.
class ZelHighlight {
public:
    explicit ZelHighlight(XoDbObjectId entity);
    ~ZelHighlight();
    ZelHighlight(const ZelHighlight&) = delete;
    ZelHighlight& operator=(const ZelHighlight&) = delete;

private:
    XoDbObjectId m_entity;
};
