/*
 * Turns lines and arcs drawn by picked objects into elements of a product entity and erases the
 * originals on request. Both public conversions run through `convert`, which first asks its
 * questions, then has the curves flattened into one plane and hands them to the entity. A new
 * entity takes its plane from the linework and is moved there before it joins the drawing. An
 * existing one keeps its plane and is closed during the questions, then reopened for writing.
 * Erasing comes last, so earlier failures leave the originals alone.
 */
#include "ui/prompts/utilities/ConvertLinework.h"

#include <array>

#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/data/ObjectPtr.h"
#include "base/display/CollectingStreams.h"
#include "base/entity/DbEntity.h"
#include "base/entity/LineworkElements.h"
#include "base/geometry/Constants.h"
#include "base/session/Session.h"
#include "base/units/Units.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Leader.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/view/Highlight.h"

using Volo::ErrorStatus;

namespace {

constexpr wchar_t kTexts[] = L"ZelBase80";
constexpr int32_t kNoLabelsName = 13501, kLabelDistance = 13502, kSelectLinework = 13504, kEraseLinework = 13505,
                  kNoPlane = 13506, kNoLinework = 13507;
constexpr double kInches = 48, kMillimetres = 1200;  // the default distance from a line to its label
constexpr double kNoLabels = -1;

// ---- geometry ----

using Curves = std::vector<std::unique_ptr<XoGeCurve3d>>;

// The result only borrows the curves, so their owner must outlive it. The cast relies on the kind
// having been compared first.
template <class Curve>
std::vector<const Curve*> curvesOfKind(const Curves& curves, XoGeCurveKind kind) {
    std::vector<const Curve*> found;
    for (const auto& curve : curves)
        if (curve->kind() == kind)
            found.push_back(static_cast<const Curve*>(curve.get()));
    return found;
}

using Segments = std::vector<const XoGeLineSeg3d*>;
using Arcs = std::vector<const XoGeCircArc3d*>;

// Two points on the X axis, and a third one that is not on it.
using PlanePoints = std::array<XoGePoint3d, 3>;

// The first segment of sufficient length becomes the axis, and a later one that is not parallel
// supplies the third point. With (0,0,0)-(4,0,0) and then (4,0,0)-(4,2,0), that point is about
// (4,0.64,0). Parallel segments are passed over even if they lie apart. Arcs are tried only if the
// segments give no plane.
std::optional<PlanePoints> planePoints(const Segments& segments, const Arcs& arcs) {
    std::optional<XoGeLineSeg3d> axis;
    // Reads the axis, so it may be called only once that is set.
    const auto isBeside = [&axis](const XoGePoint3d& point) {
        return !XoGeLine3d(axis->startPoint(), axis->endPoint()).isOn(point);
    };
    for (const XoGeLineSeg3d* segment : segments) {
        if (segment->length() <= ZelGe::smallLength)
            continue;
        // An odd fraction, so that the point is hardly ever on the axis.
        const XoGePoint3d third = segment->evalPoint(1 / 3.13);
        if (!axis)
            axis = *segment;
        else if (!segment->isParallelTo(*axis) && isBeside(third))
            return PlanePoints{axis->startPoint(), axis->endPoint(), third};
    }
    for (const XoGeCircArc3d* arc : arcs) {
        const double from = arc->startAng(), to = arc->endAng(), middle = (from + to) / 2;
        // The first three can be on one line, through the centre.
        std::vector<double> places{from, to, middle, (from + middle) / 2};
        // Without a usable segment, a chord of the first arc serves as the axis. It runs to the
        // middle because the end of a full circle is its start again.
        if (!axis) {
            axis.emplace(arc->startPoint(), arc->evalPoint(middle));
            places = {from + (from + to) / 3, to, (from + middle) / 2};
        }
        // On a full circle from 0 to 2π that starts on an axis through its centre, the places 0,
        // 2π and π all fail, and π/2 succeeds.
        for (const double place : places)
            if (const XoGePoint3d third = arc->evalPoint(place); isBeside(third))
                return PlanePoints{axis->startPoint(), axis->endPoint(), third};
    }
    return {};
}

// Needs a third point off the axis; otherwise, the cross product has no direction. Reversing X and
// Z together leaves Y as it was. For (0,0,0), (4,0,0), (4,-2,0), Z first points down; after the
// reversal, X is (-1,0,0), Z is (0,0,1) and Y is still (0,1,0). The tolerance keeps rounding noise
// from reversing the axes of a vertical plane.
XoGeMatrix3d planeToWorld(const PlanePoints& points) {
    XoGeVector3d x = (points[1] - points[0]).normal(), z = x.crossProduct(points[2] - points[0]).normal();
    if (z.z < -XoGeContext::gTol.equalVector) {
        x = -x;
        z = -z;
    }
    return XoGeMatrix3d().setCoordSystem(points[0], x, x.crossProduct(z), z);
}

// Adds an arc, unless its projection into the plane is only a point or a line.
void addArc(const XoGeCircArc3d& arc, double from, double to, const XoGeMatrix3d& worldToPlane,
            std::vector<std::unique_ptr<XoGeCurve2d>>& curves) {
    const auto inPlane = [&](double place) { return (worldToPlane * arc.evalPoint(place)).convert2d(); };
    // Built from three projected points instead of centre and angles, so the result doesn't depend
    // on which way angles run in the left-handed plane.
    auto made = std::make_unique<XoGeCircArc2d>(inPlane(from), inPlane((from + to) / 2), inPlane(to));
    if (made->isValid())
        curves.push_back(std::move(made));
}

// ---- questions ----

// Texts, hatches and walls also draw lines, but nobody who selects "all" wants them taken apart and erased.
bool isLinework(XoDbObjectId id) {
    const XoDbOpened<XoDbCurve> curve(id);
    // Product entities decide for themselves. Any other object must open as a curve, must not be a
    // leader and must be able to tell its length.
    if (const auto* const product = xoCast<ZelDbEntity>(curve.get()))
        return product->supportsLinework();
    double length = 0;
    return curve && !curve->isKindOf(XoDbLeader::desc()) && curve->length(length) == ErrorStatus::Ok;
}

// Returns an empty list if the user cancels. Reports the objects that are left out.
XoDbObjectIdArray askForLinework(XoDbObjectId receiver) {
    const ZelHighlight shown(receiver);
    ZelUiPrEntitySet prompt(Zel::loadText(kTexts, kSelectLinework));
    prompt.addAllowedClass(XoDbEntity::desc());
    prompt.setRejectLocked(true);
    if (prompt.go() != PromptResult::Value)
        return {};
    XoDbObjectIdArray picked = prompt.selectedIds();
    picked.remove(receiver);  // otherwise, it could be erased with the linework
    const int skipped = static_cast<int>(std::erase_if(picked, [](XoDbObjectId id) { return !isLinework(id); }));
    // If 2 of 5 picked objects are unsuitable, this is only a message and the other 3 are used. If
    // none is left, it is a failure, and the empty list ends the conversion as a cancel would. The
    // receiver is removed before the count and is not reported.
    if (skipped > 0 && picked.isEmpty())
        Zel::printFailure(kTexts, kNoLinework, skipped);
    else if (skipped > 0)
        Zel::printMessage(kTexts, kNoLinework, skipped);
    return picked;
}

bool askForLabels(double& distance) {
    const int result = Zelu::promptLabelDistance(kInches, kMillimetres, distance);
    // The keyword for no labels is a valid answer and gives -1 with true. A cancel also sets -1
    // but returns false.
    if (result != PromptResult::Value)
        distance = kNoLabels;
    return result != PromptResult::Cancelled;
}

// ---- the conversion ----

void addElements(ZelDbEntity& entity, const std::vector<std::unique_ptr<XoGeCurve2d>>& curves,
                 std::vector<int32_t>* keys) {
    // The reference cast would throw for an entity without this interface; `convert` has already
    // ruled that out.
    auto& receiver = dynamic_cast<ZelLineworkElements&>(entity);
    for (const auto& curve : curves) {
        const int32_t key = receiver.addElement(*curve);
        if (keys)
            keys->push_back(key);
    }
    // Called once after the loop rather than for each element.
    receiver.updateElements();
}

ErrorStatus convert(ZelDbEntity* taken, XoDbObjectId& id, double* labelDistance, std::vector<int32_t>* keys) {
    ZelObjExPtr<ZelDbEntity> entity;
    // Attached before the class is checked, so that the entity is also released on that early
    // return.
    entity.attach(taken);
    if (!dynamic_cast<ZelLineworkElements*>(taken))
        return ErrorStatus::WrongClass;
    // These values are read now because an existing entity is closed before the questions and
    // can't be asked later.
    const bool isNew = !entity->isPersistent();
    const XoDbObjectId receiver = entity->id();
    XoGeMatrix3d worldToPlane = entity->worldToLocal();
    if (!isNew)
        entity.close();

    const XoDbObjectIdArray linework = askForLinework(receiver);
    bool erases = false;
    // The questions stop at the first one that is not answered, and up to here nothing has been
    // changed.
    if (linework.isEmpty() || (labelDistance && !askForLabels(*labelDistance)) ||
        Zelu::getYesNo(Zel::loadText(kTexts, kEraseLinework).c_str(), erases, false) != PromptResult::Value)
        return ErrorStatus::InvalidInput;

    std::vector<std::unique_ptr<XoGeCurve2d>> curves;
    // For a new entity, the matrix is replaced by one derived from the linework; for an existing
    // one, its own matrix is used as it is.
    ErrorStatus status = Zelu::collectPlanarCurves(linework, curves, worldToPlane, isNew);
    if (status == ErrorStatus::Ok && !isNew)
        status = entity.open(receiver, XoDb::OpenMode::ForWrite);
    if (status != ErrorStatus::Ok)
        return status;
    addElements(*entity, curves, keys);
    if (isNew) {
        // The elements are in plane coordinates, so the inverse matrix brings the entity to where
        // the linework was drawn.
        entity->transformBy(worldToPlane.inverse());
        status = Zel::appendToCurrentSpace(entity.get(), true);
        if (status != ErrorStatus::Ok)
            return status;
        id = entity->id();
        if (erases)
            xodbTakePlaceInEdits({id}, linework);
    }
    entity.close();

    // Objects that can't be opened for writing are skipped, and the result is still Ok, since the
    // elements have already been added.
    for (const XoDbObjectId one : linework)
        if (erases)
            if (const XoDbOpened<XoDbEntity> picked(one, XoDb::OpenMode::ForWrite); picked)
                picked->erase();
    return ErrorStatus::Ok;
}

}  // namespace

