// What this library keeps for each drawing, also for one without a document: its reactors on the drawing, and marks.
#pragma once

#include "base/session/DatabaseData.h"

class XoZelUkLayerStandardsList;
class ZelAnchorReactor;
class ZelBlockRefDatabaseReactor;
class ZelPsdAutoAttachObjectsRecorder;
class ZelUiDatabaseCache;
class ZelVisualStyleReactor;

class ZelDatabaseDataZelCore : public ZelDatabaseData {
    XO_CLASS(ZelDatabaseDataZelCore)

public:
    static ZelDatabaseDataZelCore* of(XoDbDatabase* db);  // null without core services, or for an unknown drawing

    ZelDatabaseDataZelCore();
    ~ZelDatabaseDataZelCore() override;
    void init() override;

    // These may be null.
    ZelAnchorReactor* anchorReactor() const { return m_anchorReactor.get(); }
    ZelPsdAutoAttachObjectsRecorder* autoAttachRecorder() const { return m_autoAttachRecorder.get(); }
    ZelUiDatabaseCache* uiCache() const { return m_uiCache.get(); }
    XoZelUkLayerStandardsList* ukLayerStandardsList();  // read from the drawing when it is asked for first
    void reloadLayerStandards();

    bool initialOpenComplete = false, dxfInComplete = false;
    bool layerKeyStylesSeen = false;
    // Display configurations that new references get at the end of the command that attaches them.
    std::map<XoDbObjectId, XoDbObjectId> pendingXrefDisplayConfigurations;

    // Objects that are drawn anew, with the product's, when a viewport gets another visual style. The flag has no
    // effect. InvalidInput for a null id, AlreadyListed for one that is watched already; removing what isn't watched is
    // harmless.
    Volo::ErrorStatus addVisualStyleWatch(XoDbObjectId id, bool flag);
    Volo::ErrorStatus removeVisualStyleWatch(XoDbObjectId id);

private:
    std::shared_ptr<ZelAnchorReactor> m_anchorReactor;
    std::unique_ptr<ZelVisualStyleReactor> m_visualStyleReactor;
    std::shared_ptr<XoZelUkLayerStandardsList> m_layerStandards;
    std::unique_ptr<ZelUiDatabaseCache> m_uiCache;
    std::shared_ptr<ZelPsdAutoAttachObjectsRecorder> m_autoAttachRecorder;
    std::unique_ptr<ZelBlockRefDatabaseReactor> m_blockRefReactor;
};
