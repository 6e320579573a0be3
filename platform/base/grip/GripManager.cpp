/*
 * Creates and caches the grips of objects and leads hovering, clicking, dragging and STRETCH to
 * them. `grips` is the centre: it returns the cached set while view, grip size, edit states and
 * drawing settings are the same, and otherwise asks the factories that serve the object. `click`
 * goes through `drag` to a ZelGripDrag, while `follow` applies a move that is already known.
 * STRETCH bypasses the cache and makes its own grips through `forEachFactory`. Changes to an
 * object, the factories or the enabled classes empty the cache through `forget` or `forgetAll`.
 */
#include "base/grip/GripManager.h"

#include "base/app/Application.h"
#include "base/app/Decorators.h"
#include "base/grip/EditMode.h"
#include "base/grip/GripDrag.h"
#include "base/grip/PlainGrips.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/Reactors.h"
#include "host/db/entities/Entity.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputWait.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/ViewState.h"
#include "host/rx/LibraryRange.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelGripManager, XoEdGripProvider, nullptr)

namespace {

// Deletes the grips of an object when it is changed, erased or destroyed, because they can contain pointers into it.
class ObjectWatch : public XoDbObjectReactor {
public:
    void erased(const XoDbObject* object, bool) override { ZelGripManager::instance().forget(object->id()); }
    void modified(const XoDbObject* object) override { ZelGripManager::instance().forget(object->id()); }
    void goodbye(const XoDbObject* object) override { ZelGripManager::instance().forget(object->id()); }
};
// The watch has no state and takes the id from each notification, so one instance can be attached
// to any number of objects.
ObjectWatch& objectWatch() {
    static ObjectWatch watch;
    return watch;
}

// The settings of a drawing that affect which grips its objects have.
struct DrawingSettings {
    XoDbObjectId annotationScale;
    int attributeMode = 0;
    bool operator==(const DrawingSettings&) const = default;
};
DrawingSettings settingsOf(const XoDbDatabase* db) {
    // Without a database the defaults are returned. They compare equal each time, so they don't
    // make cached grips outdated.
    if (!db)
        return {};
    return {db->spaces().annotationScale(), db->header().integer(XoDbSetting::AttributeMode)};
}

// Leaves out indices that no grip has.
ZelGripPointArray2 gripsAt(const ZelGripPointArray2& all, const XoArray<int32_t>& indices) {
    // Keeps the order of the indices, so the last one, which stands for the clicked grip, stays
    // last.
    ZelGripPointArray2 found;
    for (const int32_t index : indices) {
        if (index >= 0 && static_cast<size_t>(index) < all.size())
            found.push_back(all[static_cast<size_t>(index)]);
    }
    return found;
}

// Exists for its initialiser, which registers the callback; the comma expression then gives the
// constant its value.
const bool dropsFactories = (Zel::onApplicationUnloaded([](const ZelAppVrk& application) {
                                 ZelGripManager::instance().removeFactories(application.name());
                                 ZelGripManager::instance().editStates().clearStatesOf(application.name().c_str());
                             }),
                             true);
// Goes by library instead of application name, so it also finds factories that were added under
// another name.
const XoRxLeftoverCheck kForgetsFactories(nullptr, [](const XoRxLibraryRange& library) {
    ZelGripManager::instance().removeThoseOf(library);
    return size_t{0};
});

}  // namespace

// The cached grips of an object and the conditions that they were created for.
struct ZelGripManager::Request {
    ZelGripPointArray2 grips;
    XoGeVector3d viewDirection;
    double gripSize = 0;
    int viewport = 0, stateChanges = 0;
    DrawingSettings settings;
};

ZelGripManager::ZelGripManager() = default;
ZelGripManager::~ZelGripManager() = default;

ZelGripManager& ZelGripManager::instance() {
    static ZelGripManager manager;
    return manager;
}

