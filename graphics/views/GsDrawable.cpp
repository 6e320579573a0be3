/*
 * Draws one drawing object, or whatever a subclass supplies, into a graphics-system view, and
 * measures the same graphics. Drawing (subViewportDraw) and measuring (computeExtents) both go
 * through drawInto, which opens the object, picks its display representation and pushes both on
 * the stream before it calls drawOwnGraphics. Drawing uses the member stream, which is set up
 * again for each call, while measuring uses a temporary stream, so neither disturbs the other. The
 * measured box is kept until it is reset or computed again.
 */
#include "graphics/views/GsDrawable.h"

#include "base/data/Access.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayObjects.h"
#include "base/session/Session.h"
#include "graphics/views/GuardedUpdates.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/gs/View.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGsDrawable, XoGiDrawable, xorxMake<ZelGsDrawable>)

namespace {

// Locks the document for reading if it is not locked, because views are also redrawn outside commands.
class ReadLock {
public:
    // m_locked is set only if this constructor took the lock itself, so the destructor does not
    // release a lock that a running command holds. If locking fails, drawing goes on without it.
    ReadLock() {
        XoApDocument* const document = xoapCurrentDocument();
        if (document && document->lockMode(/*withOwn=*/true) == XoApLock::NotLocked &&
            xoapDocManager()->lockDocument(document, XoApLock::Read) == Volo::ErrorStatus::Ok)
            m_locked = document;
    }
    ~ReadLock() {
        if (m_locked)
            xoapDocManager()->unlockDocument(m_locked);
    }
    ReadLock(const ReadLock&) = delete;
    ReadLock& operator=(const ReadLock&) = delete;

private:
    XoApDocument* m_locked = nullptr;
};

// Lets the product's objects know that they are being drawn for a graphics-system view.
class GraphicsSystemOutput {
public:
    GraphicsSystemOutput() { set(true); }
    ~GraphicsSystemOutput() { set(m_wasOn); }
    GraphicsSystemOutput(const GraphicsSystemOutput&) = delete;
    GraphicsSystemOutput& operator=(const GraphicsSystemOutput&) = delete;

private:
    void set(bool on) {
        if (m_session)
            m_session->setOutputMode(ZelBaseSession::kGraphicsSystem, on);
    }

    // m_wasOn is initialised from m_session, so the two must stay in this order. Both are set
    // before the constructor's body turns the mode on, so m_wasOn holds the earlier state, and a
    // nested draw leaves the mode on for the outer one.
    ZelBaseSession* m_session = zelBaseSession();
    bool m_wasOn = m_session && (m_session->outputModes() & ZelBaseSession::kGraphicsSystem);
};

XoDbObjectId recordNamed(const XoRxClass* recordClass, const wchar_t* name, XoDbDatabase& database) {
    XoDbObjectId id;
    Zel::findRecord(recordClass, name, &database, id);
    return id;
}

// Takes the first layer in table order that is not hidden. If all are hidden, or the table cannot
// be opened, it falls back to layer 0.
XoDbObjectId firstShownLayer(XoDbDatabase& database) {
    if (const XoDbOpened<XoDbSymbolTable> layers(database.tableId(XoDbTable::Layers)); layers)
        for (const XoDbObjectId layer : layers->records())
            if (!Zel::isLayerHidden(layer))
                return layer;
    return recordNamed(XoDbLayerTableRecord::desc(), L"0", database);
}

// The display set is looked up through the stream, so the direction is pushed just for the query
// and the stream is left as it was.
XoDbObjectId displaySetFor(ZelStreamVolo& stream, const XoGeVector3d& direction) {
    stream.pushViewDirection(direction);
    const XoDbObjectId set = Zel::displaySetId(stream);
    stream.popViewDirection();
    return set;
}

// Only the first representation that the set lists for the class is used. The id is null if the
// set cannot be opened or lists none.
XoDbObjectId representationOf(const XoRxClass* objectClass, XoDbObjectId setId) {
    const XoDbOpened<ZelDbDispRepSet> set(setId);
    const XoDbObjectIdArray representations = set ? set->repIdsFor(objectClass) : XoDbObjectIdArray();
    return representations.isEmpty() ? XoDbObjectId() : representations.front();
}

}  // namespace

ZelGsDrawable::ZelGsDrawable(XoDbDatabase* database) : m_stream(database ? database : xodbWorkingDatabase(), this) {
    m_stream.setStreamSwitch4(true);
}

