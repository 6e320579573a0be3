// Drawings from before entities and styles had classifications and display properties must still be read.
// The classes below file themselves in that layout, under the runtime class of their parent.
#include "base/anchors/ObjectAnchor.h"
#include "base/geometry/ProfileFiling.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

// Passed as an int16_t, so that each version takes the same width in the file.
constexpr int16_t kFirstVersion = 1;

// The part that the style and the representation below have in common. Each adds the version and
// values of its own class after it.
void writeOlderRecord(XoDbDwgFiler* filer) {
    filer->writeInt16(kFirstVersion);
    filer->writeString(L"");  // the display name
    filer->writeString(L"Older record");
}

class OlderPolygonStyle : public ZelDbPolygonStyle {
    // Calls the fileOut of XoDbObject directly and passes over that of the parent class, which
    // would write the present layout.
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        XoDbObject::fileOut(filer);
        writeOlderRecord(filer);
        filer->writeInt16(kFirstVersion);
        return filer->writeBool(true);  // hides the linework below
    }
};

class OlderRepresentation : public ZelDbDispRepPolygon {
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        XoDbObject::fileOut(filer);
        writeOlderRecord(filer);
        filer->writeInt16(kFirstVersion);
        // The class that the representation serves is stored by name, and the view after it as a
        // number. The reading test expects both back.
        filer->writeString(L"ZelDbPolygon");
        return filer->writeInt32(static_cast<int32_t>(View::Plan));
    }
};

// One version also stored the shape of the host, if this was in another drawing.
class OlderAnchor : public ZelDbObjectAnchor {
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelDbAnchor::fileOut(filer);
        ZelClassVersion::write(filer, 2);
        filer->writeBool(false);  // the frames of the host and the entity
        filer->writeBool(false);
        filer->writeBool(true);
        // The host's shape lies between the flags and the stored path. A reader has to consume
        // exactly these values, or it would take the path from the wrong place.
        filer->writeString(L"XoDbLine");
        filer->writeMatrix3d({});
        filer->writeBool(false);
        // The count has to match the number of points that the loop writes.
        filer->writeCount(3);
        for (const double x : {0, 5, 10})
            filer->writePoint3d({x, 0, 0});
        return storedPath().fileOut(*filer);
    }
};

class OlderPolygon : public ZelDbPolygon {
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        XoDbCurve::fileOut(filer);
        // Two versions are written: this one for the part common to entities, and a second one
        // below for the polygon itself, followed by its profile.
        filer->writeInt16(kFirstVersion);
        filer->writeMatrix3d(localToWorld());
        filer->writeHardPointerId(styleId());
        filer->writeString(L"Older polygon");
        filer->writeInt32(0);  // the number of the last override
        filer->writeCount(0);  // the overrides
        filer->writeInt16(kFirstVersion);
        return Zel::writeProfile(*filer, *profile());
    }
};

using OlderDrawings = BaseTest;

}  // namespace

TEST_F(OlderDrawings, KeepTheirPolygonsAndStyles) {
    auto* const style = new OlderPolygonStyle;
    XoDbObjectId styleId, id;
    ASSERT_EQ(ZelDbPolygonStyleDictionary(m_database).add(L"Glass", style, &styleId), ErrorStatus::Ok);
    style->close();
    auto* const written = new OlderPolygon;
    // A triangle 4 wide and 3 high, placed at x = 10, so its extents must reach (14, 3, 0) after
    // reading.
    written->setOutline({{0, 0}, {4, 0}, {4, 3}});
    written->setLocation({10, 0, 0});
    // The polygon joins the drawing before it gets its style and stays open until both are done.
    XoDbOpened<XoDbBlockTableRecord>(m_database->modelSpaceId(), XoDb::OpenMode::ForWrite)->append(written, id);
    written->setStyleId(styleId);
    written->close();
    const std::wstring path = L"C:\\older.dwg";
    ASSERT_EQ(m_database->saveAs(path.c_str()), ErrorStatus::Ok);

    // The new, empty drawing is made first and takes the place of the old one, which is then
    // closed. The polygon can thus only come from the file.
    closeDrawing(std::exchange(m_database, newDrawing(false)));
    ASSERT_EQ(m_database->readDwgFile(path.c_str()), ErrorStatus::Ok);
    // Ids belong to one open database, while handles are stored in the file, so the handle is what
    // finds the polygon again.
    const XoDbOpened<ZelDbPolygon> polygon(m_database->idOfHandle(id.handle()));
    ASSERT_TRUE(polygon);
    EXPECT_EQ(polygon->description(), L"Older polygon");
    XoDbExtents extents;
    ASSERT_EQ(polygon->getGeomExtents(extents), ErrorStatus::Ok);
    EXPECT_TRUE(extents.maxPoint().isEqualTo({14, 3, 0}));
    const XoDbOpened<ZelDbPolygonStyle> readStyle(polygon->styleId());
    ASSERT_TRUE(readStyle);
    EXPECT_EQ(readStyle->description(), L"Older record");
    EXPECT_TRUE(readStyle->hidesLineworkBelow());
}

