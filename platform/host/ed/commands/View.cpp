// Commands for the view, the coordinate system, layers and other settings of the drawing.
#include "host/ap/DocumentManager.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/entities/Curve.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolNames.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/UnitText.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/ExtentsPass.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/Screen.h"
#include "host/gs/ViewState.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/text/NameList.h"

namespace {

XoDbDatabase& database() {
    return *xoapDocManager()->curDocument()->database();
}

// ---- ZOOM ----

void zoomToBox(const XoDbExtents& box, double room) {
    XoGsViewState view = XoGsViewState::current();
    view.zoomTo(box, room);
    xoedReport(view.store());
}

// The extents of an entity cover only its plan. From another direction, it can show more, such as a whole solid.
void zoomExtents() {
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId());
    if (!space)
        return;
    XoGiExtentsPass inView(&database());
    inView.setView(XoGsViewState::current().viewInfo());
    const bool isPlan = inView.viewDirection().isCodirectionalTo(XoGeVector3d::kZAxis);
    XoDbExtents box;
    for (const XoDbObjectId id : space->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (XoDbExtents own; entity && entity->getGeomExtents(own) == Volo::ErrorStatus::Ok)
            box.addExt(own);
        if (entity && !isPlan)
            inView.draw(entity.get());
    }
    if (!inView.box().isEmpty())
        box.addExt(inView.box());
    if (!box.isEmpty())
        zoomToBox(box, 0.05);
}

void zoomWindow(const XoGePoint3d& first) {
    XoGePoint3d second;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetCorner(&first, L"\nSpecify opposite corner: ", second) != XoResult::Normal)
        return;
    XoDbExtents box;
    box.addPoint(xoedUcsToWorld(first));
    box.addPoint(xoedUcsToWorld(second));
    zoomToBox(box, 0);
}

// "2" and "2X" both show things twice as large as now.
bool zoomByFactor(std::wstring text) {
    double factor = 0;
    if (text.ends_with(L'x') || text.ends_with(L'X'))
        text.pop_back();
    if (!xodbDisToF(text, -1, factor) || factor <= 0)
        return false;
    XoGsViewState view = XoGsViewState::current();
    constexpr double kSmallest = 1e-10, kLargest = 1e15;  // Beyond these heights, zooming back would be impossible.
    if (const double height = view.height / factor; height < kSmallest || height > kLargest) {
        xoutReportFailure(L"\nThe view can't show that much or that little.");
        return true;
    }
    view.height /= factor;
    view.width /= factor;
    xoedReport(view.store());
    return true;
}

// Asks for a corner, a factor or a keyword, because no input function accepts all three.
void zoom() {
    const XoEdKeywords keywords(L"Extents Window");
    std::optional<XoGePoint3d> corner;
    {
        XoEdInputWait wait(xoapDocManager()->curDocument(), {});
        const std::wstring prompt = L"\nSpecify corner of window, enter a scale factor (nX), or [Extents/Window]: ";
        wait.prompt(prompt);
        for (bool isSettled = false; !isSettled;) {
            const XoEdEvent event = wait.next();
            if (event == XoEdEvent::Cancel || event == XoEdEvent::Empty)
                return xoedCommandRunner().questionAnswered(event == XoEdEvent::Cancel);
            if (event == XoEdEvent::Point) {
                corner = xoedWorldToUcs(wait.input().computedPoint());
                isSettled = true;
            } else if (event == XoEdEvent::Text) {
                const int keyword = keywords.match(wait.text());
                if (keywords.globalName(keyword) == L"Extents")
                    return zoomExtents();
                isSettled = keyword != 0;
                if (!isSettled && zoomByFactor(wait.text()))
                    return;
                if (!isSettled) {
                    xoedCommandRunner().answerRefused(wait.text());
                    xoutPrint(L"\nThis is not a point, a scale factor or one of the options." + prompt);
                }
            }
        }
        xoedCommandRunner().questionAnswered(false);
    }
    if (!corner) {
        corner.emplace();
        xoedInitGet(XoInit::NoEmpty, nullptr);
        if (xoedGetPoint(nullptr, L"\nSpecify first corner: ", *corner) != XoResult::Normal)
            return;
    }
    zoomWindow(*corner);
}

