// Converts a product entity into plain host entities that look as the entity does in one viewport.
#pragma once

#include "base/data/BlockAppend.h"
#include "base/display/StreamVolo.h"

class XoDbBlockReference;
struct XoGiRecord;

// Each piece gets the layer, colour and linetype that it is shown with. Graphics on hidden layers are kept, warning
// symbols are not. Blocks that an entity shows are exploded as well, so the pieces never contain a
// product entity.
//
// Call `explode` for an object, then `collect` or `flushInto`.
class ZelStreamExplode : public ZelStreamVolo {
    XO_CLASS(ZelStreamExplode)

public:
    // The pieces stay in the coordinates of the objects' block; `blockToWorld` is only used for the view direction.
    ZelStreamExplode(XoDbDatabase* database, XoDbObjectId configuration, const XoGeMatrix3d& blockToWorld = {});
    ~ZelStreamExplode() override;

    // Replaces the current pieces with those of the object, in the coordinates of `placement`. Returns NotApplicable if
    // the configuration has no display set for the view direction.
    Volo::ErrorStatus explode(XoDbEntity& object, const XoGeMatrix3d& placement = {});
    // Moves the pieces into a new unnamed block and creates a reference to it at the origin, with the object's
    // properties. The reference is not in a drawing yet. It is null if the object drew nothing.
    Volo::ErrorStatus collect(std::unique_ptr<XoDbBlockReference>& reference);
    // Moves the pieces into the block. If the object's layer is frozen but some pieces are on other layers, they are
    // put into a block of their own, whose reference is on the frozen layer, so that all of them stay hidden.
    // Appends what is new in the block to `added`.
    Volo::ErrorStatus flushInto(XoDbObjectId block, XoDbObjectIdArray& added);

    using ZelStreamVolo::text;
    void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
              const wchar_t* string, int length, bool isRaw, double height, double widthFactor,
              double oblique) override;
    void body(const Ostrel::Body& body) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay) override;
    int regenType() const override { return kXoGiExtentsOrExplode; }

private:
    bool drawOwnPieces(const XoDbEntity& object);
    void filledArea(const XoGePoint3d* vertices, int count);
    bool add(XoGiRecord record);  // false if the record has no entity
    void add(std::unique_ptr<XoDbEntity> piece);

    XoDbObjectId m_configuration;
    XoGeMatrix3d m_blockToWorld;
    std::unique_ptr<XoDbBlockReference> m_reference;  // has the properties of the object that was exploded last
    Zel::NewEntities m_pieces;
};
