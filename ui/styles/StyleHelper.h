// The registry of styles that all modules of the family share: what they plug in, the objects that are being created at
// the moment, who listens to the dictionaries of styles, and how to find these.
#pragma once

#include <map>
#include <memory>

#include "host/ap/Automation.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/styles/StyleDictReactor.h"
#include "ui/styles/StylePlugins.h"

class ZelDict;
class ZelStyleRegisterData;

// What the preview of a style shall show.
class ZelStylePreviewParameter {
public:
    // 2 top, 3 bottom, 4 left, 5 right, 6 front, 7 back, 8 to 11 from above over the corners south-west, south-east,
    // north-east and north-west; all else counts as top.
    int32_t viewKind = 0;
    XoGeVector3d getViewDirection() const;  // towards the viewer; not of unit length
};

// Hears of the objects that are being created; either may be null.
class ZelStyleHelperReactor {
public:
    ZelStyleHelperReactor() = default;
    virtual ~ZelStyleHelperReactor() = default;
    virtual void creatingObjectChanged(IVoloBaseObject2* /*previous*/, IVoloBaseObject2* /*current*/) {}
};

class ZelStyleHelper {
public:
    static ZelStyleHelper& theHelper();

    ZelStyleHelper() = default;
    ZelStyleHelper(const ZelStyleHelper&) = delete;
    ZelStyleHelper& operator=(const ZelStyleHelper&) = delete;

    // --- Plug-ins, null while none is registered. Setting another one over it is refused with AlreadyThere; null takes
    // it out. ---
    IZelStructuralMemberStyleHelper* structuralMemberStyleHelper() const { return m_structuralMemberStyleHelper; }
    IVunStyleHelper* wbxStyleHelper() const { return m_wbxStyleHelper; }
    IZelStyleInternalUtil* styleInternalUtil() const { return m_styleInternalUtil; }
    IZelStyleImportPalette* styleImportPalette() const { return m_styleImportPalette; }
    IZelStyleImportCommnadExtension* importCommandExtension() const { return m_importCommandExtension; }
    IZelDiStyleLibraryManager* styleLibraryManager() const { return m_styleLibraryManager; }
    IZelContentLibraryManager* contentLibraryManager() const { return m_contentLibraryManager; }
    Volo::ErrorStatus setStructuralMemberStyleHelper(IZelStructuralMemberStyleHelper* plugin);
    Volo::ErrorStatus setWbxStyleHelper(IVunStyleHelper* plugin);
    Volo::ErrorStatus setStyleInternalUtil(IZelStyleInternalUtil* plugin);
    Volo::ErrorStatus setStyleImportPalette(IZelStyleImportPalette* plugin);
    Volo::ErrorStatus setImportCommandExtension(IZelStyleImportCommnadExtension* plugin);
    Volo::ErrorStatus setStyleLibraryManager(IZelDiStyleLibraryManager* plugin);
    Volo::ErrorStatus setContentLibraryManager(IZelContentLibraryManager* plugin);

    // --- Objects being created, by their wrappers; the latest one counts. The registry holds a reference. ---
    IVoloBaseObject2* creatingObject() const;  // null when nothing is
    bool isCreatingObject(IVoloBaseObject2* object) const { return m_creatingObjects.contains(object); }
    Volo::ErrorStatus setCreatingObject(IVoloBaseObject2* object);     // NullHandle, AlreadyListed
    Volo::ErrorStatus removeCreatingObject(IVoloBaseObject2* object);  // NullHandle, NotListed
    // The listener added last hears first. They aren't owned.
    void addReactor(ZelStyleHelperReactor* reactor) { m_reactors.append(reactor); }
    void removeReactor(ZelStyleHelperReactor* reactor) { m_reactors.remove(reactor); }

    // --- Dictionaries of styles. Listeners hear of that of the drawing that was the working one when the first of
    // their class came; of nothing when it had no such dictionary yet. InvalidInput for null, NullObject without a
    // class. ---
    Volo::ErrorStatus addReactor(IZelStyleDictReactor* listener);
    Volo::ErrorStatus removeReactor(IZelStyleDictReactor* listener);  // NotListed
    ZelStyleDictReactor* dictReactorFor(const XoRxClass* styleClass) const;

    // By the class of the objects, of the styles or of the dictionary; null without one.
    ZelStyleRegisterData* findRegisterData(const XoRxClass* anyOfThem) const;
    // For the caller. Null for a class without styles; no drawing means the working one.
    ZelDict* openDictForClass(const XoRxClass* anyOfThem, XoDbDatabase* db = nullptr) const;
    bool isWBXStyleClass(const XoRxClass* styleClass) const;  // of the building systems

    // Root folders of the content libraries; a missing setting leaves the text as it was. Always Ok.
    Volo::ErrorStatus getPLVContentLibraryDirectory(XoString& folder) const;  // architecture
    Volo::ErrorStatus getWBXContentLibraryDirectory(XoString& folder) const;  // building systems

private:
    void tellCreatingObject(IVoloBaseObject2* previous, IVoloBaseObject2* current) const;

    IZelStructuralMemberStyleHelper* m_structuralMemberStyleHelper = nullptr;
    IVunStyleHelper* m_wbxStyleHelper = nullptr;
    IZelStyleInternalUtil* m_styleInternalUtil = nullptr;
    IZelStyleImportPalette* m_styleImportPalette = nullptr;
    IZelStyleImportCommnadExtension* m_importCommandExtension = nullptr;
    IZelDiStyleLibraryManager* m_styleLibraryManager = nullptr;
    IZelContentLibraryManager* m_contentLibraryManager = nullptr;

    XoArray<XoComPtr<IVoloBaseObject2>> m_creatingObjects;
    XoArray<ZelStyleHelperReactor*> m_reactors;
    std::map<const XoRxClass*, std::unique_ptr<ZelStyleDictReactor>> m_dictReactors;
};