// ---- UCS ----

void setUcs(const XoGePoint3d& origin, const XoGeVector3d& x, const XoGeVector3d& nearY) {
    const XoGeVector3d z = x.crossProduct(nearY).normal();
    if (z.isZeroLength()) {
        xoutReportFailure(L"\nThese points lie on a line.");
        return;
    }
    XoGeMatrix3d ucs;
    ucs.setCoordSystem(origin, x.normal(), z.crossProduct(x.normal()), z);
    xoedSetCurrentUCS(ucs);
}

bool askUcsPoint(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& world) {
    XoGePoint3d point;
    xoedInitGet(XoInit::NoEmpty, nullptr);
    if (xoedGetPoint(base, prompt, point) != XoResult::Normal)
        return false;
    world = xoedUcsToWorld(point);
    return true;
}

void ucsFromObject() {
    XoGePoint3d pickPoint;
    XoDbObjectId id;
    if (!XoEdAsk::forObject(L"\nSelect object to align UCS: ", id, pickPoint))
        return;
    const XoDbOpened<XoDbEntity> entity(id);
    if (!entity)
        return;
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    entity->getEcs().getCoordSystem(origin, x, y, z);
    if (const auto* const curve = xoCast<XoDbCurve>(entity.get()); curve && curve->hasEdgeOnCurve()) {
        double parameter = 0;
        XoGeVector3d direction;
        if (curve->startPoint(origin) == Volo::ErrorStatus::Ok && !curve->isPeriodic() &&
            curve->startParam(parameter) == Volo::ErrorStatus::Ok)
            while (direction.isZeroLength() && curve->firstDeriv(parameter, direction) == Volo::ErrorStatus::Ok)
                ++parameter;  // The first points of a polyline can coincide.
        const XoGeVector3d along = direction.normal();
        if (!z.crossProduct(along).isZeroLength())  // A riser starts along Z.
            x = along;
    }
    setUcs(origin, x, z.crossProduct(x));  // The Y axis of a mirrored block points the other way.
}

void changeUcs() {
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    ucs.getCoordSystem(origin, x, y, z);

    xoedInitGet(0, L"World Origin OBject 3Point,3");
    std::wstring answer;
    const int result = xoedGetKword(L"\nEnter an option [World/Origin/OBject/3Point] <World>: ", answer);
    if (result == XoResult::None || (result == XoResult::Normal && answer == L"World")) {
        xoedSetCurrentUCS({});
    } else if (result != XoResult::Normal) {
        return;
    } else if (answer == L"Origin") {
        if (askUcsPoint(nullptr, L"\nSpecify new origin point: ", origin))
            setUcs(origin, x, y);
    } else if (answer == L"OBject") {
        ucsFromObject();
    } else {
        XoGePoint3d onX, inPlane;
        if (askUcsPoint(nullptr, L"\nSpecify new origin point: ", origin) &&
            askUcsPoint(nullptr, L"\nSpecify point on positive portion of X-axis: ", onX) &&
            askUcsPoint(nullptr, L"\nSpecify point on positive-Y portion of the UCS XY plane: ", inPlane))
            setUcs(origin, onX - origin, inPlane - origin);
    }
}

// ---- settings ----

// A command that waits for its next point must not find itself in another space.
bool isSwitchInsideCommand(const XoRxVariable& variable) {
    const auto& frames = xoedCommandRunner().frames(xoapDocManager()->curDocument());
    const std::wstring_view name = variable.name();
    return (name == L"TILEMODE" || name == L"CVPORT") && !frames.empty() && frames.back()->isTransparent;
}

