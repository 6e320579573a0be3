// The style browser as the palette of another module sees it.
//
//   manager -> contexts (one for each kind of style) -> three sources -> files -> styles
//
//   ZelDiStyleContext* masks = ZelDiStyleManager::theManager().getContext(L"ZEL_MASKBLOCK_DEFS");
//   ZelDiStyleFile* file = masks->currentlyOpenedFiles().styleFiles().front();
//   masks->getAddingCommand()->execute(file->objectStyles().front()->styleId());
//
// Each class is a front that owns an implementation object. The caller owns only the commands; files and styles must
// not be kept across a change notification (StyleReactors.h).
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "styles/browser/StyleReactors.h"
#include "system/text/Text.h"

class CBitmap;
class XoDbEntity;
class XoDiCollection;
class XoRxClass;
class ZelDiImpStyle;
class ZelDiImpStyleBase;
class ZelDiImpStyleCommand;
class ZelDiImpStyleContext;
class ZelDiImpStyleFile;
class ZelDiImpStyleSource;
class ZelStylePreviewParameter;

class ZelDiStyleBase {
public:
    virtual ~ZelDiStyleBase();
    XoRxClass* objectType() const;  // null for styles that no objects use
    XoRxClass* styleType() const;

protected:
    explicit ZelDiStyleBase(std::unique_ptr<ZelDiImpStyleBase> imp);
    std::unique_ptr<ZelDiImpStyleBase> m_imp;
};

class ZelDiStyle : public ZelDiStyleBase {
public:
    explicit ZelDiStyle(std::unique_ptr<ZelDiImpStyle> imp);
    ZelDiImpStyle& imp() const;

    const XoDbObjectId& styleId() const;  // null if the style's file cannot be read
    const wchar_t* name() const;
    const wchar_t* fullPath() const;
    const wchar_t* dictName() const;
    Volo::ErrorStatus getDisplayName(ZelRmCString& text) const;
    Volo::ErrorStatus getDescription(XoString& text) const;
};

class ZelDiStyleFile : public ZelDiStyleBase {
public:
    explicit ZelDiStyleFile(std::unique_ptr<ZelDiImpStyleFile> imp);
    ZelDiImpStyleFile& imp() const;

    const wchar_t* fullPath() const;
    const XoArray<ZelDiStyle*>& objectStyles();  // loaded by the first call; empty if the file cannot be read
    void addReactor(ZelDiStyleFileReactor* reactor);
    void removeReactor(ZelDiStyleFileReactor* reactor);
};

class ZelDiStyleSource : public ZelDiStyleBase {
public:
    explicit ZelDiStyleSource(std::unique_ptr<ZelDiImpStyleSource> imp);
    ZelDiImpStyleSource& imp() const;

    const XoArray<ZelDiStyleFile*>& styleFiles() const;  // loaded by the first call after a change
    bool isAvailable() const;
    const wchar_t* displayName() const;
    void addReactor(ZelDiStyleSourceReactor* reactor) const;
    void removeReactor(ZelDiStyleSourceReactor* reactor) const;
};

// The ids are those of styles in any drawing. See StyleCommand.h and its neighbours for the statuses.
class ZelDiStyleCommand {
public:
    explicit ZelDiStyleCommand(std::unique_ptr<ZelDiImpStyleCommand> imp);
    virtual ~ZelDiStyleCommand();

    Volo::ErrorStatus execute(XoDbObjectId style);
    Volo::ErrorStatus execute(const XoDbObjectIdArray& styles);  // only importing takes several

private:
    std::unique_ptr<ZelDiImpStyleCommand> m_imp;
};

class ZelDiStyleContext : public ZelDiStyleBase {
public:
    explicit ZelDiStyleContext(std::unique_ptr<ZelDiImpStyleContext> imp);
    ZelDiImpStyleContext& imp() const;

    const wchar_t* getContextKey() const;
    const wchar_t* getStyleDictName() const;
    const wchar_t* displayTypeName() const;
    const wchar_t* category();
    int32_t categoryOrder() const;
    const wchar_t* stylePropertyName() const;
    bool isApplicable(XoDbObjectId object) const;
    bool allowAddingObject() const;
    Volo::ErrorStatus validateStyle(XoDbObjectId style, const wchar_t* name) const;  // Ok if the style is listed

    std::unique_ptr<ZelDiStyleCommand> getAddingCommand();  // null if nothing can be added
    std::unique_ptr<ZelDiStyleCommand> getApplyingCommand();
    std::unique_ptr<ZelDiStyleCommand> getImportingCommand();

    // The styles of the working drawing; null while no drawing is open. After the first call the opened-files source
    // follows the active document.
    XoDiCollection* effectiveStyles();
    const ZelDiStyleSource& contentLibraryFiles();
    const ZelDiStyleSource& projectStandardFiles();
    const ZelDiStyleSource& currentlyOpenedFiles();
    Volo::ErrorStatus showContentLibraryDialog(ZelRmCStringArray& paths);

    void addReactor(ZelDiStyleContextReactor* reactor);
    void removeReactor(ZelDiStyleContextReactor* reactor);
};

class ZelDiStyleManager {
public:
    static ZelDiStyleManager& theManager();

    // The first lookup fixes the set of contexts until the library is unloaded. All return null if nothing matches.
    ZelDiStyleContext* getContext(const wchar_t* contextKey);
    ZelDiStyleContext* getContext(const XoRxClass* objectOrStyleClass, const XoDbEntity* entity);
    ZelDiStyleContext* workingContext();                                      // of the object that is being created
    Volo::ErrorStatus getAllContexts(XoArray<ZelDiStyleContext*>& contexts);  // in the order of their keys

    XoRxClass* getObjectClass(const XoRxClass* styleClass) const;
    // Returns ServiceNotRegistered if no module makes previews. The caller owns the image.
    Volo::ErrorStatus getPreviewImage(XoDbObjectId style, const ZelStylePreviewParameter& wanted, CBitmap*& image);

    void addReactor(ZelDiStyleContextManagerReactor* reactor);
    void removeReactor(ZelDiStyleContextManagerReactor* reactor);
};