ErrorStatus Zelu::convertSelectedEntities(ZelDbEntity* entity, XoDbObjectId& id) {
    // The null pointers skip the question about labels and the collection of keys.
    return convert(entity, id, nullptr, nullptr);
}
ErrorStatus Zelu::convertSelectedEntities(ZelDbEntity* entity, XoDbObjectId& id, double& labelDistance,
                                          std::vector<int32_t>& elements) {
    return convert(entity, id, &labelDistance, &elements);
}

ErrorStatus Zelu::collectPlanarCurves(const XoDbObjectIdArray& ids, std::vector<std::unique_ptr<XoGeCurve2d>>& curves,
                                      XoGeMatrix3d& worldToPlane, bool findsPlane) {
    XoDbDatabase* const database = xodbWorkingDatabase();
    if (!zelBaseDatabaseData(zelBaseSession(), database))
        return ErrorStatus::InvalidInput;
    ZelStreamCurves stream(database);
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            stream.streamEntity(entity.get());
    // These are pointers into the stream, which therefore has to live to the end of the function.
    // Curves of other kinds are ignored.
    const auto segments = curvesOfKind<XoGeLineSeg3d>(stream.curves(), XoGeCurveKind::lineSeg);
    const auto arcs = curvesOfKind<XoGeCircArc3d>(stream.curves(), XoGeCurveKind::circArc);
    if (findsPlane) {
        // Without a plane, the function returns before it touches the matrix or the list of
        // curves.
        const std::optional<PlanePoints> points = planePoints(segments, arcs);
        if (!points) {
            Zel::printFailure(kTexts, kNoPlane);
            return ErrorStatus::InvalidInput;
        }
        worldToPlane = planeToWorld(*points).inverse();
    }

    for (const XoGeLineSeg3d* segment : segments) {
        const XoGePoint2d start = (worldToPlane * segment->startPoint()).convert2d();
        const XoGePoint2d end = (worldToPlane * segment->endPoint()).convert2d();
        // Lines that are off the plane are projected onto it, so one that is perpendicular to it
        // shrinks to a point and is left out.
        if (!start.isEqualTo(end))
            curves.push_back(std::make_unique<XoGeLineSeg2d>(start, end));
    }
    const auto middleOf = [](const XoGeCircArc3d& arc) { return (arc.startAng() + arc.endAng()) / 2; };
    // A full circle has equal ends, which can't define an arc, so it is split at its middle. The
    // second halves follow after all other arcs: a circle A and an arc B give A1, B, A2. Keys
    // collected by `addElements` have this order too.
    for (const XoGeCircArc3d* arc : arcs)
        addArc(*arc, arc->startAng(), arc->isFullCircle() ? middleOf(*arc) : arc->endAng(), worldToPlane, curves);
    for (const XoGeCircArc3d* arc : arcs)
        if (arc->isFullCircle())
            addArc(*arc, middleOf(*arc), arc->endAng(), worldToPlane, curves);
    return ErrorStatus::Ok;
}

int Zelu::promptLabelDistance(double imperialDefault, double metricDefault, double& distance) {
    const double byDefault = Zel::RoundLength{imperialDefault, metricDefault}.in();
    ZelKeywordArray keywords(kTexts);
    keywords.addKeyword(kNoLabelsName, L"No labels");
    const ZelRmCString text = xoFormat(Zel::loadText(kTexts, kLabelDistance), keywords.displayList());
    ZelUiPromptDistDef prompt(text, keywords.initGetString(), PromptMode::Any, byDefault);
    const int result = prompt.run();
    // The caller's distance stays untouched unless one was entered.
    if (result == PromptResult::Value)
        distance = prompt.value;
    // Folds all remaining results into Cancelled, so `askForLabels` needs to tell only three cases
    // apart.
    return result == PromptResult::Value || result == PromptResult::Keyword ? result : int{PromptResult::Cancelled};
}