void setVariable() {
    std::wstring name, text;
    if (xoedGetString(false, L"\nEnter variable name: ", name) != XoResult::Normal || name.empty())
        return;
    XoRxVariable* const variable = XoRxVariablesDictionary::theDictionary()->find(name.c_str());
    if (!variable) {
        xoutReportFailure(xoFormat(L"\nThere is no variable %s.", name));
        return;
    }
    if (isSwitchInsideCommand(*variable)) {
        xoutReportFailure(xoFormat(L"\n%s cannot be changed while another command waits.", xoUpper(name)));
        return;
    }
    if (variable->isReadOnly()) {
        xoutReportFailure(xoFormat(L"\n%s can only be read.", xoUpper(name)));
        return;
    }
    resbuf value;
    value.type = variable->type();
    const std::wstring prompt = xoFormat(L"\nEnter new value for %s: ", xoUpper(name));
    int result = XoResult::Error;
    switch (value.type) {
        case XoRb::Short: {
            int32_t number = 0;
            result = xoedGetShort(prompt.c_str(), number);
            if (number < INT16_MIN || number > INT16_MAX)
                result = XoResult::Error;
            value.int16 = static_cast<int16_t>(number);
            break;
        }
        case XoRb::Real:
            result = xoedGetReal(prompt.c_str(), value.real);
            break;
        case XoRb::Text:
            result = xoedGetString(true, prompt.c_str(), value.text);
            break;
        case XoRb::Point2d:
        case XoRb::Point3d: {
            XoGePoint3d point;
            result = xoedGetPoint(nullptr, prompt.c_str(), point);
            value.point = {point.x, point.y, point.z};
            break;
        }
        default:
            break;
    }
    const Volo::ErrorStatus status =
        result == XoResult::Normal ? variable->setValue(&value) : Volo::ErrorStatus::InvalidInput;
    if (status == Volo::ErrorStatus::NotApplicable)
        xoutReportFailure(xoFormat(L"\n%s cannot be changed here.", xoUpper(name)));
    else if (status != Volo::ErrorStatus::Ok && (result == XoResult::Normal || result == XoResult::Error))
        xoutReportFailure(xoFormat(L"\n%s does not take this value.", xoUpper(name)));
}

void regenerate() {
    XoGsDrawnScene::markAll(&database());
    xoedRedraw(nullptr, 1);
}

void plot() {
    XoGiRecorder paper(&database());
    paper.setView(XoGsViewState::current().viewInfo());
    paper.setHonourLayers(true);
    int count = 0;
    if (const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId()); space) {
        for (const XoDbObjectId id : space->entityIds()) {
            if (const XoDbOpened<XoDbEntity> entity(id); entity) {
                paper.draw(entity.get());
                ++count;
            }
        }
    }
    xoutPrintf(L"\n%d objects plotted in %d pieces.", count, paper.records().size());
}

void audit() {
    int count = 0, broken = 0;
    database().forEachObject(XoDbObject::desc(), [&](XoDbObjectId id) {
        ++count;
        broken += XoDbOpened<XoDbObject>(id).status() == Volo::ErrorStatus::Ok ? 0 : 1;
    });
    xoutPrintf(L"\n%d objects checked, %d cannot be read.", count, broken);
}

// Erases named records until none is left that nothing uses: an erased block may have been the last user of a layer.
void purge() {
    int count = 0;
    for (bool hasErased = true; std::exchange(hasErased, false);) {
        XoDbObjectIdArray ids;
        for (const XoDbTable table : {XoDbTable::Blocks, XoDbTable::Layers, XoDbTable::Linetypes, XoDbTable::TextStyles,
                                      XoDbTable::DimensionStyles})
            ids.append(XoDbOpened<XoDbSymbolTable>(database().tableId(table))->records());
        xoedReport(xodbPurgeTogether(database(), ids));
        for (const XoDbObjectId id : ids) {
            const XoDbOpened<XoDbObject> record(id, XoDb::OpenMode::ForWrite);
            if (record && record->erase() == Volo::ErrorStatus::Ok) {
                ++count;
                hasErased = true;
            }
        }
    }
    xoutPrintf(L"\n%d unused records erased.", count);
}

// ---- LAYER ----

constexpr struct {
    const wchar_t* keyword;
    bool (XoDbLayerTableRecord::*is)() const;
    Volo::ErrorStatus (XoDbLayerTableRecord::*set)(bool);
    bool value;
} kLayerSwitches[] = {
    {L"ON", &XoDbLayerTableRecord::isOff, &XoDbLayerTableRecord::setOff, false},
    {L"OFF", &XoDbLayerTableRecord::isOff, &XoDbLayerTableRecord::setOff, true},
    {L"Freeze", &XoDbLayerTableRecord::isFrozen, &XoDbLayerTableRecord::setFrozen, true},
    {L"Thaw", &XoDbLayerTableRecord::isFrozen, &XoDbLayerTableRecord::setFrozen, false},
    {L"LOck", &XoDbLayerTableRecord::isLocked, &XoDbLayerTableRecord::setLocked, true},
    {L"Unlock", &XoDbLayerTableRecord::isLocked, &XoDbLayerTableRecord::setLocked, false},
};

