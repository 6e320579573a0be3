// The format of ".dwg" files. A file has a start, four sections, and a copy of all that precedes the objects:
//
//   start       signature, format number, version code, then the size and check sum of each section
//   header      an image (see below) of the settings, the ids of the tables and the root dictionary, file properties
//   classes     for each class: name, parents up to the root, DXF name, application, proxy flags, instance count
//   directory   for each object, by ascending handle: difference to the previous handle, class, position in the
//               bodies, length, check sum
//   bodies      for each object: an image; for entities of classes outside the host also the picture for a proxy
//   copy        the start and the first three sections again, then their size. Older files lack it.
//
// An image consists of the number of its bytes, the bytes, the number of its ids, and handle * 4 + kind for each id.
// Numbers are packed: seven bits a byte, the lowest first. Everything is little-endian, and texts are UTF-8. Ids of
// other drawings are written as null. The reader checks every number, position and handle, since files can be damaged.
// Recovery uses the copy if the first part is damaged, and corrects single wrong bits by the check sums.
#include "host/db/filing/DrawingFile.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/filing/DrawingSections.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/SymbolTables.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/files/FileReplacement.h"
#include "system/files/Path.h"
#include "system/process/Failures.h"
#include "system/process/Memory.h"
#include "system/process/Output.h"
#include "system/text/Format.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// ---- packed bytes ----

void putCount(std::string& out, uint64_t value) {
    // The cast keeps the low eight bits, so each pass stores seven bits of the value with the high
    // bit set as "more follows". 300 becomes AC 02: 300 & 0x7F is 0x2C, with the high bit 0xAC,
    // and 300 >> 7 is 2. Zero still takes one byte, which the minimum sizes passed to countOf rely
    // on.
    for (; value >= 0x80; value >>= 7)
        out.push_back(static_cast<char>(value | 0x80));
    out.push_back(static_cast<char>(value));
}

template <class T>
void putPlain(std::string& out, T value) {
    // Copies the value as it lies in memory, so T must be a plain type of fixed size. Bytes::plain
    // has to read it with a type of the same width.
    out.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void putText(std::string& out, std::string_view text) {
    putCount(out, text.size());
    out.append(text);
}

void putImage(std::string& out, const XoDbObjectImage& image, uint32_t drawing) {
    putText(out, image.bytes);
    putCount(out, image.ids.size());
    for (size_t i = 0; i < image.ids.size(); ++i) {
        const XoDbObjectId id = image.ids[i];
        // An id that is dropped still takes its place in the list as handle 0 with its kind.
        // Leaving it out would shift the ids behind it, which the reader assigns by position.
        const uint64_t handle = id.drawingNumber() == drawing && !id.isErased() ? id.handle().value() : 0;
        // Handle 42 with kind 1 gives 42 * 4 + 1 = 169, stored as A9 01. The kind must stay within
        // two bits, or it would change the handle.
        putCount(out, handle << 2 | static_cast<uint8_t>(image.kinds[i]));
    }
}

// Reads packed bytes. After a read past the end isGood returns false, and all values read are 0 or empty.
class Bytes {
public:
    // Keeps a view and copies nothing, so the buffer must outlive this reader and the views that
    // text and take return.
    explicit Bytes(std::string_view bytes) : m_left(bytes) {}

    bool isGood() const { return m_isGood; }
    uint64_t count() {
        uint64_t value = 0;
        // Ten bytes at most, for shifts 0 to 63; a tenth byte that still has its high bit set
        // makes the number invalid. At the end of the data plain gives 0, whose high bit is clear,
        // so the loop stops there as well.
        for (int shift = 0; shift < 64; shift += 7) {
            const uint8_t byte = plain<uint8_t>();
            value |= uint64_t{byte & 0x7Fu} << shift;
            if (!(byte & 0x80))
                return value;
        }
        m_isGood = false;
        return 0;
    }
    // Reads the number of items that follow, each of at least `itemSize` bytes. Fails if the rest is too short for
    // them.
    size_t countOf(size_t itemSize) {
        // Dividing the rest avoids the overflow that value * itemSize could have. With 40 bytes
        // left and items of 12 bytes, a count of 3 passes and 4 fails. This also bounds what
        // callers allocate for a damaged count, because a failure returns 0.
        const uint64_t value = count();
        if (value > m_left.size() / itemSize)
            m_isGood = false;
        return m_isGood ? static_cast<size_t>(value) : 0;
    }
    template <class T>
    T plain() {
        T value{};
        // The bytes can lie at any address, so they are copied out instead of being read through a
        // cast pointer. After a failure the value stays zero.
        const std::string_view bytes = take(sizeof value);
        if (m_isGood)
            std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }
    std::string_view text() { return take(countOf(1)); }
    std::string_view take(uint64_t size) {
        // The size is compared in 64 bits before it is narrowed. Once a read has failed, each
        // later one fails too, even if it would fit, so callers can read a whole run of fields and
        // ask isGood once at the end.
        if (!m_isGood || size > m_left.size()) {
            m_isGood = false;
            return {};
        }
        const std::string_view taken = m_left.substr(0, static_cast<size_t>(size));
        m_left.remove_prefix(static_cast<size_t>(size));
        return taken;
    }
    // Appends the ids to the image, so callers pass an empty one. The ids get the number of the
    // drawing that is being read, as the file stores bare handles.
    void image(XoDbObjectImage& image, uint32_t drawing) {
        image.bytes = text();
        const size_t ids = countOf(1);
        image.ids.reserve(ids);
        image.kinds.reserve(ids);
        for (size_t i = 0; i < ids; ++i) {
            const uint64_t packed = count();
            const uint64_t handle = packed >> 2;
            // A handle beyond the limit marks the reader as failed, but the loop still goes on and
            // adds the id. So the image must not be used before isGood has been checked.
            m_isGood = m_isGood && handle < xodbHandleLimit;
            image.ids.push_back(handle == 0 ? XoDbObjectId() : XoDbObjectId(drawing, XoDbHandle(handle)));
            image.kinds.push_back(static_cast<char>(packed & 3));
        }
    }

private:
    std::string_view m_left;
    bool m_isGood = true;
};

// ---- the header ----

void fileProperties(XoDbDwgFiler& filer, const XoDbFileProperties& properties, bool withPreview) {
    const XoDbSummaryInfo& summary = properties.summary;
    const auto writeGuid = [&](const XoGuid& guid) { filer.writeBytes(&guid, sizeof guid); };
    for (const std::wstring* text :
         {&summary.title, &summary.subject, &summary.author, &summary.keywords, &summary.comments, &summary.lastSavedBy,
          &summary.revisionNumber, &summary.hyperlinkBase})
        filer.writeString(*text);
    filer.writeCount(summary.custom.size());
    for (const auto& [name, value] : summary.custom) {
        filer.writeString(name);
        filer.writeString(value);
    }
    writeGuid(properties.ownerApplication);
    filer.writeCount(properties.contributingApplications.size());
    for (const XoGuid& guid : properties.contributingApplications)
        writeGuid(guid);
    filer.writeCount(properties.propertySets.size());
    for (const auto& [guid, texts] : properties.propertySets) {
        writeGuid(guid);
        filer.writeCount(texts.size());
        for (const auto& [number, text] : texts) {
            filer.writeInt32(number);
            filer.writeString(text);
        }
    }
    // The count is written even without a preview, as the reader expects one here. Zero then tells
    // it that no bytes follow.
    filer.writeCount(withPreview ? properties.preview.size() : 0);
    if (withPreview)
        filer.writeBytes(properties.preview.data(), properties.preview.size());
}

void readProperties(XoDbDwgFiler& filer, XoDbFileProperties& properties) {
    XoDbSummaryInfo& summary = properties.summary;
    const auto readGuid = [&](XoGuid& guid) { filer.readBytes(&guid, sizeof guid); };
    // Runs `read` for each item of a counted list. It reserves nothing by the count and stops once
    // the filer reports an error, so a damaged count doesn't keep the loop running after the data
    // has failed.
    const auto forCount = [&](auto read) {
        size_t count = 0;
        filer.readCount(count);
        for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i)
            read();
    };
    for (std::wstring* text : {&summary.title, &summary.subject, &summary.author, &summary.keywords, &summary.comments,
                               &summary.lastSavedBy, &summary.revisionNumber, &summary.hyperlinkBase})
        filer.readString(*text);
    forCount([&] {
        auto& [name, value] = summary.custom.emplace_back();
        filer.readString(name);
        filer.readString(value);
    });
    readGuid(properties.ownerApplication);
    forCount([&] { readGuid(properties.contributingApplications.emplace_back()); });
    forCount([&] {
        XoGuid guid;
        readGuid(guid);
        // A set whose guid occurs twice is read into the same entry, and a number that occurs
        // twice within it into the same text.
        auto& texts = properties.propertySets[guid];
        forCount([&] {
            int32_t number = 0;
            filer.readInt32(number);
            filer.readString(texts[number]);
        });
    });
    size_t size = 0;
    if (filer.readCount(size) == ErrorStatus::Ok) {
        properties.preview.resize(size);
        filer.readBytes(properties.preview.data(), size);
    }
}

