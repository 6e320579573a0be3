#pragma once

#include <optional>

#include "system/text/Text.h"
#include "system/windows/Images.h"

// A path split into its parts, and the type and icon of the file. Joining the parts gives the path:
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
        NewTemporaryFile,  // an unused name; the file is not created
    };

    // Searches the host's folders for a relative path, and keeps the path unchanged if the file isn't found. The result
    // of the last search is cached, ignoring case.
    explicit ZelFileName(const ZelRmCString& path);
    explicit ZelFileName(SpecialPath kind);
    virtual ~ZelFileName() = default;
    ZelFileName(const ZelFileName&) = default;
    ZelFileName& operator=(const ZelFileName&) = default;

    void setPath(const ZelRmCString& path);
    void setSpecialPath(SpecialPath kind);  // ignores unknown numbers
    // Sets the path to a folder listed in the user's settings, such as "Desktop". Ignores unknown names.
    void shellFolder(const wchar_t* name);
    void setFileName(const ZelRmCString& name);        // with its extension; keeps the folder
    void setExtension(const ZelRmCString& extension);  // with or without its dot

    const ZelRmCString& drive() const { return m_drive; }
    const ZelRmCString& folder() const { return m_folder; }  // without the drive, but with the last separator
    const ZelRmCString& baseName() const { return m_baseName; }
    const ZelRmCString& extension() const { return m_extension; }  // with its dot
    ZelRmCString fullPath() const { return pathWithoutExtension() + m_extension; }
    ZelRmCString pathWithoutExtension() const { return m_drive + m_folder + m_baseName; }
    ZelRmCString fileName() const { return m_baseName + m_extension; }
    bool exists() const;

    // These are read on first use; a later setPath doesn't change them.
    ZelRmCString typeName();    // "Morvane Drawing"; "XYZ file" for an unknown type
    ZelRmCString serverPath();  // the automation server for such files; mostly empty
    const XoIcon* icon();       // null if there is none; owned by this object

    // Output pointers can be null. The extension begins at the last dot of the name.
    static ZelRmCString splitFolder(const ZelRmCString& path, ZelRmCString* folder);  // returns the name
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
