// Files, named by path texts (see Path.h). Whoever opens a file states what others may do with it meanwhile. open()
// fails if that conflicts with how the file is already used, in this process or in another one. Only regular files can
// be opened: reading from a pipe or a device could wait for ever.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The numbers are fixed, because callers compare with them.
enum class XoFileStatus { Ok = 0, NotFound = 2, Failed = 5, Denied = 13, Busy = 16, Exists = 17, Full = 28 };

enum class XoFileMode {
    Read,
    Update,        // reads and writes an existing file
    OpenOrCreate,  // the same, but creates a missing file
    Create,        // empties an existing file
    CreateNew,     // fails if the file exists
};

enum class XoFileShare { Nothing, Reading, Writing, Everything };  // what others may do with the file

struct XoFileFacts {
    uint64_t size = 0;
    uint64_t created = 0, accessed = 0, written = 0;  // in units of 100 ns since the year 1601, UTC
};

class XoFile {
public:
    XoFile() = default;
    ~XoFile() { close(); }
    XoFile(XoFile&& other) noexcept { *this = std::move(other); }
    XoFile& operator=(XoFile&& other) noexcept;

    XoFileStatus open(std::wstring_view path, XoFileMode mode, XoFileShare share = XoFileShare::Everything);
    void close();
    bool isOpen() const { return m_descriptor >= 0; }

    // Return the number of bytes read or written. It is less than `count` at the end of the file, on a full disk and
    // after other failures.
    size_t read(void* buffer, size_t count);
    size_t write(const void* bytes, size_t count);
    uint64_t position() const;
    void seek(uint64_t position);
    uint64_t size() const;
    XoFileStatus setSize(uint64_t size);
    XoFileStatus flush();  // returns once the data is on the disk

    static bool exists(std::wstring_view path);  // also true for folders
    static bool isFolder(std::wstring_view path);
    static bool isReadOnly(std::wstring_view path);  // for this user; false for a missing file
    // Returns the file that a symbolic link leads to, even if it does not exist yet; any other path unchanged.
    static std::wstring linkTarget(std::wstring_view path);
    static XoFileStatus facts(std::wstring_view path, XoFileFacts& facts);
    // Fails for a read-only file and for one that is open elsewhere and denies writing.
    static XoFileStatus remove(std::wstring_view path);
    // Replaces the file `target` by the finished file `temp` in one step, so that `target` exists at any time. The old
    // file is renamed to `backup`, unless one of them is empty. The new one gets its permissions. Returns Busy if the
    // target is open and denies writing, except through `own`, which then holds the new file instead. No other process
    // can open the target for writing in between.
    static XoFileStatus replace(std::wstring_view temp, std::wstring_view target, std::wstring_view backup = {},
                                XoFile* own = nullptr);
    // Creates an empty file with a new name and stores its path in `path`. Only this user can read it until it replaces
    // another file.
    static XoFileStatus makeTemp(std::wstring_view folder, std::wstring_view prefix, std::wstring_view extension,
                                 std::wstring& path);
    static XoFileStatus makeFolder(std::wstring_view path);  // also creates its parents; Ok if it exists
    // Returns the sorted names of the files that match a pattern such as "C:\Plans\*.dwg". Ignores case.
    static std::vector<std::wstring> list(std::wstring_view pattern);

private:
    friend class XoFileMapping;
    XoFileStatus openWith(uint32_t permissions, std::wstring_view path, XoFileMode mode, XoFileShare share);

    int m_descriptor = -1;
    XoFileMode m_mode = XoFileMode::Read;
    XoFileShare m_share = XoFileShare::Everything;
};