void writeHeader(const XoDbDatabase& drawing, std::string& out) {
    const XoDbDatabase::Parts& parts = drawing.parts();
    XoDbObjectImage image;
    XoDbImageWriter filer(image, XoDbDwgFiler::kFileFiler);
    // The next handle goes first. It is kept in the file because the largest handle in use doesn't
    // tell it: objects with higher handles may have been erased, and erased objects are not
    // written.
    filer.writeInt64(static_cast<int64_t>(drawing.objects().nextHandle().value()));
    filer.writeSoftOwnerId(parts.rootDictionary);
    for (const XoDbObjectId table : parts.tables)
        filer.writeSoftOwnerId(table);
    drawing.header().fileOut(filer);
    // The stored preview shows the drawing as it was when the picture was made. After a change it
    // is left out, unless keepsStoredPreview asks for it; saveAs clears that flag, so the wish
    // holds for one successful save.
    fileProperties(filer, parts.properties, parts.keepsStoredPreview || !parts.isModified);
    // Must remain the last part of the image. readHeader calls fileInLater just when bytes are
    // left, which is how files that end before this part can still be read.
    drawing.header().fileOutLater(filer);
    putImage(out, image, drawing.number());
}

bool readHeader(XoDbDatabase& drawing, std::string_view section) {
    XoDbDatabase::Parts& parts = drawing.parts();
    Bytes bytes(section);
    XoDbObjectImage image;
    // A failure here is not tested at once: the filer then works on what was read, and the check
    // of isGood below rejects the result.
    bytes.image(image, drawing.number());
    XoDbImageReader filer(image, XoDbDwgFiler::kFileFiler);
    int64_t nextHandle = 0;
    filer.readInt64(nextHandle);
    filer.readSoftOwnerId(parts.rootDictionary);
    for (XoDbObjectId& table : parts.tables)
        filer.readSoftOwnerId(table);
    drawing.header().fileIn(filer);
    readProperties(filer, parts.properties);
    if (filer.left() > 0)
        drawing.header().fileInLater(filer);
    // The sign is tested before the cast, since a negative number would turn into a huge unsigned
    // one. The limit itself is allowed here, unlike for handles of objects: it is the next handle
    // once the last valid one has been used.
    if (!bytes.isGood() || filer.status() != ErrorStatus::Ok || nextHandle < 1 ||
        static_cast<uint64_t>(nextHandle) > xodbHandleLimit)
        return false;
    drawing.objects().skipHandlesTo(XoDbHandle(static_cast<uint64_t>(nextHandle)));
    return true;
}

// ---- classes ----

class ClassTable {
public:
    explicit ClassTable(const XoDbDatabase& drawing) {
        for (const auto& [record, instances] : drawing.parts().instances)
            if (instances > 0)
                m_classes[numberOf(describe(*record))].instances = static_cast<uint32_t>(instances);
        for (const auto& stored : drawing.parts().unknownClasses)
            m_classes[numberOf(*stored)].instances = stored->instances;
    }

    size_t numberOf(const XoDbObject& object) {
        // A proxy is filed under the class it was stored with, not under the proxy class. That way
        // the file names the true class again, and a host that has it registered can make the real
        // object.
        const XoDbProxyData* proxy = xodbProxyData(&object);
        if (proxy && proxy->storedClass())
            return numberOf(*proxy->storedClass());
        // Remembers the number by runtime class, so that the description with all its parents and
        // strings is built once per class rather than once per object. The iterator stays valid
        // during the nested call, which changes m_byName and m_classes but not this map.
        const auto [at, isNew] = m_byRecord.try_emplace(object.isA(), 0);
        if (isNew)
            at->second = numberOf(describe(*object.isA()));
        return at->second;
    }

    size_t size() const { return m_classes.size(); }
    const std::wstring& nameOf(size_t number) const { return m_classes[number].name; }