TEST_F(OlderDrawings, KeepTheirDisplayRepresentations) {
    // A plain representation reads the image, so the served class and the view must come from the
    // stored values and not from the type of the reader.
    ZelDbDispRep read;
    const XoDbImagePtr image = xodbImageOf(OlderRepresentation(), XoDbDwgFiler::kFileFiler);
    ASSERT_EQ(xodbReadImage(read, *image, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
    EXPECT_EQ(read.servedClass(), L"ZelDbPolygon");
    EXPECT_EQ(read.view(), ZelDbDispRep::View::Plan);
}

TEST_F(OlderDrawings, KeepTheHostsOfTheirAnchors) {
    OlderAnchor former;
    // The ids only serve as recognizable contents. The path comes last in the image, so it is
    // equal only if the shape before it was consumed in full.
    const ZelStoredPath path({m_database->modelSpaceId()}, m_database->rootDictionaryId());
    ASSERT_EQ(former.setStoredPath(path), ErrorStatus::Ok);
    ZelDbObjectAnchor read;
    ASSERT_EQ(xodbReadImage(read, *xodbImageOf(former, XoDbDwgFiler::kFileFiler), XoDbDwgFiler::kFileFiler),
              ErrorStatus::Ok);
    EXPECT_EQ(read.storedPath(), path);
}

// The image of an empty edit is shortened step by step, each length standing for an older layout
// that must still be read.
TEST_F(OlderDrawings, KeepAnEditThatWasRunningWhenTheyWereSaved) {
    XoDbObjectImage added, addedLast, image = *xodbImageOf(XoDbLongTransaction(), XoDbDwgFiler::kFileFiler);
    XoDbImageWriter writer(added, XoDbDwgFiler::kFileFiler);
    writer.writeDouble(1);  // the size factor
    writer.writeCount(0);   // the copied definitions
    XoDbImageWriter lastWriter(addedLast, XoDbDwgFiler::kFileFiler);
    lastWriter.writeCount(0);  // the objects that were left out
    lastWriter.writeCount(0);  // the states of the copies
    lastWriter.writeCount(0);  // the places that new objects have taken
    // Confirms that the image really ends with these values, since the cuts below rely on their
    // sizes.
    ASSERT_TRUE(image.bytes.ends_with(added.bytes + addedLast.bytes));
    XoDbLongTransaction edit;
    // The longer layout is made from a copy, because the cuts below start from the present one.
    XoDbObjectImage longer = image;
    XoDbImageWriter(longer, XoDbDwgFiler::kFileFiler).writeCount(0);  // One version also stored how objects had moved.
    EXPECT_EQ(xodbReadImage(edit, longer, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
    image.bytes.resize(image.bytes.size() - addedLast.bytes.size());
    EXPECT_EQ(xodbReadImage(edit, image, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
    // Ids and their kinds are parallel lists, so both lose their last entry together.
    image.ids.pop_back();  // the block record of the reference
    image.kinds.pop_back();
    EXPECT_EQ(xodbReadImage(edit, image, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
    image.bytes.resize(image.bytes.size() - added.bytes.size());
    EXPECT_EQ(xodbReadImage(edit, image, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
    // One byte less than the shortest accepted layout has to be reported as damage, not read as a
    // still older version.
    image.bytes.pop_back();
    EXPECT_EQ(xodbReadImage(edit, image, XoDbDwgFiler::kFileFiler), ErrorStatus::DamagedDrawing);
}

TEST_F(OlderDrawings, ShowLengthsInFeetAndInchesOnlyIfTheirUserChoseIt) {
    // Both byte runs hold a version followed by the unit. Searching for the two together is less
    // likely to hit a wrong place than searching for the version alone.
    XoDbObjectImage newBegin, oldBegin;
    for (const auto& [begin, version] : {std::pair(&newBegin, int16_t{2}), {&oldBegin, int16_t{1}}}) {
        XoDbImageWriter writer(*begin, XoDbDwgFiler::kFileFiler);
        ZelClassVersion::write(&writer, version);
        writer.writeInt32(Zel::kInch);
    }
    // The same image is read as version 1 with the flag on and off. Only with the flag does the
    // architectural format survive; otherwise reading replaces it with another.
    for (const bool isChosen : {true, false}) {
        ZelDwgSetupValues values;
        values.linearUnit = Zel::kInch;
        values.displayFormat = ZelDistanceFormat::kArchitectural;
        values.hostWithoutExtension = isChosen;
        ZelDbDwgSetup setup;
        setup.setValues(values);
        XoDbObjectImage image = *xodbImageOf(setup, XoDbDwgFiler::kFileFiler);
        const size_t begin = image.bytes.find(newBegin.bytes);
        // Without a match the replacement below would have no valid position.
        ASSERT_NE(begin, image.bytes.npos);
        image.bytes.replace(begin, newBegin.bytes.size(), oldBegin.bytes);
        ASSERT_EQ(xodbReadImage(setup, image, XoDbDwgFiler::kFileFiler), ErrorStatus::Ok);
        EXPECT_EQ(setup.values().displayFormat == ZelDistanceFormat::kArchitectural, isChosen);
    }
}
