// A host session with helpers that add host and product objects.
#pragma once

#include "base/entity/MassElem.h"
#include "base/profiles/Polygon.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/ed/Ucs.h"
#include "host/gs/ViewState.h"
#include "tests/support/MaskTest.h"

class ShapesTest : public MaskTest {
protected:
    using ErrorStatus = Volo::ErrorStatus;
    static constexpr XoDb::OpenMode kWrite = XoDb::OpenMode::ForWrite;

    XoDbObjectId append(std::unique_ptr<XoDbEntity> entity, const XoGeMatrix3d& place = {}) {
        entity->setDatabaseDefaults(database());
        EXPECT_EQ(entity->transformBy(place), ErrorStatus::Ok);
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(entity), &id), ErrorStatus::Ok);
        return id;
    }
    XoDbObjectId addLine(const XoGePoint3d& start, const XoGePoint3d& end) {
        return append(std::make_unique<XoDbLine>(start, end));
    }
    XoDbObjectId addOutline(const std::string& ring, const XoGeMatrix3d& place = {}) {
        return append(ringOf(ring).makePolyline(), place);
    }
    XoDbObjectId addPolygon(const std::string& shape, const XoGeMatrix3d& place = {}) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(database());
        polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape)));
        return append(std::move(polygon), place);
    }
    XoDbObjectId addCube(double size, const XoGeMatrix3d& place) {
        auto cube = std::make_unique<ZelDbMassElem>();
        cube->initFromDatabase(database());
        cube->setSize(size, size, size);
        return append(std::move(cube), place);
    }

    XoDbObjectId last() const { return XoDbOpened<XoDbBlockTableRecord>(currentSpaceId())->entityIds().back(); }

    void lookFrom(const XoGeVector3d& direction) {
        XoGsViewState view = XoGsViewState::current(database());
        view.direction = direction;
        EXPECT_EQ(view.store(), ErrorStatus::Ok);
    }
    // Runs the step as a command, so that it is one undo step.
    void inCommand(const std::function<void()>& step) {
        askWith([&] { return step(), 0; }, {});
    }
    void saveAndReopen() {
        run(L"QSAVE C:\\reopened.dwg\n");
        ASSERT_EQ(session().closeDocument(document()), ErrorStatus::Ok);
        ASSERT_TRUE(session().openDocument(L"C:\\reopened.dwg"));
    }
};
