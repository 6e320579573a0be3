/*
 * Exercises the automation wrapper of a polygon, from a new object that is in no block yet to one
 * stored in the drawing. The fixture creates the wrapper by the polygon's class id and lets it
 * make its own polygon; put() and get() turn a property name into an id and pass the value as a
 * variant. Further tests cover who is told about a change and how extended data gets from one
 * object to another.
 */
#include "base/automation/PolygonWrapper.h"

#include "base/automation/ObjectCopy.h"
#include "base/automation/Palette.h"
#include "base/automation/WrappedEntity.h"
#include "base/data/ObjectPtr.h"
#include "base/data/XData.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Collects the ids of changed properties that arrive through a connection point. It is reference
// counted, so it has to live on the heap in a XoComPtr.
class Listener final : public XoComObject<IPropertyNotifySink> {
public:
    HRESULT OnChanged(int32_t id) override { return notified.push_back(id), S_OK; }
    HRESULT OnRequestEdit(int32_t) override { return S_OK; }
    std::vector<int32_t> notified;
};

// Registered for exactly as long as it lives. The palette is one shared instance, so an observer
// left in it would be a dangling pointer for later tests.
class Observer final : public ZelPaletteObserver {
public:
    Observer() { ZelPalette::instance().addObserver(this); }
    ~Observer() { ZelPalette::instance().removeObserver(this); }
    void objectChanged(IUnknown*, int32_t property) override { notified.push_back(property); }
    std::vector<int32_t> notified;
};

class PolygonWrapper : public BaseTest {
protected:
    PolygonWrapper() {
        CoCreateInstance(ZelDbPolygon().automationClass(), 1, IZelPolygon::kIid, m_wrapper.receive());
        m_base = m_wrapper.query<IVoloBaseObject2>();
        // Model space is only named as the target here. The polygon is not in it until a test
        // appends it, and objectId() fails up to then.
        EXPECT_EQ(m_base->createObject(m_database->modelSpaceId(), nullptr), S_OK);
    }
    HRESULT put(const wchar_t* name, const XoVariant& value) {
        int32_t id = 0;
        // A name that is not found returns its own failure, so put() is not tried with an id of 0.
        const HRESULT found = m_wrapper->idOfName(name, id);
        return found < 0 ? found : m_wrapper->put(id, value);
    }
    std::wstring get(const wchar_t* name) {
        int32_t id = 0;
        XoVariant value;
        m_wrapper->idOfName(name, id);
        return m_wrapper->get(id, value) < 0 ? L"failed" : value.toText().value_or(L"no text");
    }

    XoComPtr<IZelPolygon> m_wrapper;
    XoComPtr<IVoloBaseObject2> m_base;
};

}  // namespace

TEST_F(PolygonWrapper, PropertiesOfANewPolygonCanBeReadAndSet) {
    EXPECT_EQ(get(L"Layer"), L"POLYGON");
    EXPECT_EQ(get(L"StyleName"), L"");
    // The polygon has no style to name before the style dictionary has been opened; afterwards it
    // reports Standard.
    ZelDbPolygonStyleDictionary(m_database).open();
    EXPECT_EQ(get(L"StyleName"), L"Standard");
    EXPECT_EQ(put(L"stylename", L"STANDARD"), S_OK);
    EXPECT_EQ(put(L"Location", L"1.5, -2,3"), S_OK);
    EXPECT_EQ(get(L"Location"), L"1.5,-2,3");
    EXPECT_EQ(put(L"Rotation", 0.5), S_OK);
    // A refused value must also leave the property alone: the polygon is checked below for the
    // location and rotation set before this table.
    const struct {
        const wchar_t *name, *value;
        ErrorStatus status;
    } refused[] = {{L"StyleName", L"none", ErrorStatus::KeyNotFound},
                   {L"Layer", L"none", ErrorStatus::KeyNotFound},
                   {L"Location", L"1,2", ErrorStatus::InvalidInput},
                   {L"Location", L"1,2,3,4", ErrorStatus::InvalidInput},
                   {L"Rotation", L"x", ErrorStatus::InvalidInput}};
    for (const auto& c : refused)
        EXPECT_EQ(ZelWrappedEntity::statusOf(put(c.name, c.value)), c.status) << xoToUtf8(c.value);

    const ZelObjExPtr<ZelDbPolygon> polygon(m_wrapper.get());
    ASSERT_TRUE(polygon);
    EXPECT_TRUE(polygon->location().isEqualTo({1.5, -2, 3}));
    EXPECT_NEAR(polygon->rotation(), 0.5, 1e-12);
    EXPECT_EQ(polygon->database(), m_database);
}