void ZelGsDrawable::setDatabase(XoDbDatabase* database) {
    if (database)
        m_stream.setDatabase(database);
}

// --- The view ---

void ZelGsDrawable::setView(XoGsView* view, XoGsModel* model) {
    m_view = view;
    m_model = model;
}

// Asks view() rather than m_view, so that a subclass which overrides it decides where the drawable
// goes.
void ZelGsDrawable::addToView() {
    if (view())
        view()->add(this, m_model);
    zelUpdateView(view());
}

void ZelGsDrawable::eraseFromView() {
    if (view())
        view()->erase(this);
    zelUpdateView(view());
}

// --- Drawing ---

uint32_t ZelGsDrawable::subSetAttributes(XoGiTraits* traits) {
    // Without a working drawing the traits stay as they are, but the flags are returned all the
    // same.
    if (XoDbDatabase* database = xodbWorkingDatabase(); database && traits) {
        traits->layer = firstShownLayer(*database);
        traits->color = XoCmColor::ofIndex(XoCmColor::kWhite);
        traits->linetype = recordNamed(XoDbLinetypeTableRecord::desc(), L"Continuous", *database);
        traits->lineweight = database->header().integer(XoDbSetting::CurrentLineweight);
        traits->linetypeScale = database->header().real(XoDbSetting::CurrentLinetypeScale);
    }
    return XoGiAttribute::kIsEntity | XoGiAttribute::kViewIndependent;
}

// The first direction selects the display set and through it the representation; the second is
// what drawOwnGraphics finds on the stream. They are equal in a view but can differ in
// computeExtents.
void ZelGsDrawable::drawInto(ZelStreamVolo& stream, const XoGeVector3d& choosingDirection,
                             const XoGeVector3d& pushedDirection) {
    if (m_objectId.isNull())
        return drawOwnGraphics(stream);
    const XoDbOpened<XoDbObject> object(m_objectId);
    // If an id is set but its object cannot be opened, drawOwnGraphics is not called at all.
    if (!object)
        return;
    const XoDbObjectId set = displaySetFor(stream, choosingDirection);
    const XoDbOpened<ZelDbDispRep> representation(representationOf(object->isA(), set));
    stream.pushObject(object.get());
    stream.pushDisplaySet(set);
    stream.pushViewDirection(pushedDirection);
    stream.pushDisplayRep(representation.get());
    drawOwnGraphics(stream);
    // The pops mirror the pushes in reverse order. The object and its representation are closed
    // only when the function returns, so the stream does not hold a closed one.
    stream.popDisplayRep();
    stream.popViewDirection();
    stream.popDisplaySet();
    stream.popObject();
}

void ZelGsDrawable::subViewportDraw(XoGiViewportDraw* context) {
    // Declared first and so destroyed last: the output mode is restored while the document is
    // still locked.
    const ReadLock lock;
    const GraphicsSystemOutput output;
    m_stream.setContext(context);
    m_stream.setStreamSwitch1(true);
    m_stream.setStreamSwitch2(true);
    m_stream.setStreamSwitch3(true);
    m_stream.pushStreamMode(m_streamMode);
    // Read after setContext, because here the view's own direction counts and not m_viewDirection.
    const XoGeVector3d direction = m_stream.viewDirection();
    drawInto(m_stream, direction, direction);
    m_stream.popStreamMode();
    m_stream.setContext(nullptr);  // The context does not outlive this call.
}

// --- Extents ---

bool ZelGsDrawable::getExtents(XoDbExtents& extents) const {
    extents = m_extents;
    return m_areExtentsValid;
}

// The stored direction chooses the representation even if another one is given. With the default Z
// axis stored and (1, 0, 0) given, the representation for the view from above is measured while
// the stream reports (1, 0, 0).
bool ZelGsDrawable::computeExtents(const XoGeVector3d* direction) {
    ZelStreamExtents stream(m_stream.database());
    stream.pushOption(true);
    resetExtents();
    drawInto(stream, m_viewDirection.normal(), direction ? *direction : m_viewDirection);
    // The reset here also drops boxes that drawOwnGraphics may have added itself in the meantime.
    addExtents(stream.extents(), /*resetFirst=*/true);
    return true;
}

void ZelGsDrawable::resetExtents() {
    m_extents = {};
    m_areExtentsValid = false;
}

void ZelGsDrawable::addExtents(const XoDbExtents& box, bool resetFirst) {
    if (resetFirst)
        resetExtents();
    m_extents.addExt(box);
    // Says that a box was added, not that the box has any size.
    m_areExtentsValid = true;
}
