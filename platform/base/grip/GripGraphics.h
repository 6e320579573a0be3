#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoDbEntity;
class ZelStreamVolo;

// Additional graphics that are drawn beside a grip while the cursor is over it or it is being dragged. The grip creates
// an object of the class at that time, calls update once, and deletes it afterwards.
class ZelGripAdditionalGraphics : public XoRxObject {
    XO_CLASS(ZelGripAdditionalGraphics)

public:
    virtual bool drawsFor(int32_t /*kind*/) { return true; }  // a ZelGripDrawKind
    virtual void draw(XoDbObjectId /*object*/, ZelStreamVolo* /*stream*/) {}
    virtual Volo::ErrorStatus update(XoDbEntity* object);

    // Overrides of `draw` call these before and after drawing.
    void beginDraw(ZelStreamVolo* stream, bool highlighted);
    void endDraw(ZelStreamVolo* stream);

protected:
    enum Flags : uint16_t { kUpToDate = 1 };  // must be cleared when the graphics change
    uint16_t m_flags = 0;
};
