// The saved look of one layer: its flags, colour, linetype, lineweight and plot style, with the standard that its name
// follows and its description. The database and the shadow table are not owned.
#pragma once

#include "host/db/ObjectId.h"
#include "host/gi/Color.h"
#include "host/rx/ErrorStatus.h"
#include "layers/states/NodeState.h"
#include "system/text/Text.h"

class XoDbDatabase;
class XoDbLayerTableRecord;
class XoDbSymbolTable;
class XoZelUkLayerStandardsList;
class ZelLayerShadowLayerTable;
class ZelThawedLayers;

class CLayerStateInfo : public CObject {
    XO_SERIAL(CLayerStateInfo)

public:
    static constexpr int32_t kDefaultLineweight = -3;

    // A null database means the working one, and the table may be null. The state of the first constructor counts as
    // frozen in the current viewport.
    explicit CLayerStateInfo(XoDbDatabase* database = nullptr);
    CLayerStateInfo(XoDbDatabase* database, const XoDbLayerTableRecord& layer, ZelLayerShadowLayerTable* table);
    CLayerStateInfo(XoDbDatabase* database, const ZelRmCString& name, ZelLayerShadowLayerTable* table);
    CLayerStateInfo(const CLayerStateInfo&) = default;
    CLayerStateInfo& operator=(const CLayerStateInfo& other);  // Keeps this state's database.

    XoDbDatabase* database() const { return m_database; }
    void attach(XoDbDatabase* database, ZelLayerShadowLayerTable* table);

    // Reads everything but the freeze in the current viewport, which is cleared. If the shadow table has an entry of
    // that name, its description is kept.
    void captureFrom(const XoDbLayerTableRecord& layer);
    // Reads only the standard, and composes the description again unless it is set.
    void captureStandard(const XoDbLayerTableRecord& layer, const XoZelUkLayerStandardsList* list);
    // These write the look into a layer that is open in either mode, and return whether the drawing needs a
    // regeneration. They leave the name, the annotation and the viewports alone. Pass `thawed` when writing many
    // layers.
    bool applyTo(XoDbLayerTableRecord& layer, ZelThawedLayers* thawed = nullptr) const;
    bool applyToLayerTable(const XoDbSymbolTable& layers, ZelThawedLayers* thawed = nullptr) const;

    const ZelRmCString& name() const { return m_values.name; }
    void setName(const ZelRmCString& name);  // Also composes the description again, unless it is set.
    const ZelRmCString& standardName() const { return m_values.standardName; }
    // Composes the description again, and immediately records the standard and the description on the drawing's layer.
    void setStandardName(const ZelRmCString& standardName);

    const ZelRmCString& description() const { return m_values.description; }
    bool isDescriptionSet() const { return m_values.isDescriptionSet; }  // Whether it overrides the composed one.
    void setDescription(const ZelRmCString& text);
    void changeDescription(const ZelRmCString& text);  // Ignores an empty or unchanged text.

    const ZelRmCString& linetype() const { return m_values.linetype; }
    const ZelRmCString& linetypeDisplayName() const { return m_values.linetypeDisplayName; }
    void setLinetype(const ZelRmCString& name);  // Spells it as the drawing does.
    void fixLinetypeDisplayName();
    static Volo::ErrorStatus linetypeNameOf(XoDbObjectId linetype, ZelRmCString& name);
    // The file from which a missing linetype is loaded. Empty means the product's own.
    const ZelRmCString& linetypeFile() const { return m_values.linetypeFile; }
    void setLinetypeFile(const ZelRmCString& file) { m_values.linetypeFile = file; }

    XoCmColor color() const { return m_values.color; }
    void setColor(const XoCmColor& color) { m_values.color = color; }
    int32_t lineweight() const { return m_values.lineweight; }
    void setLineweight(int32_t lineweight) { m_values.lineweight = lineweight; }
    const ZelRmCString& plotStyleName() const { return m_values.plotStyleName; }
    void setPlotStyleName(const ZelRmCString& name) { m_values.plotStyleName = name; }

    const NodeState& flags() const { return m_values.flags; }
    void setState(ZelLayerFlag kind, uint32_t value) { m_values.flags.setState(kind, value); }
    void setVpFrozen(uint32_t value) { m_values.flags.setVpFrozen(value); }
    // The current layer can never be frozen. With `ask`, a message explains this, and the user has to confirm turning
    // it off. The value NodeState::kMixed stands for toggling.
    bool checkStateChange(ZelLayerFlag kind, uint32_t value, bool ask) const;
    bool canSetState(ZelLayerFlag kind, uint32_t value) const { return checkStateChange(kind, value != 0, false); }
    void setStateChecked(ZelLayerFlag kind, uint32_t value);

    bool isXrefDependent() const { return name().find(L'|') != std::wstring::npos; }
    bool isCurrentLayer() const { return name().equalsNoCase(currentLayerName()); }
    ZelRmCString currentLayerName() const;
    Volo::ErrorStatus setCurrentLayer(const ZelRmCString& layerName) const;

    void Serialize(CArchive& archive) override;

protected:
    // Reads the standard and the description as the layer records them, or as its name implies.
    void captureAnnotation(const XoDbLayerTableRecord& layer, const XoZelUkLayerStandardsList* list);
    const XoZelUkLayerStandardsList* tableStandards() const;
    // Returns the drawing's layer on which setStandardName records its change, or a null id.
    virtual XoDbObjectId layerToAnnotate() const;

private:
    struct Values {
        ZelRmCString name, linetype, linetypeFile, linetypeDisplayName, plotStyleName, standardName, description;
        XoCmColor color;
        int32_t lineweight = kDefaultLineweight;
        NodeState flags;
        bool isDescriptionSet = false;
    };

    void resetLook();
    void composeDescription(const XoZelUkLayerStandardsList* list);
    void takeDescriptionOfTableEntry();
    bool applyFlags(XoDbLayerTableRecord& layer, ZelThawedLayers& thawed) const;
    bool applyLinetype(XoDbLayerTableRecord& layer) const;
    void write(CArchive& archive);
    void read(CArchive& archive);

    Values m_values;
    ZelLayerShadowLayerTable* m_table = nullptr;
    XoDbDatabase* m_database;
};

namespace Zel {

// Only such drawings store the names of plot styles; the others plot by colour.
bool usesNamedPlotStyles(const XoDbDatabase* database);

}  // namespace Zel
