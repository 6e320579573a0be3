#pragma once

#include <optional>

#include "system/text/Text.h"
#include "system/windows/Images.h"

// A file's path in parts, and what the user sees of the file's type. The parts joined are the path again:
//
//   C:\plans\house.dwg  =  "C:" + "\plans\" + "house" + ".dwg"
class ZelFileName {
public:
    enum SpecialPath {
        ProgramFile = 1,
        ProgramFolder,
        WindowsFolder,
        SystemFolder,
        TemporaryFolder,
        Desktop,
        Favorites,
        NewTemporaryFile,  // a name that is free; no file is made
    };

    // A path that isn't absolute is looked for as the host does it, and kept as it is when nothing is found. Asking for
    // the same path again, in whatever case, gives the last answer without a look.
    explicit ZelFileName(const ZelRmCString& path);
    explicit ZelFileName(SpecialPath kind);
    virtual ~ZelFileName() = default;
    ZelFileName(const ZelFileName&) = default;
    ZelFileName& operator=(const ZelFileName&) = default;

    void setPath(const ZelRmCString& path);
    void setSpecialPath(SpecialPath kind);  // another number changes nothing
    // As the user's settings name it ("Desktop"); an unknown one changes nothing.
    void shellFolder(const wchar_t* name);
    void setFileName(const ZelRmCString& name);        // with its extension; the folder stays
    void setExtension(const ZelRmCString& extension);  // with or without its dot

    const ZelRmCString& drive() const { return m_drive; }
    const ZelRmCString& folder() const { return m_folder; }  // without the drive, with its last separator
    const ZelRmCString& baseName() const { return m_baseName; }
    const ZelRmCString& extension() const { return m_extension; }  // with its dot
    ZelRmCString fullPath() const { return pathWithoutExtension() + m_extension; }
    ZelRmCString pathWithoutExtension() const { return m_drive + m_folder + m_baseName; }
    ZelRmCString fileName() const { return m_baseName + m_extension; }
    bool exists() const;

    // Read once for an object: setPath afterwards doesn't change them.
    ZelRmCString typeName();    // "Morvane Drawing"; "XYZ file" for an unknown type
    ZelRmCString serverPath();  // the program that serves such files; empty for most
    const XoIcon* icon();       // null without one; stays the object's

    // Each answer may be left out. Only the last dot of the name begins an extension.
    static ZelRmCString splitFolder(const ZelRmCString& path, ZelRmCString* folder);  // answers the name
    static void splitExtension(const ZelRmCString& path, ZelRmCString* folder, ZelRmCString* baseName,
                               ZelRmCString* extension);

private:
    void loadFileInfo();
    void loadRegisteredType();

    ZelRmCString m_drive, m_folder, m_baseName, m_extension;
    ZelRmCString m_typeName, m_serverPath;
    std::optional<XoIcon> m_icon;
    bool m_isInfoLoaded = false;
};