// Returns each layer that the text names once, and reports the names and patterns that fit none.
XoDbObjectIdArray layersNamed(const std::wstring& typed) {
    const auto idOf = [](const std::wstring& name) { return xodbLayerId(database(), name.c_str()); };
    XoDbObjectIdArray layers, found;
    std::unordered_set<XoDbObjectId> known;
    const XoNameList wanted(typed, [&](const std::wstring& name) { return !idOf(name).isNull(); });
    for (const XoNameList::Part& part : wanted.parts()) {
        found = part.isName ? XoDbObjectIdArray{idOf(part.text)}
                            : XoDbOpened<XoDbSymbolTable>(database().tableId(XoDbTable::Layers))->records();
        std::erase_if(found, [&](XoDbObjectId id) {
            const XoDbOpened<XoDbLayerTableRecord> layer(id);
            return !layer || !part.matches(layer->name());
        });
        if (found.isEmpty())
            xoutReportFailure(xoFormat(L"\nNo layer matches %s.", part.text));
        std::ranges::copy_if(found, std::back_inserter(layers),
                             [&](XoDbObjectId id) { return known.insert(id).second; });
    }
    return layers;
}

// Layers that have the value already are not written, so that the drawing counts as changed only if one differs.
template <class Get, class Set, class Value>
void changeLayers(const std::wstring& names, Get get, Set set, const Value& value) {
    bool isAnyChanged = false;
    for (const XoDbObjectId id : layersNamed(names)) {
        const XoDbOpened<XoDbLayerTableRecord> layer(id, XoDb::OpenMode::ForWrite);
        if (!layer || ((*layer).*get)() == value)
            continue;
        const Volo::ErrorStatus status = ((*layer).*set)(value);
        isAnyChanged = isAnyChanged || status == Volo::ErrorStatus::Ok;
        if (status == Volo::ErrorStatus::NotApplicable)
            xoutReportFailure(xoFormat(L"\nLayer %s is the current layer, so it cannot be frozen.", layer->name()));
        else if (status != Volo::ErrorStatus::Ok)
            xoutReportFailure(xoFormat(L"\nLayer %s was not changed: %s", layer->name(), voloErrorStatusText(status)));
    }
    if (isAnyChanged)
        applyCurDwgLayerTableChanges();
}

// Returns whether the layer was off or frozen, also only in the current viewport.
bool showLayer(XoDbObjectId id) {
    const XoDbObjectId viewportId = database().spaces().currentViewport();
    const XoDbOpened<XoDbViewport> viewport(viewportId);
    const bool isFrozenInViewport = viewport && viewport->isLayerFrozen(id);
    const XoDbOpened<XoDbLayerTableRecord> layer(id);
    if (!layer || !(layer->isOff() || layer->isFrozen() || isFrozenInViewport))
        return false;
    Volo::ErrorStatus status = layer->upgradeOpen();
    if (status == Volo::ErrorStatus::Ok)
        status = layer->setOff(false);
    if (status == Volo::ErrorStatus::Ok)
        status = layer->setFrozen(false);
    if (status == Volo::ErrorStatus::Ok && isFrozenInViewport)
        status = viewport->upgradeOpen(/*evenOnLockedLayer=*/true);
    if (status == Volo::ErrorStatus::Ok && isFrozenInViewport)
        status = viewport->thawLayersInViewport({id});
    xoedReport(status);
    return status == Volo::ErrorStatus::Ok;
}

