/*
 * Drives a sheet with a point and an angle field, which builds a block reference in memory,
 * previews it at the cursor and adds it to the drawing with its attributes. onBegin creates the
 * reference from the values set so far and picks the first field. During the drag, fieldDraw
 * alters just the preview, while onValue stores each accepted value. commit then puts the stored
 * values back into the reference and appends it. The block and the preset values must be set
 * before onBegin, which copies them into the reference.
 */
#include "ui/prompts/create/PromptBlockReference.h"

#include "base/data/Access.h"
#include "base/display/StreamVolo.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/input/CommandInput.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kAskPoint = 11938, kAskRotation = 11939;

void addScale(XoDbEntity& entity, XoDbObjectId scale) {
    XoDbObjectContextPE().addContext(&entity, scale);
}

double factorOf(XoDbObjectId scaleId) {  // the ratio of paper units to drawing units; 0 if there is no such scale
    const XoDbOpened<XoDbAnnotationScale> scale(scaleId);
    return scale ? scale->scale() : 0;
}

// The command finds the reference by its entity name, so the reference must be in the drawing and
// closed by then. If there is no name, the step is left out.
void fillInAttributes(XoDbObjectId reference) {
    XoDbEntityName name;
    if (xodbGetEntityName(name, reference) == ErrorStatus::Ok)
        xoedCommandS(XoRb::Text, L"_DDATTE", XoRb::EntityName, name, XoRb::None);
}

}  // namespace

// The plane is taken once, here, so later changes of the UCS or the elevation don't reach this
// prompt. The fields work in world coordinates, while m_insertionPoint is kept in the plane.
ZelUiPromptBlockReference::ZelUiPromptBlockReference(XoDbDatabase* database)
    : m_database(database ? database : xodbWorkingDatabase()),
      m_pointField(zelText(kAskPoint).c_str(), nullptr, this),
      m_angleField(zelText(kAskRotation).c_str(), nullptr, this) {
    Zelu::elevationMatrix(m_planeToWorld, m_database);
    addPrompt(&m_pointField, &m_angleField, nullptr);
    addPrompt(&m_angleField, &m_angleField, nullptr);
    m_pointField.setUserInputControls(XoEdJig::kBlankEnds | XoEdJig::k3d | XoEdJig::kEmptyAccepted);
    m_angleField.setUserInputControls(XoEdJig::kBlankEnds);
}

// Defined here because the unique_ptr needs the complete XoDbBlockReference to delete it, and the
// header only declares that class.
ZelUiPromptBlockReference::~ZelUiPromptBlockReference() = default;

void ZelUiPromptBlockReference::setBlockName(const wchar_t* name) {
    m_block = {};
    Zel::findRecord(XoDbBlockTableRecord::desc(), name, m_database, m_block);  // stays null on failure
}

// attributeFor looks tags up in upper case too, so "Number" and "NUMBER" are the same entry.
void ZelUiPromptBlockReference::addAttributeValue(const wchar_t* tag, const wchar_t* value) {
    m_attributeValues[ZelRmCString(xoUpper(tag))] = ZelRmCString(value);
}

void ZelUiPromptBlockReference::setAttributeRotation(double angle, bool isFixed) {
    m_attributeRotation = angle;
    m_hasFixedAttributeRotation = isFixed;
}

void ZelUiPromptBlockReference::setAnnotationScale(double ratio, const wchar_t* name, double paperUnits,
                                                   double drawingUnits) {
    m_scaleRatio = ratio;
    m_scaleName = ZelRmCString(name);
    m_paperUnits = paperUnits;
    m_drawingUnits = drawingUnits;
}

int ZelUiPromptBlockReference::onBegin() {
    if (m_block.isNull())
        return 0;
    m_reference = std::make_unique<XoDbBlockReference>();
    m_reference->setDatabaseDefaults(m_database);
    m_reference->setBlockTableRecord(m_block);
    m_reference->setPosition(m_insertionPoint);
    m_reference->setRotation(m_rotation);
    m_reference->setScaleFactors(m_scale);
    // This is the one call that may add a missing scale to the drawing; scaleAttributes later only
    // looks it up.
    if (m_reference->perScaleData()->isAnnotative())
        addScale(*m_reference, annotationScale(true));

    // A preset point with an asked rotation goes straight to the angle. If neither is asked, no
    // field follows that could lead to commit, so it is called here.
    if (m_asksInsertionPoint) {
        setNext(&m_pointField);
    } else if (m_asksRotation) {
        askRotationNext();
    } else {
        setNext(nullptr);
        if (!m_keepsUncommitted)
            commit();
    }
    return 1;
}