    // readClasses reads the fields in this order. The position of a class in the list is its
    // number, so the list must not be sorted here.
    void write(std::string& out) const {
        putCount(out, m_classes.size());
        for (const XoDbStoredClass& stored : m_classes) {
            putText(out, xoToUtf8(stored.name));
            putCount(out, stored.parents.size());
            for (const std::wstring& parent : stored.parents)
                putText(out, xoToUtf8(parent));
            putText(out, xoToUtf8(stored.dxfName));
            putText(out, xoToUtf8(stored.application));
            putPlain(out, stored.proxyFlags);
            putPlain(out, stored.instances);
        }
    }

private:
    static XoDbStoredClass describe(const XoRxClass& record) {
        XoDbStoredClass stored;
        stored.name = record.name();
        stored.dxfName = record.dxfName();
        stored.application = record.appName();
        stored.proxyFlags = record.proxyFlags();
        // Goes from the direct parent up to the root and leaves out the class itself. readClasses
        // searches this list to tell entities from other objects.
        for (const XoRxClass* parent = record.parent(); parent; parent = parent->parent())
            stored.parents.push_back(parent->name());
        return stored;
    }
    size_t numberOf(const XoDbStoredClass& stored) {
        // The current size is the index that a new class is about to get. If the name is known
        // already, try_emplace leaves its number alone and the first description is kept. The
        // count of the description is not taken over; the constructor sets the counts.
        const auto [at, isNew] = m_byName.try_emplace(stored.name, m_classes.size());
        if (isNew) {
            m_classes.push_back(stored);
            m_classes.back().instances = 0;
        }
        return at->second;
    }

    std::vector<XoDbStoredClass> m_classes;
    std::map<std::wstring, size_t> m_byName;
    std::unordered_map<const XoRxClass*, size_t> m_byRecord;
};

// A class that the file lists, with the runtime class of its objects here: the registered class, or a proxy class if it
// is not registered.
struct KnownClass {
    std::shared_ptr<XoDbStoredClass> stored;
    XoRxClass* record = nullptr;
    bool isProxy = false;
};

std::vector<KnownClass> readClasses(std::string_view section, bool& isGood) {
    Bytes bytes(section);
    // The smallest class takes 12 bytes: one each for three empty texts and the number of parents,
    // and four each for the flags and the instance count. Adding a field changes this number.
    std::vector<KnownClass> classes(bytes.countOf(12));
    for (KnownClass& known : classes) {
        known.stored = std::make_shared<XoDbStoredClass>();
        known.stored->name = xoFromUtf8(bytes.text());
        known.stored->parents.resize(bytes.countOf(1));
        for (std::wstring& parent : known.stored->parents)
            parent = xoFromUtf8(bytes.text());
        known.stored->dxfName = xoFromUtf8(bytes.text());
        known.stored->application = xoFromUtf8(bytes.text());
        known.stored->proxyFlags = bytes.plain<int32_t>();
        known.stored->instances = bytes.plain<uint32_t>();
        known.record = xorxFindClass(known.stored->name.c_str());
        // Being registered is not enough. A name could belong to a class that is no database
        // object, or to an abstract one that create can't make; objects of both are read as
        // proxies.
        known.isProxy = !known.record || !known.record->isDerivedFrom(XoDbObject::desc()) || !known.record->canCreate();
        if (known.isProxy) {
            const auto& parents = known.stored->parents;
            // The list of parents from the file decides, since the class itself is not available
            // here. Without "XoDbEntity" among them the objects become plain proxy objects, which
            // can't take part in a block as entities.
            const bool isEntity = std::find(parents.begin(), parents.end(), L"XoDbEntity") != parents.end();
            known.record = isEntity ? XoDbProxyEntity::desc() : XoDbProxyObject::desc();
        }
    }
    // Set at the end for all classes together. After a failure the remaining classes have empty
    // names, so the caller must discard the result.
    isGood = bytes.isGood();
    return classes;
}

// ---- objects ----

struct DirectoryEntry {
    uint64_t handle;
    uint64_t place;
    uint32_t length;
    uint32_t sum;
    uint32_t classNumber;
};
// At least one byte for each of the four packed numbers, and four bytes for the check sum.
constexpr size_t kSmallestEntry = 8;

// `nameOf` returns the name of a class by its number. The result doesn't depend on these numbers, nor on the order of
// the bodies, since both differ between two runs.
template <class NameOf>
XoDbContentsSums contentsSumsOf(const std::vector<DirectoryEntry>& directory, size_t classes, NameOf nameOf) {
    constexpr uint64_t kSpread = 0x9E3779B97F4A7C15;
    std::vector<uint64_t> sums(classes);
    for (const DirectoryEntry& entry : directory) {
        // Multiplies first, then combines with the sum. Because the handle takes part, two objects
        // that exchange their contents change the result as a rule, although the sums are simply
        // added up. Unsigned overflow wraps and is intended here.
        const uint64_t mixed = (entry.handle * kSpread ^ entry.sum) * kSpread;
        // The upper half is folded into the lower one, and then the value is added, since addition
        // gives the same total in any order. The class number must be less than `classes`;
        // readDirectory checks this for files.
        sums[entry.classNumber] += mixed ^ mixed >> 32;
    }
    XoDbContentsSums named;
    // Adds instead of assigning, so classes that share a name are counted together. A class
    // without objects still gets an entry, with 0.
    for (size_t i = 0; i < classes; ++i)
        named[nameOf(i)] += sums[i];
    return named;
}

// Keeps the bytes of the file and makes objects from them on demand. readDirectory must come
// first: it gives each object a slot with the index of its directory entry, and make later gets
// that index back as `place`. restoreBodies, if needed, has to run before the first object is
// made. The drawing owns this through parts.stored until xodbMakeStoredObjects has made the rest.
class StoredObjects : public XoDbStoredObjects {
public:
    StoredObjects(std::shared_ptr<const std::string> bytes, std::string_view bodies, std::vector<KnownClass> classes)
        : m_bytes(std::move(bytes)), m_bodies(bodies), m_classes(std::move(classes)) {}

    bool readDirectory(XoDbDatabase& drawing, std::string_view section) {
        Bytes bytes(section);
        // The count is checked against the size of the section, so a damaged one can't ask for
        // more entries than the section could hold.
        m_directory.resize(bytes.countOf(kSmallestEntry));
        uint64_t handle = 0;
        for (DirectoryEntry& entry : m_directory) {
            const uint64_t step = bytes.count();
            entry.classNumber = static_cast<uint32_t>(bytes.count());
            entry.place = bytes.count();
            // Kept in 64 bits until it has been compared with the bodies. Narrowed first, a length
            // of 2^32 + 5 would look like 5.
            const uint64_t length = bytes.count();
            entry.sum = bytes.plain<uint32_t>();
            entry.length = static_cast<uint32_t>(length);
            entry.handle = handle += step;
            // The place is tested first, so that the subtraction can't go below zero, and nothing
            // is added that could overflow. With 100 bytes of bodies, place 90 and length 20 are
            // cut off, since 20 is more than the 10 that remain.
            const bool isCutOff = entry.place > m_bodies.size() || length > m_bodies.size() - entry.place;
            // A step of 0 would repeat a handle, or be the null handle in the first entry.
            // Refusing it keeps the handles strictly ascending, which ownedBy relies on. The step
            // is also compared by itself, because a huge one could wrap the sum around to a small
            // handle.
            if (!bytes.isGood() || step == 0 || step >= xodbHandleLimit || handle >= xodbHandleLimit ||
                entry.classNumber >= m_classes.size() || (isCutOff && !drawing.parts().isRecovering))
                return false;
            // When recovering, an entry whose body is cut off stays in the directory with an empty
            // body. Reading an image from it fails, so make hands it to repair, which may still
            // rebuild a table or the model space.
            if (isCutOff)
                entry.place = entry.length = 0;
            m_isCutShort |= isCutOff;
        }
        // Starts when the whole directory has been checked, so a damaged entry near the end
        // doesn't leave slots for those before it. The class in the slot lets others ask for it
        // without making the object.
        for (size_t i = 0; i < m_directory.size(); ++i) {
            XoDbObjectSlot& slot = drawing.objects().add(XoDbHandle(m_directory[i].handle));
            slot.storedBody = static_cast<uint32_t>(i);
            slot.record = m_classes[m_directory[i].classNumber].record;
        }
        // Uses the check sums in the directory, so no body has to be read for it.
        drawing.parts().contentsSums = contentsSumsOf(m_directory, m_classes.size(),
                                                      [this](size_t number) { return m_classes[number].stored->name; });
        return true;
    }

