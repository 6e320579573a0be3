// The interfaces that other modules of the family can register with the style registry. They own what they register,
// and must remove it before they delete it. Only functions that this library calls are declared here.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class CBitmap;
class XoDbObject;
class XoRxClass;
class ZelDictionaryDataProvider;
class ZelStylePreviewParameter;

class IZelStructuralMemberStyleHelper {
public:
    // Returns Ok if the object is a member of that type: "Beam", "Brace" or "Column".
    virtual Volo::ErrorStatus checkMember(const XoDbObject& object, const wchar_t* memberType) = 0;

protected:
    ~IZelStructuralMemberStyleHelper() = default;
};

// Styles of the building systems.
class IVunStyleHelper {
public:
    virtual Volo::ErrorStatus validateStyle(int32_t electricalSystem, XoDbObjectId style, const wchar_t* name) = 0;
    virtual Volo::ErrorStatus getSystemId(const XoDbObject& object, XoDbObjectId& system) = 0;
    virtual Volo::ErrorStatus setSystemId(XoDbObject& object, XoDbObjectId system) = 0;
    virtual int32_t systemKind(const XoDbObject& object) = 0;

protected:
    ~IVunStyleHelper() = default;
};

class IZelStyleInternalUtil {
public:
    virtual Volo::ErrorStatus getPreviewImage(XoDbObjectId style, const ZelStylePreviewParameter& wanted,
                                              CBitmap*& image) = 0;  // the caller owns the image
    virtual Volo::ErrorStatus showContentLibraryDialog(XoRxClass* styleClass, const wchar_t* libraryKey,
                                                       ZelRmCStringArray& files) = 0;

protected:
    ~IZelStyleInternalUtil() = default;
};

// This library only passes these two from one module to another.
class IZelStyleImportPalette {
protected:
    ~IZelStyleImportPalette() = default;
};
class IZelStyleImportCommnadExtension {
protected:
    ~IZelStyleImportCommnadExtension() = default;
};

class IZelDiStyleLibraryManager {
public:
    // Returns a provider for one kind of styles in a file, or null if the file is no library.
    virtual ZelDictionaryDataProvider* dataProvider(const wchar_t* path, const wchar_t* contextKey, bool create) = 0;

protected:
    ~IZelDiStyleLibraryManager() = default;
};

class ZelContentLibraryManagerReactor {
public:
    virtual void contentLibraryChanged(const wchar_t* /*styleClassName*/) {}

protected:
    ZelContentLibraryManagerReactor() = default;
    ~ZelContentLibraryManagerReactor() = default;
};
class IZelContentLibraryManager {
public:
    virtual Volo::ErrorStatus getFiles(const wchar_t* styleClassName, ZelRmCStringArray& paths) = 0;
    virtual void addReactor(ZelContentLibraryManagerReactor* reactor) = 0;
    virtual void removeReactor(ZelContentLibraryManagerReactor* reactor) = 0;

protected:
    ~IZelContentLibraryManager() = default;
};
