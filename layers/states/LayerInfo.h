// An entry of the shadow layer table: a layer state that also knows which layer of the drawing it edits. It is archived
// only as a copy of class CLayerStateInfo.
#pragma once

#include "layers/states/LayerStateInfo.h"

enum class ZelLayerCommit { Failed = -1, Done = 0, NeedsRegeneration = 1 };

class CLayerInfo : public CLayerStateInfo {
    XO_SERIAL(CLayerInfo)

public:
    explicit CLayerInfo(XoDbDatabase* database = nullptr) : CLayerStateInfo(database) {}
    CLayerInfo(XoDbDatabase* database, const XoDbLayerTableRecord& layer, ZelLayerShadowLayerTable* table);
    CLayerInfo(XoDbDatabase* database, const ZelRmCString& name, ZelLayerShadowLayerTable* table)
        : CLayerStateInfo(database, name, table), m_nameInDrawing(name) {}
    explicit CLayerInfo(const CLayerStateInfo& state) : CLayerStateInfo(state), m_nameInDrawing(state.name()) {}

    const ZelRmCString& nameInDrawing() const { return m_nameInDrawing; }
    bool isRenamed() const { return name() != m_nameInDrawing; }
    bool canBeRenamed() const;  // False for layer "0" and for the layers of external references.
    XoDbObjectId layerId() const { return m_layerId; }  // Null until the entry was captured or committed.
    // A commit always adds a new entry as another layer, even if the drawing has a layer called nameInDrawing().
    bool isNew() const { return m_isNew; }
    void setNew(bool isNew) { m_isNew = isNew; }

    // Drops all pending edits, including a rename.
    void recapture(const XoDbLayerTableRecord& layer);
    // Shows a message and returns false for an invalid name, for layer "0" and for the layers of external references. A
    // trailing delimiter is dropped, and the entry changes to another standard if the name does not fit its own.
    bool rename(const ZelRmCString& newName);
    // Takes the flags, as far as the rules for the current layer allow, the colour and the linetype.
    void assignState(const CLayerStateInfo& state);

    // These take the layer table open in either mode. The commit adds the layer if the drawing lacks it.
    ZelLayerCommit commitToLayerTable(XoDbSymbolTable& layers, const XoZelUkLayerStandardsList* list,
                                      ZelThawedLayers* thawed = nullptr);
    ZelLayerCommit addToLayerTable(XoDbSymbolTable& layers, const XoZelUkLayerStandardsList* list = nullptr);
    // Gives the drawing's layer an unused name, so that another layer can take its name before this entry is committed.
    bool moveLayerAside();

protected:
    XoDbObjectId layerToAnnotate() const override;

private:
    ZelLayerCommit writeInto(XoDbLayerTableRecord& layer, const XoZelUkLayerStandardsList* list,
                             ZelThawedLayers* thawed);
    Volo::ErrorStatus annotate(XoDbLayerTableRecord& layer, const XoZelUkLayerStandardsList* list) const;

    ZelRmCString m_nameInDrawing;
    XoDbObjectId m_layerId;
    bool m_isNew = false;
};
