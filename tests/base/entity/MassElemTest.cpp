/*
 * Checks the box shape of a mass element: its body and face tags, how it draws from different
 * directions, and its way into a drawing file and back. Sizes are refused in both places where
 * they can enter, in setSize and when a file is read.
 */
#include "base/entity/MassElem.h"

#include "base/display/CollectingStreams.h"
#include "host/db/Opened.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

using MassElements = BaseTest;

TEST_F(MassElements, BoxIsClosedAndItsFacesHaveTheRightTags) {
    ZelDbMassElem box;
    EXPECT_EQ(box.setSize(4, 2, 0), ErrorStatus::InvalidInput);
    EXPECT_EQ(box.setSize(4, 2, 3), ErrorStatus::Ok);
    const XoGePolyhedron body = box.body();
    EXPECT_TRUE(body.isSound());
    EXPECT_DOUBLE_EQ(body.volume(), 24);
    const auto isRight = [](const XoGePolyhedron::Face& face) { return face.tag() == ZelDbMassElem::kRight; };
    // facePlane wants an index, so the iterator is turned into its distance from the first face.
    const auto right = std::find_if(body.faces.begin(), body.faces.end(), isRight) - body.faces.begin();
    EXPECT_TRUE(body.facePlane(static_cast<int>(right)).normal().isEqualTo({1, 0, 0}));
}

TEST_F(MassElements, BoxDrawsOutlineFromAboveAndBodyFromTheSide) {
    ZelDbMassElem box;
    box.setSize(4, 2, 3);
    box.initFromDatabase(m_database);
    box.setLocation({10, 0, 0});
    // Each direction comes with the largest z expected. From above the box draws a flat outline at
    // z = 0, and from an oblique direction its whole body up to 3.
    for (const auto& [direction, height] : {std::pair(XoGeVector3d(0, 0, 1), 0.0), {XoGeVector3d(1, -1, 1), 3.0}}) {
        ZelStreamExtents stream(m_database);
        stream.pushViewDirection(direction);
        stream.streamEntity(&box);
        // The location is the middle of the base, so a box 4 by 2 at x = 10 runs from 8 to 12 and
        // from -1 to 1.
        EXPECT_TRUE(stream.extents().minPoint().isEqualTo({8, -1, 0}));
        EXPECT_TRUE(stream.extents().maxPoint().isEqualTo({12, 1, height}));
        stream.popViewDirection();
    }
}

TEST_F(MassElements, BoxIsSavedAndReadBack) {
    // Allocated plainly because the database owns the box once it is appended. From then on it is
    // closed and not deleted.
    auto* box = new ZelDbMassElem;
    box->setSize(4, 2, 3);
    box->initFromDatabase(m_database);
    XoDbObjectId id;
    {
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), XoDb::OpenMode::ForWrite);
        ASSERT_EQ(space->append(box, id), ErrorStatus::Ok);
        box->close();
    }
    const std::wstring file = xoFromUtf8((m_home / "box.dwg").string());
    ASSERT_EQ(m_database->saveAs(file.c_str()), ErrorStatus::Ok);
    XoDbDatabase* read = newDrawing(false);
    ASSERT_EQ(read->readDwgFile(file.c_str()), ErrorStatus::Ok);
    // The handle is saved with the object, while an object id belongs to one open database. The
    // box is therefore looked up again by its handle.
    XoDbOpened<ZelDbMassElem> again(read->idOfHandle(id.handle()));
    ASSERT_TRUE(again);
    EXPECT_EQ(again->height(), 3);
    EXPECT_EQ(again->layer(), L"MASSELEM");
    // The box has to be closed before the drawing that owns it goes away.
    again.close();
    closeDrawing(read);
}

TEST_F(MassElements, SizeOfZeroInFileIsDamage) {
    // setSize doesn't let a zero through, so this type writes one itself. It goes past the fileOut
    // of ZelDbMassElem to that of the ancestor, then writes the version and the size in the order
    // in which they are read.
    struct Flat : ZelDbMassElem {
        Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
            ZelDbAnchorableEntity::fileOut(filer);
            ZelClassVersion::write(filer, 1);
            return filer->writeVector3d({4, 0, 3});
        }
    };
    ZelDbMassElem read;
    EXPECT_EQ(xodbReadImage(read, *xodbImageOf(Flat(), XoDbDwgFiler::kFileFiler), XoDbDwgFiler::kFileFiler),
              ErrorStatus::DamagedDrawing);
}

}  // namespace