void makeLayer(const std::wstring& typed) {
    XoDbObjectId id = xodbLayerId(database(), typed.c_str());
    const std::wstring name = xoTrimmed(typed);
    if (id.isNull())
        id = xodbLayerId(database(), name.c_str());
    if (id.isNull()) {
        const bool extendedNames = database().header().integer(XoDbSetting::ExtendedNames) != 0;
        if (const std::wstring reason = xodbWhyNoSymbolName(name, extendedNames); !reason.empty())
            return xoutReportFailure(L"\n" + reason);
        auto layer = std::make_unique<XoDbLayerTableRecord>();
        Volo::ErrorStatus status = layer->setName(name.c_str());
        const XoDbOpened<XoDbSymbolTable> table(database().tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite);
        if (status == Volo::ErrorStatus::Ok)
            status = table ? table->add(layer.get(), id) : table.status();
        if (status != Volo::ErrorStatus::Ok)
            return xoedReport(status);
        layer.release()->close();
    }
    if (database().header().id(XoDbSetting::CurrentLayer) != id)
        xoedReport(database().header().set(XoDbSetting::CurrentLayer, id));
    if (showLayer(id)) {  // What is drawn next would be invisible.
        xoutPrintf(L"\nLayer %s was hidden. It is shown again.", name);
        applyCurDwgLayerTableChanges();
    }
}

void layers() {
    for (;;) {
        xoedInitGet(0, L"Make ON OFF Color Freeze Thaw LOck Unlock");
        std::wstring option, names;
        if (xoedGetKword(L"\nEnter an option [Make/ON/OFF/Color/Freeze/Thaw/LOck/Unlock]: ", option) !=
            XoResult::Normal)
            return;
        int32_t color = 0;
        while (option == L"Color" && (color < 1 || color > 255)) {
            xoedInitGet(XoInit::NoEmpty, nullptr);
            if (xoedGetShort(L"\nEnter color number (1 to 255): ", color) != XoResult::Normal)
                return;
        }
        if (!XoEdAsk::forName(L"\nEnter layer name(s): ", names))
            return;
        if (option == L"Make") {
            makeLayer(names);
        } else if (option == L"Color") {
            changeLayers(names, &XoDbLayerTableRecord::color, &XoDbLayerTableRecord::setColor,
                         XoCmColor::ofIndex(color));
        } else {
            for (const auto& [keyword, get, set, value] : kLayerSwitches)
                if (option == keyword)
                    changeLayers(names, get, set, value);
        }
        database().journal()->noteProgress();
    }
}

void goToModelSpace() {
    const Volo::ErrorStatus status = enterModelSpace();
    if (status == Volo::ErrorStatus::NotApplicable)
        xoutReportFailure(L"\nMSPACE needs a layout sheet with a viewport. SETVAR TILEMODE 0 turns to the sheet.");
    else
        xoedReport(status);
}

void goToPaperSpace() {
    if (database().spaces().current() == XoDbSpaces::Sheet)
        return xoutPrint(L"\nThe sheet is current already.");
    const Volo::ErrorStatus status = enterPaperSpace();
    if (status == Volo::ErrorStatus::NotApplicable)
        xoutReportFailure(L"\nPSPACE only returns from a viewport to its layout sheet.");
    else
        xoedReport(status);
}

// Keeps the pickfirst set and the grip set.
constexpr int kQuiet = XoEdCommandFlag::UsePickfirst | XoEdCommandFlag::Redraw;

constexpr XoEdHostCommand kViewCommands[] = {
    {L"ZOOM", kQuiet | XoEdCommandFlag::Transparent, &zoom},
    {L"UCS", XoEdCommandFlag::Modal, &changeUcs},
    {L"MSPACE", XoEdCommandFlag::Modal, &goToModelSpace},
    {L"PSPACE", XoEdCommandFlag::Modal, &goToPaperSpace},
    {L"REGENALL", kQuiet, &regenerate},
    {L"SETVAR", kQuiet | XoEdCommandFlag::Transparent, &setVariable},
    {L"LAYER", XoEdCommandFlag::Modal, &layers},
    {L"CLASSICLAYER", XoEdCommandFlag::Modal, &layers},
    {L"AUDIT", XoEdCommandFlag::Modal, &audit},
    {L"PURGE", XoEdCommandFlag::Modal, &purge},
    {L"PLOT", XoEdCommandFlag::Modal, &plot},
};

}  // namespace

constinit const XoEdHostCommands xoedViewCommands = kViewCommands;