void ZelGripManager::addFactory(ZelGripFactory* factory) {
    if (!factory)
        return;
    m_factories.emplace_back(factory);
    factory->servedClass()->addExtension(XoEdGripProvider::desc(), this);
    // Grips that were cached without the new factory would otherwise stay in use.
    forgetAll();
}

void ZelGripManager::removeFactories(std::wstring_view application) {
    removeFactories([&](const ZelGripFactory& factory) { return factory.application() == application; });
}

void ZelGripManager::removeThoseOf(const XoRxLibraryRange& library) {
    removeFactories([&](const ZelGripFactory& factory) { return library.owns(&factory); });
    m_editStates.removeThoseOf(library);
}

void ZelGripManager::removeFactories(const std::function<bool(const ZelGripFactory&)>& isGone) {
    forgetAll();  // grips have pointers to their factory
    for (const auto& factory : m_factories) {
        // Must run before the factories are deleted, because the served class is read from them.
        if (isGone(*factory))
            factory->servedClass()->removeExtension(XoEdGripProvider::desc());
    }
    std::erase_if(m_factories, [&](const auto& factory) { return isGone(*factory); });
    // Two factories can serve the same class. If one of them goes, the loop above has taken the
    // extension from the class for both, and this restores it for the one that stays.
    for (const auto& factory : m_factories)
        factory->servedClass()->addExtension(XoEdGripProvider::desc(), this);
}

void ZelGripManager::setGripClassEnabled(const XoRxClass* gripClass, bool enabled) {
    if (enabled)
        m_disabledClasses.erase(gripClass);
    else
        m_disabledClasses.insert(gripClass);
    // The cached grips were made under the old setting.
    forgetAll();
}

bool ZelGripManager::serves(const ZelGripFactory& factory, const XoDbEntity& object) const {
    if (!object.isKindOf(factory.servedClass()))
        return false;
    const ZelEditState* const state = m_editStates.state(object.id());
    const ZelEditState* const wanted = factory.editState();
    // A factory without an edit state, or with exactly the grip pick state, serves objects that
    // are in no state. Any other factory serves only objects whose state is of its state's class
    // or derived from it.
    const bool forPlainObjects = !wanted || wanted->isA() == ZelEditStateGripPick::desc();
    return forPlainObjects ? !state : state && state->isKindOf(wanted->isA());
}

void ZelGripManager::forget(XoDbObjectId object) {
    // `m_hovered` holds the grip independently of the cache, so it has to be released as well.
    if (m_hovered && m_hovered->objectId() == object)
        m_hovered.reset();
    m_requests.erase(object);
}
void ZelGripManager::forgetAll() {
    m_hovered.reset();
    m_hoverDimensions.clear();
    m_requests.clear();
}

