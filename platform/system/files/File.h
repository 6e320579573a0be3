// Files by path text (see Path.h). Sharing is real, inside the process and between hosts: who opens a file says what
// others may do to it meanwhile, and an open that collides with that is refused.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The numbers are those that callers compare with.
enum class XoFileStatus { Ok = 0, NotFound = 2, Failed = 5, Denied = 13, Busy = 16, Exists = 17, Full = 28 };

enum class XoFileMode {
    Read,
    Update,        // read and write what is there
    OpenOrCreate,  // the same, made when missing
    Create,        // emptied when it exists
    CreateNew,     // refused when it exists
};

enum class XoFileShare { Nothing, Reading, Writing, Everything };  // what others may do

struct XoFileFacts {
    uint64_t size = 0;
    uint64_t created = 0, accessed = 0, written = 0;  // in 100 ns since the year 1601, UTC
};

class XoFile {
public:
    XoFile() = default;
    ~XoFile() { close(); }
    XoFile(XoFile&& other) noexcept : m_descriptor(std::exchange(other.m_descriptor, -1)) {}
    XoFile& operator=(XoFile&& other) noexcept;

    XoFileStatus open(std::wstring_view path, XoFileMode mode, XoFileShare share = XoFileShare::Everything);
    void close();
    bool isOpen() const { return m_descriptor >= 0; }

    // Answer the count moved: less than asked for at the end of the file, on a full disk or on failure.
    size_t read(void* buffer, size_t count);
    size_t write(const void* bytes, size_t count);
    uint64_t position() const;
    void seek(uint64_t position);
    uint64_t size() const;
    XoFileStatus setSize(uint64_t size);
    XoFileStatus flush();  // down to the disk

    static bool exists(std::wstring_view path);  // folders too
    static bool isFolder(std::wstring_view path);
    static bool isReadOnly(std::wstring_view path);  // false for what isn't there
    // Returns the file that a symbolic link leads to, even if it does not exist yet; any other path unchanged.
    static std::wstring linkTarget(std::wstring_view path);
    static XoFileStatus facts(std::wstring_view path, XoFileFacts& facts);
    static XoFileStatus remove(std::wstring_view path);  // refused for a read-only file and one that others hold
    // Puts the finished file `temp` in the place of `target`, in one step: at no moment is there no target. The old one
    // becomes `backup`, if that is named. Busy while anybody but `own` denies writing to the target; a file that `own`
    // keeps open is the old one afterwards.
    static XoFileStatus replace(std::wstring_view temp, std::wstring_view target, std::wstring_view backup = {},
                                const XoFile* own = nullptr);
    // Makes an empty file under a new name and answers its path.
    static XoFileStatus makeTemp(std::wstring_view folder, std::wstring_view prefix, std::wstring_view extension,
                                 std::wstring& path);
    static XoFileStatus makeFolder(std::wstring_view path);  // with all above it; Ok when it is there
    // Names of the files that fit the last step of the pattern ("C:\Plans\*.dwg", without case), in byte order.
    static std::vector<std::wstring> list(std::wstring_view pattern);

private:
    friend class XoFileMapping;
    int m_descriptor = -1;
};
