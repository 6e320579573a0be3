// Creates entities for the tests in this folder.
#pragma once

#include <gtest/gtest.h>

#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

// Creates a polyline from a text such as "0,0 4,0,1 4,3". Each word is a point, optionally with a bulge. A "c" at the
// end closes the polyline.
std::unique_ptr<XoDbPolyline> polyline(const char* text);

// Owns the entities that an operation returns.
class Pieces : public XoArray<XoDbEntity*> {
public:
    Pieces() = default;
    ~Pieces() {
        for (XoDbEntity* piece : *this)
            delete piece;
    }
    template <class T>
    T* at(int index) const {
        return index < length() ? xoCast<T>((*this)[index]) : nullptr;
    }
};

// Adds the entity to the block, or to model space, and closes it.
template <class T>
XoDbObjectId place(XoDbDatabase& drawing, std::unique_ptr<T> entity, XoDbObjectId block = {}) {
    XoDbObjectId id;
    const XoDbOpened<XoDbBlockTableRecord> space(block.isNull() ? drawing.modelSpaceId() : block, OpenMode::ForWrite);
    EXPECT_EQ(space->append(entity.get(), id), ErrorStatus::Ok);
    entity.release()->close();
    return id;
}
XoDbObjectId makeBlock(XoDbDatabase& drawing, const wchar_t* name, const XoGePoint3d& origin = {});

inline std::ostream& operator<<(std::ostream& out, const XoGePoint3d& p) {
    return out << p.x << ',' << p.y << ',' << p.z;
}
inline bool isNear(const XoGePoint3d& a, const XoGePoint3d& b, double tol = 1e-8) {
    return a.distanceTo(b) <= tol;
}