    // Corrects wrong bits in the bodies, which `file` contains.
    void restoreBodies(std::string& file) {
        for (const DirectoryEntry& entry : m_directory) {
            std::string body(bodyOf(entry));
            if (xodbCheckSum(body) == entry.sum || !xodbCorrectBit(body, entry.sum))
                continue;
            std::ranges::copy(body, file.data() + (bodyOf(entry).data() - file.data()));
            ++m_restored[m_classes[entry.classNumber].stored->name];
        }
    }

    bool isCutShort() const { return m_isCutShort; }
    // A part of the file is no class with instances, so it is entered with a count of 0.
    void noteRestored(const wchar_t* part) { m_restored[part] = 0; }

    XoDbObject* make(uint32_t place, XoDbObjectId id) override {
        // The slot and the directory must agree on the handle. Otherwise the body of another
        // object would be read under this id.
        if (place >= m_directory.size() || m_directory[place].handle != id.handle().value())
            return nullptr;
        const DirectoryEntry& entry = m_directory[place];
        const KnownClass& known = m_classes[entry.classNumber];
        Bytes bytes(bodyOf(entry));
        XoDbObjectImage image;
        bytes.image(image, id.drawingNumber());
        // The writer puts a text after each image, whether or not there is a picture, so it is
        // read for all classes.
        const std::string_view picture = bytes.text();
        // The sum is compared even if the image could be split, since a wrong byte within a value
        // doesn't show in the structure. Outside recovery a damaged object is null and its caller
        // decides what follows.
        if (!bytes.isGood() || xodbCheckSum(bodyOf(entry)) != entry.sum)
            return id.database()->parts().isRecovering ? repair(entry, id).release() : nullptr;
        std::unique_ptr<XoDbObject> object(static_cast<XoDbObject*>(known.record->create()));
        // The proxy gets its class and picture before its data is read. numberOf later asks for
        // this class when the drawing is saved.
        if (known.isProxy)
            xodbProxyData(object.get())->setStored(known.stored, picture);
        if (!object || xodbReadImage(*object, image, XoDbDwgFiler::kFileFiler) != ErrorStatus::Ok)
            return nullptr;
        return object.release();
    }

    int countDamaged() const override {
        return static_cast<int>(std::ranges::count_if(m_directory, [this](const DirectoryEntry& entry) {
            return xodbCheckSum(m_bodies.substr(static_cast<size_t>(entry.place), entry.length)) != entry.sum;
        }));
    }

    // Hands the counts over to the drawing, where the ClassTable of the next save finds them.
    // Unregistered classes go there whole, since their description exists nowhere else.
    void countInstances(XoDbDatabase& drawing) const {
        for (const KnownClass& known : m_classes) {
            if (known.isProxy)
                drawing.parts().unknownClasses.push_back(known.stored);
            else if (known.stored->instances > 0)
                drawing.parts().instances[known.record] =
                    static_cast<int32_t>(std::min(known.stored->instances, 1u << 30));
        }
    }

    const std::map<std::wstring, int>& repaired() const { return m_repaired; }
    const std::map<std::wstring, int>& restored() const { return m_restored; }

private:
    std::string_view bodyOf(const DirectoryEntry& entry) const {
        return m_bodies.substr(static_cast<size_t>(entry.place), entry.length);
    }

    bool isA(const DirectoryEntry& entry, const XoRxClass* wanted) const {
        return m_classes[entry.classNumber].record->isDerivedFrom(wanted);
    }

    // Returns the undamaged objects of a class that name the owner, by ascending handle.
    XoDbObjectIdArray ownedBy(XoDbObjectId owner, const XoRxClass* wanted) const {
        XoDbObjectIdArray owned;
        for (const DirectoryEntry& entry : m_directory) {
            if (!isA(entry, wanted) || xodbCheckSum(bodyOf(entry)) != entry.sum)
                continue;
            XoDbObjectImage image;
            Bytes(bodyOf(entry)).image(image, owner.drawingNumber());
            // The first id of an image is taken as the owner. imageOfEmptyBlock relies on the same
            // position.
            if (!image.ids.empty() && image.ids.front() == owner)
                owned.append(XoDbObjectId(owner.drawingNumber(), XoDbHandle(entry.handle)));
        }
        return owned;
    }

    // Without tables, blocks, dictionaries and layouts, the objects in them would be lost too. So these are read in
    // spite of the damage, and tables and blocks get the objects that name them as their owner. Returns null for other
    // objects and for what can't be read.
    std::unique_ptr<XoDbObject> repair(const DirectoryEntry& entry, XoDbObjectId id) {
        const bool isTable = isA(entry, XoDbSymbolTable::desc()), isBlock = isA(entry, XoDbBlockTableRecord::desc());
        if (!isTable && !isBlock && !isA(entry, XoDbDictionary::desc()) && !isA(entry, XoDbLayout::desc()))
            return nullptr;
        std::unique_ptr<XoDbObject> object(static_cast<XoDbObject*>(m_classes[entry.classNumber].record->create()));
        Bytes bytes(bodyOf(entry));
        XoDbObjectImage image;
        bytes.image(image, id.drawingNumber());
        // The check sum is already known to be wrong or the body incomplete, so a successful read
        // means just that the structure held; single values may still be off.
        const bool isRead =
            bytes.isGood() && xodbReadImage(*object, image, XoDbDwgFiler::kFileFiler) == ErrorStatus::Ok;
        if (auto* table = xoCast<XoDbSymbolTable>(object.get())) {
            const auto& tables = id.database()->parts().tables;
            // The position of an id in parts.tables is the kind of the table. readHeader has
            // filled these ids before any object is made.
            const auto kind = std::find(std::begin(tables), std::end(tables), id) - std::begin(tables);
            // Replaces the list even if the table could be read, since the damage may have hit the
            // list. Damaged records are not in it, because ownedBy skips them.
            XoDbBlockAccess::setRecords(*table, static_cast<XoDbTable>(kind),
                                        ownedBy(id, XoDbSymbolTableRecord::desc()));
        } else if (auto* block = xoCast<XoDbBlockTableRecord>(object.get())) {
            // The block record with the lowest handle counts as the model space. With blocks 31,
            // 58 and 90 that is 31. This needs no readable body, just the directory.
            const bool isModelSpace = std::ranges::none_of(m_directory, [&](const DirectoryEntry& other) {
                return other.handle < entry.handle && isA(other, XoDbBlockTableRecord::desc());
            });
            if (!isRead && !isModelSpace)
                return nullptr;  // Nothing else tells its name.
            // The model space is kept even if nothing of it can be read, because its name is known
            // and hasRoots would otherwise refuse the whole drawing.
            if (!isRead)
                xodbReadImage(*block, imageOfEmptyBlock(id), XoDbDwgFiler::kFileFiler);
            // Sets the name after a successful read as well, since the name itself may be what was
            // damaged.
            if (isModelSpace)
                XoDbBlockAccess::setNameUnchecked(*block, L"*Model_Space");
            repairEntities(*block, ownedBy(id, XoDbEntity::desc()));
        } else if (!isRead) {
            return nullptr;
        }
        // Reached for objects that are kept; the counts per class end up in the report of
        // recoverDwgFile.
        ++m_repaired[object->isA()->name()];
        return object;
    }