// Returns the annotation scale for the reference.
XoDbObjectId ZelUiPromptBlockReference::annotationScale(bool makeIfMissing) const {
    XoDbObjectContextCollection* const scales = xodbAnnotationScales(m_database);
    if (!scales)
        return {};
    if (m_scaleRatio == 0)
        return scales->current();
    // The two factors are inverse to each other, so a match multiplies to 1: for 1:50, 0.02 * 50 =
    // 1. The tolerance absorbs rounding. A scale that can't be opened counts as 0, which gives a
    // difference of 1 and no match.
    for (const XoDbObjectId id : scales->scales())
        if (std::abs(factorOf(id) * m_scaleRatio - 1) < 1e-9)
            return id;
    XoDbObjectId made;
    if (makeIfMissing)
        scales->add(m_scaleName.c_str(), m_paperUnits, m_drawingUnits, made);
    return made;
}

void ZelUiPromptBlockReference::askRotationNext() {
    // The stored point lies in the plane and has to be converted, since the field measures the
    // angle in world coordinates.
    m_angleField.setFixedBasePoint(m_planeToWorld * m_insertionPoint);
    setNext(&m_angleField);
}

// Changes only the preview. m_insertionPoint and m_rotation keep their values until onValue, so a
// drag that is given up leaves them as they were.
int ZelUiPromptBlockReference::fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream) {
    if (!m_reference)
        return 1;
    if (field == &m_pointField) {
        XoGePoint3d point;
        m_reference->setPosition(m_planeToWorld.inverse() * m_pointField.value(point));
    } else if (field == &m_angleField) {
        m_reference->setRotation(m_angleField.value());
    } else {
        return 0;
    }
    // The reference holds plane coordinates until commit, so it is lifted into the world just for
    // drawing. Without the pop, the transform would also apply to what is drawn next.
    stream.pushModelTransform(m_planeToWorld);
    stream.drawDrawable(m_reference.get());
    stream.popModelTransform();
    return 1;
}

// If both values are asked for, the point is stored and the angle field follows; the angle then
// ends the sheet and commits. If the rotation isn't asked for, the point already commits, with the
// preset m_rotation. The result is 1 even if commit fails.
int ZelUiPromptBlockReference::onValue(ZelUiPrompt* field) {
    if (field == &m_pointField) {
        XoGePoint3d point;
        m_insertionPoint = m_planeToWorld.inverse() * m_pointField.value(point);
        if (m_asksRotation) {
            askRotationNext();
            return 1;
        }
    } else if (field == &m_angleField) {
        m_rotation = m_angleField.value();
    } else {
        return 0;
    }
    setNext(nullptr);
    commit();
    return 1;
}

int ZelUiPromptBlockReference::onNone(ZelUiPrompt* field) {
    return field == &m_angleField ? commit() : 1;  // with the previously set rotation
}

// Works once for each onBegin, since success releases m_reference and a second call returns 0.
int ZelUiPromptBlockReference::commit() {
    if (!m_reference)
        return 0;
    if (!m_layer.isEmpty())
        m_reference->setLayer(m_layer.c_str());
    // The preview has changed these two.
    m_reference->setPosition(m_insertionPoint);
    m_reference->setRotation(m_rotation);
    if (m_isInUserCoordinates)
        m_reference->transformBy(m_planeToWorld);

    // Takes all entities of the block, as createAttributes skips those that aren't attribute
    // definitions. The deferred ones are removed so that they don't get two attributes.
    XoDbObjectIdArray definitions;
    Zel::blockEntityIds(m_block, definitions);
    for (const XoDbObjectId deferred : m_deferredDefinitions)
        definitions.remove(deferred);
    // The attributes are placed by the reference's blockTransform, so its position, rotation and
    // plane must be final here.
    createAttributes(*m_reference, definitions);
    if (const auto status = Zel::appendToCurrentSpace(m_reference.get(), true, m_database); status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        return 0;
    }
    // The drawing owns the reference now, so the unique_ptr must not delete it. It stays open for
    // the deferred attributes and is closed before the command and scaleAttributes need it.
    XoDbBlockReference* const placed = m_reference.release();
    m_newReference = placed->id();
    createAttributes(*placed, m_deferredDefinitions);
    placed->close();

    if (m_hasAttributes && m_editsAttributes)
        fillInAttributes(m_newReference);
    return scaleAttributes();
}