TEST_F(PolygonWrapper, WrapperRefersToThePolygonAfterItWasAddedToTheDrawing) {
    XoDbObject* lent = nullptr;
    XoDbObjectId id;
    EXPECT_EQ(m_wrapper.query<IVoloBaseObject>()->objectId(id), E_FAIL);
    // Hands out the polygon itself. Until setObject() gives one back, the wrapper cannot read any
    // property, as the next line shows for the layer.
    ASSERT_EQ(m_base->getObject(lent), S_OK);
    EXPECT_EQ(get(L"Layer"), L"failed");
    {
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), OpenMode::ForWrite);
        ASSERT_EQ(space->append(xoCast<XoDbEntity>(lent), id), ErrorStatus::Ok);
    }
    // The polygon is in the drawing but still open here. It is closed right after, so the put
    // below has to change the stored object, which is then opened by its id to compare.
    EXPECT_EQ(m_base->setObject(lent), S_OK);
    lent->close();
    XoDbObjectId wrappedId;
    EXPECT_EQ(m_wrapper.query<IVoloBaseObject>()->objectId(wrappedId), S_OK);
    EXPECT_EQ(wrappedId, id);
    EXPECT_EQ(put(L"Location", L"7,0,0"), S_OK);
    EXPECT_EQ(XoDbOpened<ZelDbPolygon>(id)->location().x, 7);
}

TEST_F(PolygonWrapper, SinksAreNotifiedOfPutsAndThePaletteOfOtherChanges) {
    const XoComPtr<Listener> listener(new Listener);
    Observer observer;
    XoComPtr<IConnectionPoint> point;
    m_wrapper.query<IConnectionPointContainer>()->FindConnectionPoint(
        IPropertyNotifySink::kIid, reinterpret_cast<IConnectionPoint**>(point.receive()));
    uint32_t cookie = 0;
    point->Advise(listener.get(), &cookie);
    put(L"Rotation", 1.0);
    m_base->modified(ZelProperty::kLocation);
    m_wrapper.query<IVoloBaseObject>()->modified();
    // Only the put reaches the sink. The two modified() calls go to the palette instead, the one
    // without a property as kAny.
    EXPECT_EQ(listener->notified, std::vector<int32_t>{ZelProperty::kRotation});
    EXPECT_EQ(observer.notified, (std::vector<int32_t>{ZelProperty::kLocation, ZelProperty::kAny}));
    point->Unadvise(cookie);
}

TEST_F(PolygonWrapper, ObjectCopyCopiesExtendedData) {
    const auto add = [&] {
        auto* polygon = new ZelDbPolygon;
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), OpenMode::ForWrite);
        space->append(polygon, id);
        polygon->close();
        return id;
    };
    const XoDbObjectId source = add(), made = add();
    ZelXDataAccess data(L"TESTAPP", m_database, ZelXDataAccess::Mode::Write);
    data.setInteger(3, 42);
    ASSERT_EQ(data.write(*XoDbOpened<XoDbObject>(source, OpenMode::ForWrite)), ErrorStatus::Ok);

    XoComPtr<IZelObjectCopy> copier;
    ASSERT_EQ(CoCreateInstance(XoIds::kObjectCopyClass, 1, IZelObjectCopy::kIid, copier.receive()), S_OK);
    // An empty source id is no failure: nothing is copied and the call answers S_FALSE.
    EXPECT_EQ(copier->copyData({}, made), S_FALSE);
    EXPECT_EQ(copier->copyData(source, made), S_OK);
    ZelXDataAccess copied(L"TESTAPP", m_database, ZelXDataAccess::Mode::Read);
    EXPECT_TRUE(copied.read(*XoDbOpened<XoDbObject>(made)));
    EXPECT_EQ(copied.integer(3), 42);
}
