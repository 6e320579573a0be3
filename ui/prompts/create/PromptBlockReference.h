// Called only by other modules.
// Places a reference to a block, which follows the cursor: asks for its insertion point, then for its rotation.
//
//   ZelUiPromptBlockReference prompt;
//   prompt.setBlockName(L"Door");
//   prompt.addAttributeValue(L"NUMBER", L"101");
//   prompt.run();
//   use(prompt.newReferenceId());       // null if nothing was placed
#pragma once

#include <map>

#include "ui/prompts/jigs/DynamicPrompts.h"
#include "ui/prompts/jigs/Sheet.h"

class XoDbAttribute;
class XoDbAttributeDefinition;
class XoDbBlockReference;

class ZelUiPromptBlockReference : public ZelUiPromptSheet {
public:
    explicit ZelUiPromptBlockReference(XoDbDatabase* database = nullptr);  // null means the working drawing
    ~ZelUiPromptBlockReference() override;

    void setBlockId(XoDbObjectId block) { m_block = block; }  // without a block, nothing is placed
    void setBlockName(const wchar_t* name);                   // an unknown name clears the block
    void setLayerName(const wchar_t* layer) { m_layer = layer; }

    void setInsertionPointMessage(const wchar_t* message) { m_pointField.setMessage(message); }
    void setRotationMessage(const wchar_t* message) { m_angleField.setMessage(message); }
    // Values that aren't asked for keep what was set. If nothing is asked, the reference is only placed after
    // setKeepUncommitted(false).
    void setAskInsertionPoint(bool ask) { m_asksInsertionPoint = ask; }
    void setAskRotation(bool ask) { m_asksRotation = ask; }
    void setKeepUncommitted(bool keep) { m_keepsUncommitted = keep; }
    // In the UCS plane at the current elevation.
    void setInsertionPoint(const XoGePoint3d& point) { m_insertionPoint = point; }
    void setRotation(double rotation) { m_rotation = rotation; }
    void setScale(const XoGeScale3d& scale) { m_scale = scale; }
    // If off, coordinates count from the world's XY plane.
    void setPlacementInUserCoordinates(bool on) { m_isInUserCoordinates = on; }

    // --- Attributes are created for all definitions that aren't constant. Their text is the common one, else the one
    // for their tag, else that of the definition. ---
    void addAttributeValue(const wchar_t* tag, const wchar_t* value);  // replaces an earlier value
    void setAttributeText(const wchar_t* text) { m_attributeText = text; }
    void setAttributeTextStyle(XoDbObjectId style) { m_attributeTextStyle = style; }
    void setAttributeAngleRule(int rule) { m_attributeAngleRule = rule; }  // one of Zel::readableAngle's rules
    void setAttributeRotation(double angle, bool isFixed);           // fixed: independent of the reference's rotation
    void setEditAttributes(bool edit) { m_editsAttributes = edit; }  // lets the user fill them in afterwards
    // The attributes of these definitions are only created after the reference was added to the drawing.
    void deferAttributes(const XoDbObjectIdArray& definitions) { m_deferredDefinitions = definitions; }
    const XoDbObjectIdArray& deferredAttributes() const { return m_deferredAttributes; }

    // For annotative blocks: the drawing units per paper unit, or 0 for the current scale. If there is no such scale,
    // one is added with this name and these units.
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
    std::unique_ptr<XoDbBlockReference> m_reference;  // until it is added to the drawing
};
