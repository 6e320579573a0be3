#pragma once

#include <cstdint>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"

class XoDbEntity;
class ZelStreamVolo;

// What is drawn beside a hovered or dragged grip. Made through its class when the grip leaves its plain status, given
// the object once, and deleted when the status returns.
class ZelGripAdditionalGraphics : public XoRxObject {
    XO_CLASS(ZelGripAdditionalGraphics)

public:
    virtual bool drawsFor(int32_t /*kind*/) { return true; }  // a ZelGripDrawKind
    virtual void draw(XoDbObjectId /*object*/, ZelStreamVolo* /*stream*/) {}
    virtual Volo::ErrorStatus update(XoDbEntity* object);  // Ok

    // Bracket everything drawn in `draw`.
    void beginDraw(ZelStreamVolo* stream, bool highlighted);
    void endDraw(ZelStreamVolo* stream);

protected:
    enum Flags : uint16_t { kUpToDate = 1 };  // cleared by whoever changes what is drawn
    uint16_t m_flags = 0;
};