// The reference is valid until the entry of this object is forgotten. A caller that changes the
// object while it uses the grips must copy the array, because the change makes the watch erase the
// entry.
const ZelGripPointArray2& ZelGripManager::grips(XoDbObjectId object) {
    const XoGsViewState view = XoGsViewState::current(object.database());
    const double gripSize = xoedGripSize() * view.pixelSize();
    if (const auto known = m_requests.find(object); known != m_requests.end()) {
        const Request& request = *known->second;
        // The grip size is compared exactly. It contains the pixel size, so zooming leads to new
        // grips: 10 pixels are 5 units at 0.5 units per pixel, but 10 units at 1.
        if (request.viewDirection.isEqualTo(view.viewDirection()) && request.gripSize == gripSize &&
            request.viewport == view.viewportNumber && request.stateChanges == m_editStates.changes() &&
            request.settings == settingsOf(object.database()))
            return request.grips;
        forget(object);
    }
    auto request = std::make_unique<Request>();
    request->viewDirection = view.viewDirection();
    request->gripSize = gripSize;
    request->viewport = view.viewportNumber;
    request->stateChanges = m_editStates.changes();
    request->settings = settingsOf(object.database());
    // If the object can't be opened, the set stays empty and is cached like any other.
    if (const XoDbOpened<XoDbEntity> entity(object); entity) {
        static ZelGripFactoryPlain plainGrips;
        const auto makesMainGrips = [&](const auto& factory) {
            return !factory->isSupplement() && entity->isKindOf(factory->servedClass());
        };
        // Plain grips are the fallback for classes without a main factory. Supplements don't
        // count, so an object can have plain grips and those of a supplement. The edit state isn't
        // considered: if a main factory exists but doesn't serve the current state, there are no
        // plain grips either.
        if (std::ranges::none_of(m_factories, makesMainGrips))
            plainGrips.createGrips(entity.get(), gripSize, request->viewDirection, request->grips);
        for (const auto& factory : m_factories) {
            if (serves(*factory, *entity))
                factory->createGrips(entity.get(), gripSize, request->viewDirection, request->grips);
        }
        for (const ZelRefPtr<ZelGrip>& grip : request->grips)
            grip->setGripStatus(entity.get(), ZelGripStatus::Shown);  // some grips decide here whether they are visible
        entity->addReactor(&objectWatch());
    }
    // The request is allocated separately, so the returned reference stays valid when entries for
    // other objects are added.
    return (m_requests[object] = std::move(request))->grips;
}

// Returns the index of the nearest offered grip within the aperture, or -1. Distances are measured
// on the display, not in the drawing.
int32_t ZelGripManager::gripAt(XoDbObjectId object, const XoGePoint3d& point, double aperture) {
    const ZelGripPointArray2 offered = grips(object);
    const XoGsViewState view = XoGsViewState::current(object.database());
    const XoGeMatrix3d display = view.worldToDisplay();
    const XoGePoint2d cursor = (display * point).convert2d();
    auto* const selection = static_cast<XoDbSelectGrip*>(object.runtimeClass()->extension(XoDbSelectGrip::desc()));
    XoGiRecorder context(object.database());
    context.setView(view.viewInfo());

    const XoDbOpened<XoDbEntity> entity(object);
    int32_t nearest = -1;
    const double gripSize = xoedGripSize() * view.pixelSize();
    const auto distanceTo = [&](const XoGePoint3d& place) { return (display * place).convert2d().distanceTo(cursor); };
    double distance = kXoGeEndless;
    for (size_t i = 0; i < offered.size(); ++i) {
        const double from = distanceTo(offered[i]->glyphCentre(gripSize));
        // The glyph or the grip point may be in reach, but the ranking goes by the glyph alone.
        // With an aperture of 10, a grip whose glyph is 12 away and whose point is 3 away is in
        // reach, yet loses to one whose glyph is 8 away.
        const bool isInReach = std::min(from, distanceTo(offered[i]->point())) <= aperture;
        // Equal distances pass this test, so the later of two grips at the same place wins. The
        // selection is asked last, for grips that could still win.
        if (!isInReach || from > distance ||
            (selection && !selection->isOffered(entity.get(), &context, offered[i].get())))
            continue;
        distance = from;
        nearest = static_cast<int32_t>(i);
    }
    return nearest;
}