    XoDbObjectImage imageOfEmptyBlock(XoDbObjectId id) const {
        // Starts from the image of a new block record, so that the layout of the fields needn't be
        // repeated here. Slot 0 of its ids is the owner and slot 1 the layout. If the order in
        // which a block record files its ids changes, these two lines must follow.
        XoDbObjectImage image = *xodbImageOf(XoDbBlockTableRecord(), XoDbDwgFiler::kFileFiler);
        image.ids[0] = id.database()->tableId(XoDbTable::Blocks);
        for (const DirectoryEntry& entry : m_directory) {
            if (!isA(entry, XoDbLayout::desc()))
                continue;
            XoDbObjectImage layout;
            Bytes(bodyOf(entry)).image(layout, id.drawingNumber());
            // A layout refers to its block, so the block's lost link is found from the other side.
            // If no layout names the block, the second id stays as it is in a new record.
            if (std::ranges::find(layout.ids, id) != layout.ids.end())
                image.ids[1] = XoDbObjectId(id.drawingNumber(), XoDbHandle(entry.handle));
        }
        return image;
    }

    // Keeps the order of drawing if the list is complete. `owned` is in the order of creation.
    static void repairEntities(XoDbBlockTableRecord& block, const XoDbObjectIdArray& owned) {
        XoDbObjectIdArray& entities = XoDbBlockAccess::entities(block);
        XoDbObjectIdArray sorted = entities;
        // Sorts a copy to compare the lists as sets. The list 7, 5, 6 is kept if the objects found
        // are 5, 6 and 7. If 9 names the block as well, or 6 is damaged, the list is replaced by
        // the found objects in ascending order.
        std::sort(sorted.begin(), sorted.end());
        if (sorted != owned)
            entities = owned;
    }

    // Keeps the bytes alive that m_bodies points into; xodbReadDrawing gives up its own pointer.
    std::shared_ptr<const std::string> m_bytes;
    std::string_view m_bodies;  // a part of m_bytes
    std::vector<KnownClass> m_classes;
    std::vector<DirectoryEntry> m_directory;
    std::map<std::wstring, int> m_repaired, m_restored;  // by class
    bool m_isCutShort = false;
};

// Writes the bodies and the directory of all objects that xodbWalkOwned visits.
class BodyWriter {
public:
    BodyWriter(const XoDbDatabase& drawing, ClassTable& classes) : m_drawing(drawing), m_classes(classes) {}

    ErrorStatus write(std::string& bodies) {
        constexpr size_t kUsualBodySize = 512;  // without reserving, growing the string took a quarter of the time
        bodies.reserve(m_drawing.objects().size() * kUsualBodySize);
        return xodbWalkOwned(
            m_drawing, XoDbDwgFiler::kFileFiler,
            [&](XoDbObjectId id, XoDbObject& object, const XoDbObjectImage& image) {
                // Places count from the start of the string, so `bodies` must be empty at first.
                // Anything in front would shift them against the section that the reader sees.
                const size_t place = bodies.size();
                putImage(bodies, image, m_drawing.number());
                putText(bodies, xodbPictureOf(object));
                // Taken after both parts have been appended, since appending can move the string
                // and leave earlier views dangling.
                const std::string_view body = std::string_view(bodies).substr(place);
                // The directory keeps lengths in 32 bits. A larger body ends the walk with an
                // error instead of being stored with a truncated length.
                if (body.size() > 0xFFFFFFFFu)
                    return ErrorStatus::OutOfRange;
                m_directory.push_back({id.handle().value(), place, static_cast<uint32_t>(body.size()),
                                       xodbCheckSum(body), static_cast<uint32_t>(m_classes.numberOf(object))});
                return ErrorStatus::Ok;
            });
    }

    void writeDirectory(std::string& out) {
        // The walk goes from owners to what they own, not by handle. Sorting makes the differences
        // positive and small: handles 5, 9 and 10 are written as 5, 4 and 1. The bodies stay where
        // they are, as each entry has its own place.
        std::sort(m_directory.begin(), m_directory.end(),
                  [](const DirectoryEntry& a, const DirectoryEntry& b) { return a.handle < b.handle; });
        uint64_t last = 0;
        putCount(out, m_directory.size());
        for (const DirectoryEntry& entry : m_directory) {
            putCount(out, entry.handle - last);
            putCount(out, entry.classNumber);
            putCount(out, entry.place);
            putCount(out, entry.length);
            putPlain(out, entry.sum);
            last = entry.handle;
        }
    }

    XoDbContentsSums contentsSums() const {
        return contentsSumsOf(m_directory, m_classes.size(),
                              [this](size_t number) { return m_classes.nameOf(number); });
    }

private:
    const XoDbDatabase& m_drawing;
    ClassTable& m_classes;
    std::vector<DirectoryEntry> m_directory;
};

// The oldest version allows only short names without blanks. The names of "Ref|Name" records are not checked.
bool namesFitOldestVersion(const XoDbDatabase& drawing) {
    for (size_t kind = 0; kind < static_cast<size_t>(XoDbTable::Count); ++kind) {
        const auto* table = XoDbObjectAccess::peek<XoDbSymbolTable>(drawing.tableId(static_cast<XoDbTable>(kind)));
        for (const XoDbObjectId id : table ? table->records() : XoDbObjectIdArray()) {
            const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
            const std::wstring name = record ? record->name() : L"";
            if (record && !record->isDependent() && (name.size() > 31 || name.find(L' ') != std::wstring::npos))
                return false;
        }
    }
    return true;
}

