// Places a reference to a block, which follows the cursor: asks for its insertion point, then for its rotation.
//
//   ZelUiPromptBlockReference prompt;
//   prompt.setBlockName(L"Door");
//   prompt.addAttributeValue(L"NUMBER", L"101");
//   prompt.run();
//   use(prompt.newReferenceId());       // null when nothing was placed
#pragma once

#include <map>

#include "ui/prompts/jigs/DynamicPrompts.h"
#include "ui/prompts/jigs/Sheet.h"

class XoDbAttribute;
class XoDbAttributeDefinition;
class XoDbBlockReference;

class ZelUiPromptBlockReference : public ZelUiPromptSheet {
public:
    explicit ZelUiPromptBlockReference(XoDbDatabase* database = nullptr);  // null: the working drawing
    ~ZelUiPromptBlockReference() override;

    void setBlockId(XoDbObjectId block) { m_block = block; }  // without a block nothing is placed
    void setBlockName(const wchar_t* name);                   // an unknown one: none
    void setLayerName(const wchar_t* layer) { m_layer = layer; }

    void setInsertionPointMessage(const wchar_t* message) { m_pointField.setMessage(message); }
    void setRotationMessage(const wchar_t* message) { m_angleField.setMessage(message); }
    // What isn't asked keeps the value that is set. When nothing is asked the reference is only placed with
    // setKeepUncommitted(false).
    void setAskInsertionPoint(bool ask) { m_asksInsertionPoint = ask; }
    void setAskRotation(bool ask) { m_asksRotation = ask; }
    void setKeepUncommitted(bool keep) { m_keepsUncommitted = keep; }
    // In the plane of the user's system at the current elevation.
    void setInsertionPoint(const XoGePoint3d& point) { m_insertionPoint = point; }
    void setRotation(double rotation) { m_rotation = rotation; }
    void setScale(const XoGeScale3d& scale) { m_scale = scale; }
    void setPlacementInUserCoordinates(bool on) { m_isInUserCoordinates = on; }  // off: that plane is the world's

    // --- Attributes: one for each definition that isn't constant. Its text is that of all, else that of its tag, else
    // the definition's. ---
    void addAttributeValue(const wchar_t* tag, const wchar_t* value);  // replaces an earlier one
    void setAttributeText(const wchar_t* text) { m_attributeText = text; }
    void setAttributeTextStyle(XoDbObjectId style) { m_attributeTextStyle = style; }
    void setAttributeAngleRule(int rule) { m_attributeAngleRule = rule; }  // of Zel::readableAngle
    void setAttributeRotation(double angle, bool isFixed);                 // fixed: whatever the reference's rotation
    void setEditAttributes(bool edit) { m_editsAttributes = edit; }        // the user fills them in afterwards
    // These get their attributes only once the reference is in the drawing.
    void deferAttributes(const XoDbObjectIdArray& definitions) { m_deferredDefinitions = definitions; }
    const XoDbObjectIdArray& deferredAttributes() const { return m_deferredAttributes; }

    // Of annotative blocks: drawing units for one on paper, 0 for the current scale. A missing scale is made with the
    // name and the units.
    void setAnnotationScale(double ratio, const wchar_t* name, double paperUnits, double drawingUnits);

    const XoGePoint3d& insertionPoint() const { return m_insertionPoint; }
    const XoGeScale3d& scale() const { return m_scale; }
    double rotation() const { return m_rotation; }
    XoDbObjectId newReferenceId() const { return m_newReference; }

    int fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream) override;
    int onBegin() override;
    int onValue(ZelUiPrompt* field) override;
    int onNone(ZelUiPrompt* field) override;
    int onKeyword(ZelUiPrompt*) override { return 1; }

private:
    void askRotationNext();
    int commit();
    void createAttributes(XoDbBlockReference& reference, const XoDbObjectIdArray& definitions);
    std::unique_ptr<XoDbAttribute> attributeFor(const XoDbAttributeDefinition& definition,
                                                const XoDbBlockReference& reference) const;
    XoDbObjectId annotationScale(bool makeIfMissing) const;
    int scaleAttributes() const;

    XoDbDatabase* m_database;
    XoGeMatrix3d m_planeToWorld;
    ZelUiPromptPointDynamic m_pointField;
    ZelUiPromptAngleDynamic m_angleField;
    bool m_asksInsertionPoint = true, m_asksRotation = true, m_keepsUncommitted = true, m_isInUserCoordinates = true;
    bool m_editsAttributes = true, m_hasFixedAttributeRotation = false, m_hasAttributes = false;
    int m_attributeAngleRule = 0;
    double m_rotation = 0, m_attributeRotation = 0;
    XoGePoint3d m_insertionPoint;
    XoGeScale3d m_scale;
    ZelRmCString m_layer, m_attributeText, m_scaleName;
    double m_scaleRatio = 0, m_paperUnits = 1, m_drawingUnits = 1;
    XoDbObjectId m_block, m_newReference, m_attributeTextStyle;
    std::map<ZelRmCString, ZelRmCString> m_attributeValues;  // by tag in upper case
    XoDbObjectIdArray m_deferredDefinitions, m_deferredAttributes;
    std::unique_ptr<XoDbBlockReference> m_reference;  // until the drawing has it
};
