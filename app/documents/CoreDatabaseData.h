// This library's data for each drawing, including those without a document: its reactors on the drawing, and flags.
#pragma once

#include "app/subsystems/Blocks.h"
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
    static ZelDatabaseDataZelCore* of(XoDbDatabase* db);  // null for an unknown drawing, or without core services

    ZelDatabaseDataZelCore();
    ~ZelDatabaseDataZelCore() override;
    void init() override;

    // These can be null.
    ZelAnchorReactor* anchorReactor() const { return m_anchorReactor.get(); }
    ZelPsdAutoAttachObjectsRecorder* autoAttachRecorder() const { return m_autoAttachRecorder.get(); }
    ZelUiDatabaseCache* uiCache() const { return m_uiCache.get(); }
    XoZelUkLayerStandardsList* ukLayerStandardsList();  // read from the drawing on first use
    void reloadLayerStandards();

    bool initialOpenComplete = false, dxfInComplete = false;
    bool layerKeyStylesSeen = false;
    int64_t importedKeyFileTime = 0;  // of the last import of layer keys, which undo can have taken back
    // What was brought up to date last: the number of each drawing that this one shows, and how many edits in place had
    // been saved there.
    using Contents = std::set<std::pair<uint32_t, int>>;
    Contents upToDateContents;
    int savedEditsInPlace = 0;
    // The display configurations that newly attached references get when the command ends, by reference.
    std::map<XoDbObjectId, XoDbObjectId> pendingXrefDisplayConfigurations;

    // Watched objects are redrawn when a viewport gets another visual style. Both return InvalidInput for a null id.
    // Adding an object twice returns AlreadyListed; removing one that isn't watched returns Ok. `flag` is reserved.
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