// Returns whether the drawing has the objects that the rest of the code relies on. Replaces a missing current layer by
// "0", and a missing current viewport by the sheet.
bool hasRoots(XoDbDatabase& drawing) {
    for (size_t kind = 0; kind < static_cast<size_t>(XoDbTable::Count); ++kind) {
        const auto* table = XoDbObjectAccess::peek<XoDbSymbolTable>(drawing.tableId(static_cast<XoDbTable>(kind)));
        // The table in each place must also be of the kind that belongs there, as others cast by
        // the place alone. A damaged header could name the tables in a different order.
        if (!table || table->kind() != static_cast<XoDbTable>(kind))
            return false;
    }
    // Done before the test below, which asks for the current layer again. If the drawing has no
    // layer "0" either, that test fails and the drawing is refused.
    if (!XoDbObjectAccess::peek<XoDbLayerTableRecord>(drawing.header().id(XoDbSetting::CurrentLayer)))
        drawing.header().setSilently(XoDbSetting::CurrentLayer, xodbLayerId(drawing, L"0"));
    const bool areThere = XoDbObjectAccess::peek<XoDbBlockTableRecord>(drawing.modelSpaceId()) &&
                          XoDbObjectAccess::peek<XoDbDictionary>(drawing.dictionaryId(XoDbHostDictionary::Layouts)) &&
                          !xodbLayoutManager().currentLayout(&drawing).isNull() &&
                          XoDbObjectAccess::peek<XoDbLayerTableRecord>(drawing.header().id(XoDbSetting::CurrentLayer));
    if (areThere)
        drawing.spaces().leaveLostViewport();
    return areThere;
}

}  // namespace

