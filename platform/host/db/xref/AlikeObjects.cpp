/*
 * Compares two objects by filing each into an image in memory and comparing the images: the bytes,
 * the kinds of ids, the real numbers with a tolerance, and then the ids one by one. Where ids lead
 * to further objects, the pair goes on a list and is compared in the same way, until a difference
 * turns up or the list is empty. For blocks of external references, only what they show is
 * compared.
 */
#include "host/db/xref/AlikeObjects.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "host/db/ObjectAccess.h"
#include "host/db/cloning/CloneTracker.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/xref/DependentSymbols.h"
#include "host/db/xref/ReferenceFiles.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// Keeps the real numbers apart from the rest, since these can differ by rounding.
struct Values : XoDbObjectImage {
    std::vector<double> numbers;
};

class ValueWriter : public XoDbImageWriter {
public:
    explicit ValueWriter(Values& values) : XoDbImageWriter(values, XoDbDwgFiler::kDrawingFiler), m_values(values) {}
    bool wantsFrames() const override { return false; }
    ErrorStatus writeDouble(double value) override {
        m_values.numbers.push_back(value);
        return ErrorStatus::Ok;
    }

private:
    Values& m_values;
};

bool isSameNumber(double a, double b) {
    constexpr double kRounding = 1e-9, kRelativeRounding = 1e-12;
    // The relative tolerance takes over above 1000: near 1000000 numbers may differ by 1e-6, near
    // 5 by 1e-9. Equality is tested first because the difference of two equal infinities is NaN.
    return a == b || std::abs(a - b) <= std::max(kRounding, kRelativeRounding * std::max(std::abs(a), std::abs(b)));
}

// Reads what counts in a comparison: everything but the owner, and the name of a table record.
bool readValues(const XoDbObject& object, Values& image) {
    ValueWriter filer(image);
    if (const auto* record = xoCast<XoDbSymbolTableRecord>(&object)) {
        // Files the name alone to learn how many bytes it takes, then cuts that many from the
        // front of the image. This relies on records filing their name before anything else that
        // goes into the bytes.
        XoDbObjectImage name;
        XoDbImageWriter(name, filer.kind()).writeString(record->name());
        const bool isRead = XoDbBlockAccess::fileOut(*record, filer) == ErrorStatus::Ok;
        image.bytes.erase(0, name.bytes.size());
        return isRead;
    }
    const bool isRead = object.dwgOut(&filer) == ErrorStatus::Ok;
    // This relies on dwgOut filing the owner as the first id. Ids and kinds both lose their first
    // entry, so that they stay in step.
    image.ids.erase(image.ids.begin());  // the owner
    image.kinds.erase(0, 1);
    return isRead;
}

// The drawing's record "Ref|Name" counts like the record "Name" of the reference, for which it stands.
bool haveSameNames(const XoDbObject& a, const XoDbObject& b) {
    const auto* first = xoCast<XoDbSymbolTableRecord>(&a);
    const auto* second = xoCast<XoDbSymbolTableRecord>(&b);
    return !first || !second || xoEqualNoCase(xodbNameInReference(first->name()), xodbNameInReference(second->name()));
}

// Returns the name under which copies find the object in their drawing, whatever its values there are. Returns an empty
// name for other objects, such as styles.
std::wstring nameToFind(const XoDbObject& object) {
    if (const auto* record = xoCast<XoDbSymbolTableRecord>(&object))
        return xoCast<XoDbBlockTableRecord>(record) ? std::wstring() : record->name();
    const auto* dictionary = XoDbObjectAccess::peekOwn<XoDbDictionary>(object.ownerId());
    const bool isKept = xodbCloneTracker() && xodbCloneTracker()->keepsBoth(object);
    // Objects of which the tracker keeps both, and entries whose key starts with an asterisk, get
    // no name, so their contents are compared.
    const std::wstring key = dictionary && !isKept ? dictionary->nameOf(object.id()) : std::wstring();
    return key.starts_with(L'*') ? std::wstring() : key;
}

std::wstring fileShownBy(const XoDbBlockTableRecord& block) {
    // A file that isn't found is represented by its stored path, so two missing files can still
    // count as the same.
    const std::wstring file = xodbFindReferenceFile(block.database()->getFilename(), block.pathName());
    return file.empty() ? block.pathName() : file;
}

}  // namespace

bool xodbAreAlike(const XoDbObject& a, const XoDbObject& b, XoDbCompared compared,
                  const XoDbCounterparts& counterparts) {
    using Pair = std::pair<const XoDbObject*, const XoDbObject*>;
    std::vector<Pair> waiting{{&a, &b}};
    // Holds all pairs that were ever put on the list, since objects that refer to each other in a
    // circle would otherwise be compared without end. A pair met again can be skipped, because a
    // difference in it makes the whole result false anyway.
    std::set<Pair> known{waiting.front()};
    while (!waiting.empty()) {
        const auto [first, second] = waiting.back();
        waiting.pop_back();
        const auto *block = xoCast<XoDbBlockTableRecord>(first), *otherBlock = xoCast<XoDbBlockTableRecord>(second);
        if (block && otherBlock && (block->isFromExternalReference() || otherBlock->isFromExternalReference())) {
            if (!xodbShowTheSame(*block, *otherBlock))
                return false;
            continue;
        }
        Values image, other;
        if (first->isA() != second->isA() || !readValues(*first, image) || !readValues(*second, other) ||
            image.bytes != other.bytes || image.kinds != other.kinds ||
            !std::ranges::equal(image.numbers, other.numbers, &isSameNumber))
            return false;
        for (size_t i = 0; i < image.ids.size(); ++i) {
            if (image.ids[i].isNull() && other.ids[i].isNull())
                continue;
            // A listed counterpart settles the matter without a look at the objects, so even with
            // Alone a reference to a listed object is allowed.
            if (const auto counterpart = counterparts.find(image.ids[i]); counterpart != counterparts.end()) {
                if (counterpart->second != other.ids[i])
                    return false;
                continue;
            }
            const Pair next(XoDbObjectAccess::peekOwn(image.ids[i]), XoDbObjectAccess::peekOwn(other.ids[i]));
            if (compared == XoDbCompared::Alone || !next.first || !next.second)
                return false;
            // Two layers "Walls" with different colours pass here, as the name settles it. If both
            // names are empty, the contents are compared; if only one is, the objects differ.
            // Owned objects take the other branch, where the names of records must match and the
            // contents are compared as well.
            if (compared == XoDbCompared::ByContents && !image.isOwned(i)) {
                const std::wstring name = nameToFind(*next.first);
                if (!xoEqualNoCase(name, nameToFind(*next.second)))
                    return false;
                if (!name.empty())
                    continue;
            } else if (!haveSameNames(*next.first, *next.second)) {
                return false;
            }
            if (known.insert(next).second)
                waiting.push_back(next);
        }
    }
    return true;
}

// The unit and the origin are those that the file had when it was attached.
bool xodbShowTheSame(const XoDbBlockTableRecord& a, const XoDbBlockTableRecord& b) {
    // The search for the files comes last, so it is skipped if a simpler test fails.
    return a.isFromExternalReference() && b.isFromExternalReference() &&
           a.isFromOverlayReference() == b.isFromOverlayReference() &&
           XoDbBlockAccess::isUnloaded(a) == XoDbBlockAccess::isUnloaded(b) &&
           a.insertionUnits() == b.insertionUnits() && a.origin().isEqualTo(b.origin()) &&
           XoPath::isSame(fileShownBy(a), fileShownBy(b));
}