void ZelUiPromptBlockReference::createAttributes(XoDbBlockReference& reference, const XoDbObjectIdArray& definitions) {
    for (const XoDbObjectId id : definitions) {
        const XoDbOpened<XoDbAttributeDefinition> definition(id);
        if (!definition || definition->isConstant())
            continue;
        m_hasAttributes = true;
        std::unique_ptr<XoDbAttribute> attribute = attributeFor(*definition, reference);
        XoDbObjectId made;
        if (reference.appendAttribute(attribute.get(), &made) != ErrorStatus::Ok)
            continue;
        // Ownership passes only on success; a refused attribute is deleted and the loop goes on.
        // In a reference that is already in the drawing, the new attribute has an id to record and
        // must be closed.
        XoDbAttribute* const appended = attribute.release();
        if (reference.isPersistent()) {
            m_deferredAttributes.append(made);
            appended->close();
        }
    }
}

// A fixed rotation ignores that of the reference: with 0 in the definition, m_attributeRotation
// 0.5 and m_rotation 1, the angle in the plane is 0.5. Otherwise it is readableAngle of 0 + 1
// under the chosen rule.
std::unique_ptr<XoDbAttribute> ZelUiPromptBlockReference::attributeFor(const XoDbAttributeDefinition& definition,
                                                                       const XoDbBlockReference& reference) const {
    auto attribute = std::make_unique<XoDbAttribute>();
    attribute->setAttributeFromBlock(&definition, reference.blockTransform());
    if (m_scaleRatio != 0 && reference.perScaleData()->isAnnotative()) {
        const XoDbObjectContextCollection* const scales = xodbAnnotationScales(m_database);
        if (const double current = scales ? factorOf(scales->current()) : 0; current != 0)
            attribute->setHeight(attribute->height() / (current * m_scaleRatio));
    }
    if (!m_attributeTextStyle.isNull())
        attribute->setTextStyle(m_attributeTextStyle);
    const auto value = m_attributeValues.find(ZelRmCString(xoUpper(definition.tag())));
    if (!m_attributeText.isEmpty())
        attribute->setTextString(m_attributeText.c_str());
    else if (value != m_attributeValues.end())
        attribute->setTextString(value->second.c_str());

    // The reference has already been transformed into the UCS plane, so its rotation includes that of the plane.
    const double inPlane = m_hasFixedAttributeRotation
                               ? definition.rotation() + m_attributeRotation
                               : Zel::readableAngle(definition.rotation() + m_rotation, m_attributeAngleRule);
    attribute->setRotation(inPlane - (m_isInUserCoordinates ? Zel::ucsAngle(m_database) : 0));
    return attribute;
}

// Adds the annotation scale of the reference to its attributes.
int ZelUiPromptBlockReference::scaleAttributes() const {
    // Opened anew because commit has closed it; by now it holds both the ordinary and the deferred
    // attributes.
    const XoDbOpened<XoDbBlockReference> reference(m_newReference);
    if (!reference)
        return 0;
    const XoDbObjectId scale = annotationScale(false);
    // For a ratio of 0, annotationScale returns the current scale, not null, so the ratio needs
    // its own test.
    if (m_scaleRatio != 0 && !scale.isNull() && reference->perScaleData()->isAnnotative())
        reference->forEachAttribute(XoDb::OpenMode::ForWrite,
                                    [&](XoDbAttribute& attribute) { addScale(attribute, scale); });
    return 1;
}