// Visits what can be reached from the tables and the root dictionary through owning ids. Each
// object writes itself into an image, and the owned ids in that image lead on to the next ones, so
// no class needs code of its own for the walk. Objects that nobody owns are not visited, and so
// don't get into a file.
ErrorStatus xodbWalkOwned(const XoDbDatabase& drawing, int filerKind, const XoDbOwnedVisitor& visit) {
    std::vector<XoDbObjectId> open;
    std::unordered_set<XoDbObjectId> visited;
    const auto enqueue = [&](XoDbObjectId id) {
        // Erased objects and ids of other drawings are skipped. An object is entered when it is
        // first found, so one with two owners, or a ring of owners, is still visited once.
        if (id.drawingNumber() == drawing.number() && !id.isErased() && visited.insert(id).second)
            open.push_back(id);
    };
    // The last one is visited first, and the blocks with most objects last. So if a file is cut short, it still has the
    // objects through which the others are found.
    for (const XoDbObjectId table : drawing.parts().tables)
        enqueue(table);
    // Entered after the tables and taken from the end, so the root dictionary comes first.
    enqueue(drawing.rootDictionaryId());
    XoDbObjectImage image;
    while (!open.empty()) {
        const XoDbObjectId id = open.back();
        XoDbObject* object = XoDbObjectAccess::peek(id);
        open.pop_back();
        // An owner names an object that doesn't exist or can't be made. Going on would write a
        // file with a gap, so the walk ends.
        if (!object)
            return ErrorStatus::DamagedDrawing;
        // One image serves all objects, which saves allocating its buffers again each time. A
        // visitor must therefore not keep references to it after it returns.
        image.bytes.clear();
        image.ids.clear();
        image.kinds.clear();
        XoDbImageWriter filer(image, filerKind);
        if (const auto status = object->dwgOut(&filer); status != ErrorStatus::Ok)
            return status;
        for (size_t i = 0; i < image.ids.size(); ++i)
            if (image.isOwned(i))
                enqueue(image.ids[i]);
        if (const auto status = visit(id, *object, image); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

// The bodies come first because they settle the places, lengths and class numbers. The directory
// and the class list are written from these, and the start last, since it holds the sizes and
// check sums of all sections.
ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, XoDbDrawingBytes& bytes) {
    if (version == XoDb::kOldestVersion && !namesFitOldestVersion(database))
        return ErrorStatus::NameNotAllowedInVersion;
    std::string header, directory, knownClasses;
    ClassTable classes(database);
    BodyWriter objects(database, classes);
    // Discards earlier contents, since the places in the directory count from the start of
    // bytes.objects.
    bytes = {};
    if (const auto status = objects.write(bytes.objects); status != ErrorStatus::Ok)
        return status;
    writeHeader(database, header);
    objects.writeDirectory(directory);
    classes.write(knownClasses);
    bytes.start = xodbStartOfDrawing({version, header, knownClasses, directory, bytes.objects});
    // Appended after the start has been computed, so the copy counts neither in the size nor in
    // the check sum of the bodies. The directory isn't affected, as the bodies keep their places.
    bytes.objects += bytes.start;  // the copy
    // Written as eight plain bytes at the very end, not packed, so that a reader can find the copy
    // from the end of the file without knowing the rest.
    putPlain(bytes.objects, uint64_t{bytes.start.size()});
    bytes.contentsSums = objects.contentsSums();
    return ErrorStatus::Ok;
}

// Joins both parts into one string, for callers that don't write to disk. `bytes` keeps its
// contents if writing fails.
ErrorStatus xodbWriteDrawing(XoDbDatabase& database, int version, std::string& bytes) {
    XoDbDrawingBytes parts;
    const auto status = xodbWriteDrawing(database, version, parts);
    if (status == ErrorStatus::Ok)
        bytes = std::move(parts.objects.insert(0, parts.start));
    return status;
}

ErrorStatus xodbReadDrawing(XoDbDatabase& database, std::shared_ptr<const std::string> file) {
    XoDbDatabase::Parts& parts = database.parts();
    // Handles from the file would collide with those in use, so the drawing must still be empty.
    if (database.objects().size() > 0)
        return ErrorStatus::NotApplicable;
    XoDbDrawingSections sections;
    const bool isWhole = xodbSplitDrawing(*file, sections);
    std::shared_ptr<std::string> restored;
    if (parts.isRecovering) {
        // Recovery writes corrections into the bytes. The caller's string is shared and constant,
        // so this works on a copy, and `file` is pointed at it for all that follows.
        restored = std::make_shared<std::string>(*file);
        xodbRestoreStart(*restored);
        file = restored;
    }
    // Split again, because the first result points into the old string and the start may have
    // changed. In recovery a file that ends early is accepted too; otherwise the first split must
    // have succeeded.
    if (restored ? !xodbSplitDrawing(*file, sections, XoDbSplitting::CutShort) : !isWhole)
        return ErrorStatus::DamagedDrawing;

    parts.isReading = true;
    bool isGood = false;
    auto classes = readClasses(sections.classes, isGood);
    // Takes over `file`. The views in `sections` stay valid, because the string itself doesn't
    // move and the new object holds it.
    auto objects = std::make_unique<StoredObjects>(std::move(file), sections.bodies, std::move(classes));
    isGood = isGood && readHeader(database, sections.header) && objects->readDirectory(database, sections.directory);
    // Needs the directory for the places and check sums, and comes before hasRoots makes the first
    // objects from the bodies.
    if (isGood && restored)
        objects->restoreBodies(*restored);
    // The file couldn't be split as it was, yet no body is missing. So the fault lay in the first
    // part, and this tells the user that it was restored.
    if (isGood && !isWhole && !objects->isCutShort())
        objects->noteRestored(L"the first part of the file");
    if (isGood) {
        objects->countInstances(database);
        // Must precede hasRoots, which makes the tables, the model space and the layouts from
        // here.
        parts.stored = std::move(objects);
        isGood = hasRoots(database);
    }
    parts.isReading = false;
    if (!isGood) {
        // Takes back what was read, so that no ids of deleted objects stay behind in the drawing.
        // The objects go before the stored bodies that they came from.
        database.objects().deleteObjects();
        parts.stored.reset();
        parts.rootDictionary = {};
        std::fill(std::begin(parts.tables), std::end(parts.tables), XoDbObjectId());
        parts.properties = {};
        return ErrorStatus::DamagedDrawing;
    }
    parts.originalFileVersion = sections.version;
    for (const XoDbObjectId edit : xodbLongTransactions(database))
        XoDbObjectAccess::finishRestore(*XoDbObjectAccess::peek(edit));  // its originals must not be drawn
    return ErrorStatus::Ok;
}

// Makes all objects that nobody has asked for yet, then lets go of the file's bytes. Without
// `damage` an unreadable object makes the result DamagedDrawing. With it, such objects are marked
// as erased, the result is Ok, and the caller gets the losses. If nothing is stored, `damage`
// stays unchanged.
ErrorStatus xodbMakeStoredObjects(XoDbDatabase& database, XoDbDamage* damage) {
    XoDbDatabase::Parts& parts = database.parts();
    if (!parts.stored)
        return ErrorStatus::Ok;
    XoDbDamage found;
    parts.isReading = true;
    database.objects().forEach([&](XoDbHandle handle, XoDbObjectSlot& slot) {
        // Asking for the object is what makes it. A slot that still has none afterwards is counted
        // under the class from the directory.
        if (slot.object || XoDbObjectAccess::peek(XoDbObjectId(database.number(), handle)))
            return;
        ++found.dropped[slot.record->name()];
        // Without `damage` the flag keeps its value, so an object that was erased before stays
        // erased.
        slot.set(XoDbObjectSlot::kErased, damage || slot.has(XoDbObjectSlot::kErased));
    });
    parts.isReading = false;
    // The cast holds because xodbReadDrawing stores a StoredObjects there. The lists are copied
    // before the reset below destroys them, and after the loop, since making objects is what fills
    // the list of repaired ones.
    found.repaired = static_cast<const StoredObjects&>(*parts.stored).repaired();
    found.restored = static_cast<const StoredObjects&>(*parts.stored).restored();
    parts.stored.reset();
    const bool isSound = found.dropped.empty();
    if (damage)
        *damage = std::move(found);
    // Read as "(isSound || damage) ? Ok : DamagedDrawing".
    return isSound || damage ? ErrorStatus::Ok : ErrorStatus::DamagedDrawing;
}

// ---- files on disk ----

namespace {

ErrorStatus statusOf(XoFileStatus status) {
    switch (status) {
        case XoFileStatus::Ok:
            return ErrorStatus::Ok;
        case XoFileStatus::NotFound:
            return ErrorStatus::FileNotFound;
        case XoFileStatus::Busy:
            return ErrorStatus::FileHeld;
        case XoFileStatus::Full:
            return ErrorStatus::DiskFull;
        case XoFileStatus::Denied:
            return ErrorStatus::AccessDenied;
        default:
            return ErrorStatus::NotDone;
    }
}

constexpr const wchar_t* kBackupExtension = L".bak";

// Any extension but ".dwg" is kept, so that "plan.dxf" and "plan 1.5" have backups of their own beside "plan.dwg".
std::wstring backupOf(const std::wstring& path) {
    // "plan.dwg" gives "plan.bak", also if written "PLAN.DWG", while "plan.dxf" gives
    // "plan.dxf.bak" and "plan 1.5" gives "plan 1.5.bak".
    const bool isDrawing = xoEqualNoCase(XoPath::extension(path), L".dwg");
    return isDrawing ? XoPath::withExtension(path, kBackupExtension) : path + kBackupExtension;
}

}  // namespace

bool xodbIsBackup(std::wstring_view path) {
    // Follows links first, so a link with another name that leads to a backup is recognized.
    return xoEqualNoCase(XoPath::extension(XoFile::linkTarget(path)), kBackupExtension);
}

// The file stays open in `file` with the given sharing. So the caller decides how long others are
// kept from it.
ErrorStatus xodbReadFile(const wchar_t* name, XoFile& file, XoFileShare share, std::string& bytes) {
    if (!name || !*name)
        return ErrorStatus::EmptyPath;
    if (const auto status = statusOf(file.open(name, XoFileMode::Read, share)); status != ErrorStatus::Ok)
        return status;
    constexpr uint64_t kLargest = uint64_t{1} << 32;  // protects from running out of memory
    if (file.size() > kLargest)
        return ErrorStatus::DamagedDrawing;
    bytes.resize(static_cast<size_t>(file.size()));
    // Fewer bytes than the size promised count as a failure, so nobody works on a text with zeros
    // at its end. An empty file passes here and is left to the reader of its format.
    return file.read(bytes.data(), bytes.size()) == bytes.size() ? ErrorStatus::Ok : ErrorStatus::NotDone;
}

ErrorStatus xodbSummarizeFile(const wchar_t* name, XoDbFileSummary& summary) {
    XoFile file;
    std::string bytes;
    if (const auto status = xodbReadFile(name, file, XoFileShare::Everything, bytes); status != ErrorStatus::Ok)
        return status;
    // For a drawing the list of classes is enough, and no object is made. Whatever can't be split
    // as a drawing is tried as DXF, which has to be read in full into a temporary drawing.
    if (XoDbDrawingSections sections; xodbSplitDrawing(bytes, sections)) {
        summary.version = sections.version;
        bool isGood = false;
        // readClasses runs before the first pass and sets isGood, so it can be tested after the
        // loop.
        for (const KnownClass& known : readClasses(sections.classes, isGood))
            summary.classes.insert(known.stored->name);
        return isGood ? ErrorStatus::Ok : ErrorStatus::DamagedDrawing;
    }
    XoDbDatabase drawing({.withoutDocument = true});
    if (const auto status = xodbReadDxf(drawing, bytes); status != ErrorStatus::Ok)
        return status;
    summary.version = drawing.originalFileVersion();
    drawing.forEachObject(XoDbObject::desc(),
                          [&](XoDbObjectId id) { summary.classes.insert(id.runtimeClass()->name()); });
    return ErrorStatus::Ok;
}

bool XoDbKnownFile::isAt(std::wstring_view path) const {
    return !m_path.empty() && XoPath::isSame(XoFile::linkTarget(m_path), XoFile::linkTarget(path));
}

// False also if the path is another file than the known one, or if its facts can't be read, for
// example because it was deleted. The time of creation shows a file that was replaced by one of
// equal size and time of writing.
bool XoDbKnownFile::isChanged(std::wstring_view path) const {
    XoFileFacts now;
    return isAt(path) && XoFile::facts(path, now) == XoFileStatus::Ok &&
           (now.size != m_facts.size || now.written != m_facts.written || now.created != m_facts.created);
}

void XoDbKnownFile::noteWritten(std::wstring_view path) {
    // Takes the facts anew after our own save, which would otherwise look like a change by someone
    // else. Saving a copy under another path keeps the facts of the known file.
    if (m_path.empty() || isAt(path))
        *this = XoDbKnownFile(path);
}

ErrorStatus xodbReplaceFile(XoDbDatabase& drawing, const wchar_t* path, std::initializer_list<std::string_view> parts,
                            bool backup) {
    if (XoFile::isReadOnly(path))
        return ErrorStatus::FileReadOnly;
    XoFileReplacement replacement(path);
    for (const std::string_view part : parts)
        replacement.write(part.data(), part.size());
    // An empty name asks for no backup. The name comes from the path that the replacement works
    // on, which needn't be the one passed in.
    const std::wstring kept = backup ? backupOf(replacement.path()) : std::wstring();
    // readDwgFile may have left this very file open to hold its sharing, so the replacement gets
    // that handle too.
    const ErrorStatus status = statusOf(replacement.finish(kept, &drawing.parts().inputFile));
    const XoFileStatus failure = replacement.backupStatus();
    drawing.parts().lacksBackup = failure != XoFileStatus::Ok;
    // A missing backup doesn't make the save fail, since the new contents are on disk. The user is
    // told, and lacksBackup remembers it.
    if (status == ErrorStatus::Ok && drawing.parts().lacksBackup)
        xoutPrintf(L"\n%s was saved, but what it held before could not be kept as %s: %s.", path, kept,
                   voloErrorStatusText(statusOf(failure)));
    return status;
}

ErrorStatus XoDbDatabase::readDwgFile(const wchar_t* name, int shareMode, bool, const wchar_t*) {
    XoFile file;
    auto bytes = std::make_shared<std::string>();
    const XoFileShare share = shareMode == kReadOnlySharing ? XoFileShare::Reading
                              : shareMode == kNoSharing     ? XoFileShare::Nothing
                                                            : XoFileShare::Everything;
    XoDbKnownFile known(name ? name : L"");  // before reading, so that no later change is missed
    if (const auto status = xodbReadFile(name, file, share, *bytes); status != ErrorStatus::Ok)
        return status;
    if (const auto status = xodbReadDrawing(*this, std::move(bytes)); status != ErrorStatus::Ok)
        return status;
    // Keeping the file open is what holds the lock for as long as the drawing lives or until
    // closeInput. With sharing for everything there is nothing to hold, and the file closes when
    // this function returns.
    if (share != XoFileShare::Everything)
        parts().inputFile = std::move(file);
    parts().fileName = name;
    parts().knownFile = std::move(known);
    xodbEventSink()->drawingRead(this);
    // Cleared after the event, so what its receivers change while the drawing is being opened
    // doesn't count as a modification.
    parts().isModified = false;
    return shareMode == kReadCompletely ? closeInput() : ErrorStatus::Ok;
}

ErrorStatus XoDbDatabase::closeInput(bool readAll) {
    // Stored objects can still be made after this, as the bytes of the file are in memory.
    parts().inputFile.close();
    return readAll ? xodbMakeStoredObjects(*this) : ErrorStatus::Ok;
}

ErrorStatus XoDbDatabase::recoverDwgFile(const wchar_t* name, int* droppedObjects) {
    // The hooks begin something that ends when the document is opened. The drawing of a reference has no document.
    if (parts().journal.isRecording())
        for (XoDbRecover* hook : std::vector(xodbRecoverHooks()))
            hook->recoverBegins(this);
    XoDbDamage damage;
    // Must stay set during both steps: xodbReadDrawing then restores the file, and
    // StoredObjects::make repairs instead of giving up. It is cleared before the status is tested,
    // so a failure doesn't leave it on.
    parts().isRecovering = true;
    ErrorStatus status = readDwgFile(name);
    if (status == ErrorStatus::Ok)
        status = xodbMakeStoredObjects(*this, &damage);
    parts().isRecovering = false;
    if (status != ErrorStatus::Ok)
        return status;
    parts().isPartlyRead = true;
    xodbAddMissingDictionaries(*this);
    const XoDbDxfReport report{.leftOut = damage.dropped, .changed = damage.repaired, .restored = damage.restored};
    if (!report.isEmpty())
        xoutReportFailure(xoFormat(L"\n%s is damaged. %s", name, report.text()));
    // Set on success alone. Adds up all classes, so 3 lost lines and 2 lost circles give 5;
    // repaired objects are not included.
    if (droppedObjects) {
        *droppedObjects = 0;
        for (const auto& [kind, count] : damage.dropped)
            *droppedObjects += count;
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbDatabase::saveAs(const wchar_t* name, bool backup, int version, const void*) {
    if (!name || !*name)
        return ErrorStatus::EmptyPath;
    if (xodbIsShownReference(*this, name))
        return ErrorStatus::FileHeld;  // the drawing would replace its reference, and then refer to itself
    if (parts().knownFile.isChanged(name))
        return ErrorStatus::FileChanged;
    // Runs before the drawing is turned into bytes, so changes made by the receivers get into the
    // file. A refusal leaves the file untouched.
    if (!xodbEventSink()->saveBegins(this, name))
        return ErrorStatus::InvalidInput;
    // The whole file is built in memory before the disk is touched, so an object that can't be
    // written doesn't cost the user the existing file.
    XoDbDrawingBytes bytes;
    if (const auto status = xodbWriteDrawing(*this, version, bytes); status != ErrorStatus::Ok)
        return status;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // A replaced file must be known as our own.
    if (const auto status = xodbReplaceFile(*this, name, {bytes.start, bytes.objects}, backup);
        status != ErrorStatus::Ok)
        return status;
    // The first save names the drawing. Later ones under another path leave the name as it is, and
    // noteWritten follows the same rule for the known file.
    if (parts().fileName.empty())
        parts().fileName = name;
    parts().knownFile.noteWritten(name);
    parts().contentsSums = std::move(bytes.contentsSums);
    parts().originalFileVersion = version;
    parts().hasBeenSaved = true;
    parts().keepsStoredPreview = false;
    return ErrorStatus::Ok;
}
