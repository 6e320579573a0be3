// Sharing is implemented with advisory locks that belong to an open file, not to a process. There is one byte, far
// behind any content, for each right that an open file uses and for each right that it denies to others. Every open
// file has shared locks on the bytes that apply to it. Two conflict if one uses a right that the other denies. While a
// process is trying to open a file, it can have such locks for a moment, so only a conflict that lasts counts.
#include "system/files/File.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <filesystem>
#include <thread>

#include "system/files/Path.h"
#include "system/process/Faults.h"
#include "system/process/Memory.h"
#include "system/process/Random.h"
#include "system/text/Text.h"
#include "system/text/Wildcard.h"

namespace {

XoFileStatus statusOf(int error) {
    switch (error) {
        case 0:
            return XoFileStatus::Ok;
        case ENOENT:
        case ENOTDIR:
            return XoFileStatus::NotFound;
        case EACCES:
        case EPERM:
        case EROFS:
        case EISDIR:
            return XoFileStatus::Denied;
        case EBUSY:
        case ETXTBSY:
            return XoFileStatus::Busy;
        case EEXIST:
            return XoFileStatus::Exists;
        case ENOSPC:
        case EDQUOT:
        case EFBIG:
            return XoFileStatus::Full;
        default:
            return XoFileStatus::Failed;
    }
}

enum LockedByte : off_t { kReads = off_t{1} << 62, kWrites, kDeniesReading, kDeniesWriting };

struct flock lockOn(LockedByte byte, short type) {
    struct flock lock = {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = byte;
    lock.l_len = 1;
    return lock;
}

bool isHeldByOthers(int descriptor, LockedByte byte) {
    struct flock lock = lockOn(byte, F_WRLCK);
    return fcntl(descriptor, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

// Returns true if the test still does after several pauses, which take 63 ms together.
template <class Test>
bool lasts(Test isBusy) {
    constexpr std::chrono::milliseconds kFirstPause(1), kLastPause(32);
    for (auto pause = kFirstPause; isBusy(); pause *= 2) {
        if (pause > kLastPause)
            return true;
        std::this_thread::sleep_for(pause);
    }
    return false;
}

// Returns false if another open file conflicts with this one. On a file system without locks none does.
bool claim(int descriptor, bool writes, XoFileShare share) {
    const bool deniesReading = share == XoFileShare::Nothing || share == XoFileShare::Writing;
    const bool deniesWriting = share == XoFileShare::Nothing || share == XoFileShare::Reading;
    const struct {
        LockedByte own, opposite;
        bool holds;
    } rights[] = {
        {kReads, kDeniesReading, true},
        {kWrites, kDeniesWriting, writes},
        {kDeniesReading, kReads, deniesReading},
        {kDeniesWriting, kWrites, deniesWriting},
    };
    const auto setLocks = [&](short type) {
        for (const auto& right : rights) {
            struct flock lock = lockOn(right.own, type);
            if (right.holds)
                fcntl(descriptor, F_OFD_SETLK, &lock);
        }
    };
    const auto hasConflict = [&] {
        return std::any_of(std::begin(rights), std::end(rights), [&](const auto& right) {
            return right.holds && isHeldByOthers(descriptor, right.opposite);
        });
    };
    return !lasts([&] {
        if (hasConflict())
            return true;
        setLocks(F_RDLCK);
        const bool isLate = hasConflict();  // Another process has locked the file at the same time.
        if (isLate)
            setLocks(F_UNLCK);
        return isLate;
    });
}

constexpr mode_t kAnyReads = 0444, kAnyWrites = 0222, kPermissions = 07777;
constexpr mode_t kOwnerPermissions = 0700, kGroupPermissions = 0070;
constexpr mode_t kPrivate = 0600, kUsual = 0666;

// The permissions of a new file. Reading the mask sets it, so that is done once, before there are other threads.
const mode_t usualPermissions = [] {
    const mode_t mask = umask(0);
    umask(mask);
    return kUsual & ~mask;
}();

bool isSame(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}
bool isOpenIn(int descriptor, const struct stat& file) {
    struct stat own;
    return descriptor >= 0 && fstat(descriptor, &own) == 0 && isSame(own, file);
}

// Checks the mode bits itself, so that they also apply to the super-user. Returns true for a missing file.
bool allows(const std::string& real, mode_t bits) {
    struct stat facts;
    return stat(real.c_str(), &facts) != 0 || (facts.st_mode & bits);
}

std::string parentOf(const std::string& real) {
    return std::filesystem::path(real).parent_path().string();
}

XoFileStatus makeRealFolder(const std::string& real) {
    std::error_code error;
    std::filesystem::create_directories(real, error);
    return statusOf(error.value());
}

XoFileStatus checkReplaceable(const std::string& real, int ownDescriptor) {
    struct stat facts;
    if (stat(real.c_str(), &facts) != 0)
        return statusOf(errno);
    if (!S_ISREG(facts.st_mode) || !(facts.st_mode & kAnyWrites) || !allows(parentOf(real), kAnyWrites))
        return XoFileStatus::Denied;
    const bool isOwn = isOpenIn(ownDescriptor, facts);
    const int descriptor = isOwn ? ownDescriptor : ::open(real.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    const bool isBusy = descriptor >= 0 && lasts([&] { return isHeldByOthers(descriptor, kDeniesWriting); });
    if (!isOwn && descriptor >= 0)
        ::close(descriptor);
    return isBusy ? XoFileStatus::Busy : XoFileStatus::Ok;
}

XoFileStatus renamed(const std::string& from, const std::string& to) {
    return rename(from.c_str(), to.c_str()) == 0 ? XoFileStatus::Ok : statusOf(errno);
}

// Keeps the file under a second name. Without hard links it is renamed instead, and `wasMoved` is set.
XoFileStatus keepBackup(const std::string& file, const std::string& backup, int ownDescriptor, bool& wasMoved) {
    struct stat facts;
    if (stat(backup.c_str(), &facts) == 0) {
        if (const XoFileStatus status = checkReplaceable(backup, ownDescriptor); status != XoFileStatus::Ok)
            return status;
        unlink(backup.c_str());
    }
    if (link(file.c_str(), backup.c_str()) == 0)
        return XoFileStatus::Ok;
    const XoFileStatus status = renamed(file, backup);
    wasMoved = status == XoFileStatus::Ok;
    return status;
}

// Gives the file the access list of another one, or none if that has none. Returns false if the list can't be copied.
bool copyAccessList(const std::string& from, const std::string& to) {
    constexpr const char* kAttribute = "system.posix_acl_access";
    const ssize_t size = getxattr(from.c_str(), kAttribute, nullptr, 0);
    if (size <= 0) {
        removexattr(to.c_str(), kAttribute);  // It can have inherited a list from its folder.
        return true;
    }
    std::vector<char> list(static_cast<size_t>(size));
    return getxattr(from.c_str(), kAttribute, list.data(), list.size()) == size &&
           setxattr(to.c_str(), kAttribute, list.data(), list.size(), 0) == 0;
}

// Also copies the owner, the group and the access list as far as this user may, but gives nobody new rights.
void copyPermissions(const std::string& from, const struct stat& facts, const std::string& to) {
    // A file of another user now belongs to this one, if necessary.
    const bool hasSameGroup = chown(to.c_str(), facts.st_uid, facts.st_gid) == 0 ||
                              chown(to.c_str(), static_cast<uid_t>(-1), facts.st_gid) == 0;
    mode_t mode = facts.st_mode & kPermissions;
    if (!hasSameGroup)  // Another group may do what everybody may.
        mode = (mode & ~kGroupPermissions) | (mode & kGroupPermissions >> 3) << 3;
    if (!copyAccessList(from, to))
        mode &= kOwnerPermissions;
    chmod(to.c_str(), mode);  // With an access list, the bits of the group limit all that it names.
}

uint64_t since1601(const struct statx_timestamp& time) {
    constexpr int64_t kSecondsTo1970 = 11644473600;
    return static_cast<uint64_t>((time.tv_sec + kSecondsTo1970) * 10000000 + time.tv_nsec / 100);
}

// Calls `transfer` with the number of bytes done until all `count` bytes are read or written, or no more can be.
template <class Transfer>
size_t transferAll(size_t count, Transfer transfer) {
    size_t done = 0;
    while (done < count) {
        const ssize_t transferred = transfer(done);
        if (transferred < 0 && errno == EINTR)
            continue;
        if (transferred <= 0)
            break;
        done += static_cast<size_t>(transferred);
    }
    return done;
}

}  // namespace

XoFile& XoFile::operator=(XoFile&& other) noexcept {
    if (this != &other) {
        close();
        m_descriptor = std::exchange(other.m_descriptor, -1);
        m_mode = other.m_mode;
        m_share = other.m_share;
    }
    return *this;
}

XoFileStatus XoFile::open(std::wstring_view path, XoFileMode mode, XoFileShare share) {
    return openWith(kUsual, path, mode, share);
}

XoFileStatus XoFile::openWith(uint32_t permissions, std::wstring_view path, XoFileMode mode, XoFileShare share) {
    close();
    if (const int fault = XoFaults::take(XoFaultyCall::OpenFile))
        return static_cast<XoFileStatus>(fault);
    const bool writes = mode != XoFileMode::Read;
    const bool mayCreate = writes && mode != XoFileMode::Update;
    if (mayCreate)
        makeRealFolder(XoPath::realRoot(path));  // drives always exist
    const std::string real = XoPath::real(path);

    struct stat facts;
    if (stat(real.c_str(), &facts) == 0) {
        if (!S_ISREG(facts.st_mode) || !(facts.st_mode & kAnyReads) || (writes && !(facts.st_mode & kAnyWrites)))
            return mode == XoFileMode::CreateNew ? XoFileStatus::Exists : XoFileStatus::Denied;
    } else if (mayCreate && !allows(parentOf(real), kAnyWrites)) {
        return XoFileStatus::Denied;
    }

    const int flags = (writes ? O_RDWR : O_RDONLY) | (mayCreate ? O_CREAT : 0) |
                      (mode == XoFileMode::CreateNew ? O_EXCL : 0) | O_CLOEXEC;
    m_descriptor = ::open(real.c_str(), flags, permissions);
    if (m_descriptor < 0)
        return statusOf(errno);
    m_mode = mode;
    m_share = share;
    if (!claim(m_descriptor, writes, share)) {
        close();
        return XoFileStatus::Busy;
    }
    if (stat(real.c_str(), &facts) == 0 && !isOpenIn(m_descriptor, facts))  // replaced before the file was locked
        return openWith(permissions, path, mode, share);
    return mode == XoFileMode::Create ? setSize(0) : XoFileStatus::Ok;  // not before the file is locked
}

void XoFile::close() {
    if (m_descriptor >= 0)
        ::close(std::exchange(m_descriptor, -1));
}

size_t XoFile::read(void* buffer, size_t count) {
    return transferAll(
        count, [&](size_t done) { return ::read(m_descriptor, static_cast<char*>(buffer) + done, count - done); });
}

size_t XoFile::write(const void* bytes, size_t count) {
    count = XoFaults::takeWriting(count);
    return transferAll(count, [&](size_t done) {
        return ::write(m_descriptor, static_cast<const char*>(bytes) + done, count - done);
    });
}

uint64_t XoFile::position() const {
    const off_t at = lseek(m_descriptor, 0, SEEK_CUR);
    return at < 0 ? 0 : static_cast<uint64_t>(at);
}

void XoFile::seek(uint64_t position) {
    lseek(m_descriptor, static_cast<off_t>(position), SEEK_SET);
}

uint64_t XoFile::size() const {
    struct stat facts;
    return fstat(m_descriptor, &facts) == 0 ? static_cast<uint64_t>(facts.st_size) : 0;
}

XoFileStatus XoFile::setSize(uint64_t size) {
    return ftruncate(m_descriptor, static_cast<off_t>(size)) == 0 ? XoFileStatus::Ok : statusOf(errno);
}

XoFileStatus XoFile::flush() {
    return fdatasync(m_descriptor) == 0 ? XoFileStatus::Ok : statusOf(errno);
}

bool XoFile::exists(std::wstring_view path) {
    struct stat facts;
    return stat(XoPath::real(path).c_str(), &facts) == 0;
}

bool XoFile::isFolder(std::wstring_view path) {
    struct stat facts;
    return stat(XoPath::real(path).c_str(), &facts) == 0 && S_ISDIR(facts.st_mode);
}

bool XoFile::isReadOnly(std::wstring_view path) {
    const std::string real = XoPath::real(path);
    return !allows(real, kAnyWrites) ||
           (faccessat(AT_FDCWD, real.c_str(), W_OK, AT_EACCESS) != 0 && (errno == EACCES || errno == EROFS));
}

std::wstring XoFile::linkTarget(std::wstring_view path) {
    constexpr int kMostLinks = 40;
    std::filesystem::path target = XoPath::real(path);
    std::error_code error;
    int links = 0;
    for (; links < kMostLinks && std::filesystem::is_symlink(target, error); ++links)
        target = std::filesystem::canonical(target.parent_path(), error) / std::filesystem::read_symlink(target, error);
    return links == 0 ? std::wstring(path) : xoFromUtf8(target.string());
}

XoFileStatus XoFile::facts(std::wstring_view path, XoFileFacts& facts) {
    struct statx found;
    if (statx(AT_FDCWD, XoPath::real(path).c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &found) != 0)
        return statusOf(errno);
    facts.size = found.stx_size;
    facts.accessed = since1601(found.stx_atime);
    facts.written = since1601(found.stx_mtime);
    facts.created = found.stx_mask & STATX_BTIME ? since1601(found.stx_btime) : facts.written;
    return XoFileStatus::Ok;
}

XoFileStatus XoFile::remove(std::wstring_view path) {
    const std::string real = XoPath::real(path);
    const XoFileStatus status = checkReplaceable(real, -1);
    if (status != XoFileStatus::Ok)
        return status;
    return unlink(real.c_str()) == 0 ? XoFileStatus::Ok : statusOf(errno);
}

XoFileStatus XoFile::replace(std::wstring_view temp, std::wstring_view target, std::wstring_view backup, XoFile* own) {
    const std::string from = XoPath::real(temp), to = XoPath::real(target), kept = XoPath::real(backup);
    const int ownDescriptor = own ? own->m_descriptor : -1;
    struct stat facts;
    if (stat(to.c_str(), &facts) != 0) {
        chmod(from.c_str(), usualPermissions);
        return renamed(from, to);
    }
    XoFileStatus status = checkReplaceable(to, ownDescriptor);
    XoFile held;  // locked before it is in place
    if (status == XoFileStatus::Ok && isOpenIn(ownDescriptor, facts))
        status = held.open(temp, own->m_mode == XoFileMode::Read ? XoFileMode::Read : XoFileMode::Update, own->m_share);
    if (status != XoFileStatus::Ok)
        return status;
    copyPermissions(to, facts, from);
    bool wasMoved = false;
    if (!kept.empty() && facts.st_size > 0)
        status = keepBackup(to, kept, ownDescriptor, wasMoved);
    if (status == XoFileStatus::Ok)
        status = renamed(from, to);
    if (status == XoFileStatus::Ok && held.isOpen())
        *own = std::move(held);
    else if (status != XoFileStatus::Ok && wasMoved)
        renamed(kept, to);
    return status;
}

XoFileStatus XoFile::makeTemp(std::wstring_view folder, std::wstring_view prefix, std::wstring_view extension,
                              std::wstring& path) {
    XoFileStatus status = XoFileStatus::Exists;
    for (int tries = 0; status == XoFileStatus::Exists && tries < 100; ++tries) {
        const std::wstring name = XoPath::withExtension(std::wstring(prefix) + xoRandomHex(8), extension);
        const std::wstring candidate = XoPath::joined(folder, name);
        status = XoFile().openWith(kPrivate, candidate, XoFileMode::CreateNew, XoFileShare::Everything);
        if (status == XoFileStatus::Ok)
            path = candidate;
    }
    return status;
}

XoFileStatus XoFile::makeFolder(std::wstring_view path) {
    return makeRealFolder(XoPath::real(path));
}

std::vector<std::wstring> XoFile::list(std::wstring_view pattern) {
    std::wstring wanted = XoPath::name(pattern);
    if (wanted == L"*.*")
        wanted = L"*";    // by convention this includes names without a dot
    std::wstring quoted;  // only "*" and "?" are special in file names
    for (const wchar_t c : wanted)
        quoted += std::wstring(c == L'*' || c == L'?' ? L"" : L"`") + c;

    const std::wstring folder = XoPath::folder(pattern);
    std::vector<std::string> names;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The library can't report a lack of it.
    std::error_code error;
    for (std::filesystem::directory_iterator entry(XoPath::real(folder.empty() ? L"." : folder), error), end;
         !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        const std::string name = entry->path().filename().string();
        if (!entry->is_directory(ignored) && xoWildcardMatch(xoFromUtf8(name), quoted, true) == kXoWildcardMatches)
            names.push_back(name);
    }
    std::sort(names.begin(), names.end());
    std::vector<std::wstring> result;
    for (const std::string& name : names)
        result.push_back(xoFromUtf8(name));
    return result;
}