// Shows the dimensions that belong to no edit mode, and those of the mode in which a drag would start.
void ZelGripManager::hover(XoDbObjectId object, int32_t index) {
    // The previous hover is ended first, so a call with the index -1 does just that. Its object
    // can be another one than `object`, hence the id from the grip.
    if (m_hovered) {
        for (ZelGripDimensions* const set : m_hovered->dimensions())
            set->deleteDimensions();
        const XoDbOpened<XoDbEntity> entity(m_hovered->objectId());
        m_hovered->setGripStatus(entity.get(), ZelGripStatus::Shown);
        m_hovered.reset();
    }
    m_hoverDimensions.clear();
    if (index < 0)
        return;
    const ZelGripPointArray2& offered = grips(object);
    if (static_cast<size_t>(index) >= offered.size())
        return;
    m_hovered = offered[static_cast<size_t>(index)];
    {
        // The scope closes the object again before dimensions are created for it.
        const XoDbOpened<XoDbEntity> entity(object);
        m_hovered->setGripStatus(entity.get(), ZelGripStatus::Hovered);
    }
    const ZelGripEditModeSwitchBase* const modes = m_hovered->editModeSwitch();
    for (ZelGripDimensions* const set : m_hovered->dimensions()) {
        bool isInMode = false, isInStartMode = false;
        if (modes) {
            for (const auto& [number, mode] : modes->modes()) {
                const bool holds =
                    std::find(mode->dimensions().begin(), mode->dimensions().end(), set) != mode->dimensions().end();
                // A set can belong to several modes, so the flags are collected over all of them.
                // If it is in the modes 1 and 2, it is shown when a drag would start in 2 and that
                // mode doesn't hide its dimensions, but not when it would start in 3.
                isInMode |= holds;
                isInStartMode |= holds && number == modes->startModeNumber() && !mode->hidesDimensions();
            }
        }
        if ((!isInMode || isInStartMode) && set->wantsFixedDimensions())
            set->createFixedDimension(object, ZelGripDrag::kDimensionLineOffset * XoGsViewState::current().pixelSize(),
                                      m_hoverDimensions);
    }
}

std::optional<XoEdGivenMove> ZelGripManager::drag(XoDbObjectId object, const XoArray<int32_t>& hot,
                                                  const ZelGripPointArray2& clicked, XoEdInputWait& wait) {
    const auto isSameKind = [](const auto& a, const auto& b) { return a->isA() == b->isA(); };
    // The first comparison is of `clicked` with itself. After an outdated drag, the same indices
    // are applied to the new grips, and the loop goes on only if number and classes still match:
    // if two grips were clicked and one index no longer exists, one grip is left and the loop
    // ends.
    for (ZelGripPointArray2 dragged = clicked; std::ranges::equal(clicked, dragged, isSameKind);
         dragged = gripsAt(grips(object), hot)) {
        // Lives for one pass, so its destructor has cleaned up the old grips before new ones are
        // fetched.
        ZelGripDrag drag(object, dragged, wait, XoEdGrips::instance().areSeveralDragged());
        const std::optional<XoEdGivenMove> move = drag.run();
        if (!drag.isOutdated())
            return move;
    }
    xoutPrint(L"\nThe changed object no longer has this grip.");
    return {};
}

std::optional<XoEdGivenMove> ZelGripManager::click(XoDbObjectId object, const XoArray<int32_t>& hot,
                                                   XoEdInputWait& wait) {
    // A copy, which keeps the grips alive if the cache drops them during the click or the drag.
    const ZelGripPointArray2 picked = gripsAt(grips(object), hot);
    if (picked.empty())
        return {};
    hover(object, -1);
    const int32_t answer = picked.back()->onClick();
    std::optional<XoEdGivenMove> move;
    if (answer == ZelGrip::kDrag)
        move = drag(object, hot, picked, wait);
    // After any answer but a refusal the object can be different, so its grips are made anew at
    // the next request.
    if (answer != ZelGrip::kRefused)
        forget(object);
    return move;
}

void ZelGripManager::follow(XoDbObjectId object, const XoArray<int32_t>& hot, const XoEdGivenMove& move) {
    // In index order, the last grip, whose plane determines the offset below, doesn't depend on
    // the order of the clicks.
    XoArray<int32_t> inOrder = hot;
    std::sort(inOrder.begin(), inOrder.end());
    // A copy, because changing the object makes the watch drop the cached grips while `dragGrips`
    // is still using them.
    const ZelGripPointArray2 picked = gripsAt(grips(object), inOrder);
    if (picked.empty())
        return;
    // Corresponds to what `ZelGripDrag::begin` does with the clicked grip if several are moved.
    for (const ZelRefPtr<ZelGrip>& grip : picked)
        if (grip->editModeSwitch())
            grip->editModeSwitch()->applyNoMode();
    const ZelGrip& last = *picked.back();
    const XoGeVector3d offset =
        move.inPlane(ZelGripDrag::planeOf(last).normal(), ZelGripDrag::keepsToPlane(last, true));
    // The factory of the first grip moves all picked grips, so that grip must have one.
    const auto answer = ZelGripDrag::changeObject(
        object, [&](XoDbEntity* entity) { return picked.front()->factory()->dragGrips(entity, picked, offset); });
    // The other failures have been reported by `changeObject`.
    if (answer == ZelGripDrag::Answer::Unchanged && !offset.isZeroLength())
        xoutReportFailure(ZelGripDrag::kNotPossible);
}

// ---- STRETCH ----

ErrorStatus ZelGripManager::forEachFactory(
    const XoDbEntity* object,
    const std::function<ErrorStatus(ZelGripFactory&, XoDbEntity*, const ZelGripPointArray2&)>& call) {
    const XoGsViewState view = XoGsViewState::current(object->database());
    auto* const entity = const_cast<XoDbEntity*>(object);  // factories only read it
    bool isServed = false;
    for (const auto& factory : m_factories) {
        if (factory->isSupplement() || !serves(*factory, *object))
            continue;
        ZelGripPointArray2 made;
        isServed = true;
        factory->createGrips2(entity, xoedGripSize() * view.pixelSize(), view.viewDirection(), made);
        // The first failure ends the loop, and later factories are not called.
        if (const ErrorStatus status = call(*factory, entity, made); status != ErrorStatus::Ok)
            return status;
    }
    // NotApplicable makes the callers treat the object as a whole. A factory that served the
    // object but made no grips still counts, so there is no such fallback then.
    return isServed ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}

ErrorStatus ZelGripManager::gripPoints(const XoDbEntity* object, XoArray<XoGePoint3d>& points) {
    const ErrorStatus status =
        forEachFactory(object, [&](ZelGripFactory&, XoDbEntity*, const ZelGripPointArray2& made) {
            for (const ZelRefPtr<ZelGrip>& grip : made)
                points.append(grip->point());
            return ErrorStatus::Ok;
        });
    if (status != ErrorStatus::NotApplicable)
        return status;
    // An object that no factory serves offers one point, the origin of its coordinate system.
    const XoGeVector3d location = object->getEcs().translation();
    points.append({location.x, location.y, location.z});
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripManager::moveGripPoints(XoDbEntity* object, const XoArray<int>& picked, const XoGeVector3d& offset) {
    // The picked indices count through the grips of all serving factories, in the order in which
    // `gripPoints` lists them. If two factories make 3 and 2 grips and {1, 4} is picked, the first
    // gets 1; `first` then becomes 3, and the second gets 4 - 3 = 1.
    int first = 0;  // index of the current factory's first grip among all grips
    const ErrorStatus status =
        forEachFactory(object, [&](ZelGripFactory& factory, XoDbEntity* entity, const ZelGripPointArray2& made) {
            XoArray<int32_t> own;
            for (const int index : picked) {
                if (index >= first && index < first + static_cast<int>(made.size()))
                    own.append(index - first);
            }
            // Must also happen if none of this factory's grips is picked, or the indices for the
            // next one would be wrong.
            first += static_cast<int>(made.size());
            return own.empty() ? ErrorStatus::Ok : factory.moveGripPoints(entity, made, own, offset);
        });
    if (status != ErrorStatus::NotApplicable)
        return status;
    // Counterpart of the single point in `gripPoints`: if it is picked, the whole object moves.
    return picked.empty() ? ErrorStatus::Ok : object->transformBy(XoGeMatrix3d::translation(offset));
}
