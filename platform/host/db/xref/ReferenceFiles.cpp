/*
 * Walks down from the root drawing and settles for its reference records which loaded file they
 * show. Resolution turns the path of a record into a file, takes it from the loadedFiles of the
 * root or reads it through loadFile, and keeps the outcome in the references of the drawing that
 * holds the record. The first record to reach a drawing gives its symbols a prefix and leads the
 * walk into it; later ones are only added to its list. A loaded entry keeps its address when its
 * drawing is replaced, so states can point to it. After a reload, xodbResolveReferences has to
 * fill in the references of the new drawing.
 */
#include "host/db/xref/ReferenceFiles.h"

#include "host/db/ObjectAccess.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/xref/DependentSymbols.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/LibraryRange.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

// The first one is the host's own. The last one is used, until its module is unloaded.
std::vector<XoDbFileFinder> finders;
const XoRxLeftoverCheck kForgetsFinders(L"a file finder",
                                        [](const XoRxLibraryRange& library) { return library.eraseFrom(finders); });

// Compares only size and time of writing. A change that keeps both goes unnoticed.
bool areSame(const XoFileFacts& a, const XoFileFacts& b) {
    return a.size == b.size && a.written == b.written;
}

// False also if the facts can't be read, so a file that was deleted or can't be reached keeps the
// drawing that was loaded from it.
bool hasChanged(const XoDbLoadedReference& file) {
    XoFileFacts now;
    return XoFile::facts(file.path, now) == XoFileStatus::Ok && !areSame(now, file.facts);
}

std::unique_ptr<XoDbDatabase> newDrawing() {
    return std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
}

// Reads into a local entry and moves it to `file` only at the end, so after a failure `file` is as
// before.
ErrorStatus readReference(XoDbDatabase& root, const std::wstring& path, XoDbLoadedReference& file) {
    XoDbLoadedReference read;
    read.path = path;
    XoFile::facts(path, read.facts);  // before reading, so that a change meanwhile is noticed
    read.drawing = newDrawing();
    ErrorStatus status = read.drawing->readDwgFile(path.c_str());
    const auto& stored = read.drawing->parts().stored;
    // Damage can also show after a successful reading, as a count of damaged objects. Both cases
    // lead to recovery, which starts with a new drawing because the first one is already partly
    // filled.
    if (status == ErrorStatus::DamagedDrawing || (status == ErrorStatus::Ok && stored && stored->countDamaged() > 0)) {
        read.drawing = newDrawing();
        status = read.drawing->recoverDwgFile(path.c_str(), &read.damagedObjects);
    }
    if (status != ErrorStatus::Ok)
        return status;
    read.drawing->parts().root = &root;
    file = std::move(read);
    return ErrorStatus::Ok;
}

// Returns the former drawing.
std::unique_ptr<XoDbDatabase> replace(XoDbLoadedReference& loaded, XoDbLoadedReference read) {
    // Must come before the swap, while `loaded` still has the former facts. With a count of 2,
    // reading an unchanged file again leaves 2, and reading a changed one gives 3.
    read.changesByOthers = loaded.changesByOthers + (areSame(read.facts, loaded.facts) ? 0 : 1);
    // Swaps the contents, not the entries, so pointers to `loaded` in the reference states stay
    // valid and lead to the new drawing.
    std::swap(loaded, read);
    return std::move(read.drawing);
}

XoDbLoadedReference* findLoaded(const XoDbDatabase& root, const std::wstring& file) {
    for (const auto& loaded : root.parts().loadedFiles)
        if (XoPath::isSame(loaded->path, file))
            return loaded.get();
    return nullptr;
}

// An edit in place is a long transaction of the root whose origin block lies in the drawing of the
// file.
bool isBeingEdited(const XoDbDatabase& root, const XoDbLoadedReference& file) {
    return std::ranges::any_of(xodbLongTransactions(root), [&](XoDbObjectId id) {
        return XoDbObjectAccess::peek<XoDbLongTransaction>(id)->originBlock().database() == file.drawing.get();
    });
}

// See xodbLoadReferenceFile. `known` is the file if it was loaded before.
XoDbLoadedReference* loadFile(XoDbDatabase& root, XoDbLoadedReference* known, const std::wstring& file,
                              ErrorStatus& failure) {
    // A drawing that is shown stays until the user reloads it.
    if (known && (!known->drawing->parts().shownBy.isEmpty() || !hasChanged(*known)))
        return known;
    // Read apart from the known entry: if this fails, that entry stays in the list with its former
    // drawing, though the caller gets null.
    auto loaded = std::make_unique<XoDbLoadedReference>();
    failure = readReference(root, file, *loaded);
    if (failure != ErrorStatus::Ok)
        return nullptr;
    if (known) {
        // The former drawing is destroyed here. That is possible because its shownBy was empty, as
        // checked above.
        replace(*known, std::move(*loaded));
        return known;
    }
    return root.parts().loadedFiles.emplace_back(std::move(loaded)).get();
}

class Resolution {
public:
    Resolution(XoDbDatabase& root, XoDbResolving options)
        : m_root(root), m_options(options), m_symbols(root, options.isUndoing) {}

    void run() {
        visit(m_root);
        // Written only after the whole walk, because loadFile needs the lists of the previous run
        // meanwhile. A file that was not reached gets an empty list here, so it can be read again
        // once it changes.
        for (const auto& file : m_root.parts().loadedFiles)
            file->drawing->parts().shownBy = m_shownBy[file->drawing.get()];
        m_symbols.eraseLeftovers();
    }

private:
    // Resolves the records of one drawing and goes depth first into the drawings they show. States
    // of erased records are dropped first; the others serve as the former states for resolved().
    void visit(XoDbDatabase& drawing) {
        auto& references = drawing.parts().references;
        std::erase_if(references, [](const auto& entry) { return entry.first.isErased(); });
        m_above.push_back(&drawing);
        for (const XoDbObjectId id : xodbReferenceBlocks(drawing)) {
            const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
            XoDbReferenceState& state = references[id];
            state = resolved(drawing, *block, state);
            if (!state.loaded)
                continue;
            XoDbDatabase& shown = *state.loaded->drawing;
            XoDbObjectIdArray& shownBy = m_shownBy[&shown];
            shownBy.append(id);
            // Only the first record that shows a drawing gets here. If records A and B show one
            // file, its symbols are forwarded once, under the prefix from A, and B is only
            // appended to the list.
            if (shownBy.size() == 1) {
                const std::wstring prefix = prefixFor(*block, state.loaded->path);
                // If references were only removed, the symbols are kept where possible, and
                // forwarded again only if keep() refuses.
                if (!m_options.onlyRemoved || !m_symbols.keep(shown, prefix))
                    m_symbols.forward(shown, prefix);
                visit(shown);
            }
        }
        // Before the calls below, the drawings under this one are resolved, so the edits find the
        // final state.
        m_above.pop_back();
        for (const XoDbObjectId edit : xodbLongTransactions(drawing))
            XoDbObjectAccess::peek<XoDbLongTransaction>(edit)->referencesResolved();
    }

    // Returns the name of the block record, with a number if another file has that name already. The references of the
    // root drawing itself always keep theirs.
    std::wstring prefixFor(const XoDbBlockTableRecord& block, const std::wstring& file) {
        // The comparison with the records of the root matters when a nested record comes first. If
        // a nested "A" shows another file than the root's own "A", it is refused that name even
        // though the root's record has not been visited yet.
        const std::wstring prefix = xodbNumberedName(block.name(), [&](const std::wstring& name) {
            return !m_prefixes.contains(xoUpper(name)) && !isNameOfOtherFile(name, file);
        });
        m_prefixes.insert(xoUpper(prefix));
        return prefix;
    }
    bool isNameOfOtherFile(const std::wstring& name, const std::wstring& file) const {
        const XoDbObjectId id = xodbFindRecord(m_root, XoDbTable::Blocks, name.c_str());
        const auto* block = XoDbObjectAccess::peekOwn<XoDbBlockTableRecord>(id);
        if (!block || !block->isFromExternalReference())
            return false;
        // The record may not have been visited in this run, so its state is used only if it was
        // made for the present path. Otherwise the file is searched.
        const auto known = m_root.parts().references.find(id);  // can be from before a change of the path
        const bool isKnown =
            known != m_root.parts().references.end() && known->second.loaded && known->second.path == block->pathName();
        const std::wstring itsFile =
            isKnown ? known->second.loaded->path : xodbFindReferenceFile(m_root.getFilename(), block->pathName());
        return !XoPath::isSame(itsFile, file);
    }

    // Works out the new state from the path of the record and its former state. Unloaded records
    // get an empty state, and so do overlays below the root, since an overlay is shown only in the
    // drawing that refers to it directly.
    XoDbReferenceState resolved(const XoDbDatabase& drawing, const XoDbBlockTableRecord& block,
                                const XoDbReferenceState& former) const {
        const bool isNestedOverlay = &drawing != &m_root && block.isFromOverlayReference();
        if (XoDbBlockAccess::isUnloaded(block) || isNestedOverlay)
            return {};
        XoDbReferenceState state{.path = block.pathName()};
        // A failure is kept without searching the disk again, unless retriesFailed is set. A
        // circular reference is the exception: it depends on the drawings above, which can change
        // without any change of this path.
        const bool isKnown = former.path == state.path, wasCircular = former.failure == ErrorStatus::BlockInsideItself;
        if (isKnown && former.failure != ErrorStatus::Ok && !wasCircular && !m_options.retriesFailed)
            return former;
        XoDbLoadedReference* const known = isKnown ? former.loaded : nullptr;
        // While the path is unchanged, a loaded reference keeps its file, even if a search would
        // now lead to another one.
        const std::wstring file = known ? known->path : xodbFindReferenceFile(drawing.getFilename(), state.path);
        if (file.empty())
            state.failure = ErrorStatus::FileNotFound;
        else if (isAbove(file))
            state.failure = XoPath::isSame(XoPath::joined(XoPath::folder(drawing.getFilename()), state.path), file)
                                ? ErrorStatus::BlockInsideItself
                                : ErrorStatus::FileNotFound;  // another file was meant
        else
            state.loaded = load(known ? known : findLoaded(m_root, file), file, state.failure);
        return state;
    }

    // A drawing that has been visited must not be replaced, even if its file changes meanwhile.
    XoDbLoadedReference* load(XoDbLoadedReference* known, const std::wstring& file, ErrorStatus& failure) const {
        // Its drawing is a key of m_shownBy and its symbols are already forwarded. Replacing it
        // would leave both tied to a destroyed drawing.
        const bool isVisited = known && m_shownBy.contains(known->drawing.get());
        return isVisited ? known : loadFile(m_root, known, file, failure);
    }

    bool isAbove(const std::wstring& file) const {
        return std::ranges::any_of(
            m_above, [&](const XoDbDatabase* above) { return XoPath::isSame(above->getFilename(), file); });
    }

    XoDbDatabase& m_root;
    const XoDbResolving m_options;
    XoDbDependentSymbols m_symbols;
    std::unordered_map<const XoDbDatabase*, XoDbObjectIdArray> m_shownBy;
    std::unordered_set<std::wstring> m_prefixes;  // in upper case
    std::vector<const XoDbDatabase*> m_above;     // the drawings through which the present one is shown
};

}  // namespace

void xodbResolveReferences(XoDbDatabase& root, XoDbResolving options) {
    Resolution(root, options).run();
}

// The same finder set twice in a row is entered once. Null drops all but the first: host, a, b
// becomes host.
void xodbSetFileFinder(XoDbFileFinder finder) {
    if (finder && (finders.empty() || finders.back() != finder))
        finders.push_back(finder);
    else if (!finder && !finders.empty())
        finders.resize(1);
}

std::wstring xodbFindReferenceFile(std::wstring_view drawing, const std::wstring& path) {
    const std::wstring folder = XoPath::folder(drawing), name = XoPath::name(path);
    const auto find = [&](const std::wstring& file) {
        const std::wstring candidate = XoPath::joined(folder, file);
        return XoFile::exists(candidate) && !XoFile::isFolder(candidate) ? XoPath::full(candidate) : std::wstring();
    };
    // A file at the path itself is returned at once, even if it is the drawing, so that a circular
    // reference can be reported as such. What the searches below find is dropped in that case.
    std::wstring found = find(path);
    if (!found.empty())
        return found;
    found = find(name);
    // The finder is asked for the whole path first, and for the bare name only if that gave
    // nothing.
    for (const std::wstring& searched : {path, name})
        if (found.empty() && !finders.empty())
            found = finders.back()(searched.c_str());
    return XoPath::isSame(found, drawing) ? std::wstring() : found;
}

bool xodbIsShownThrough(const XoDbDatabase& drawing, const std::wstring& file) {
    // Climbs from a drawing to the one that holds its xrefBlockId, and ends where there is no such
    // block.
    for (const XoDbDatabase* above = &drawing; above; above = above->xrefBlockId().database())
        if (XoPath::isSame(above->getFilename(), file))
            return true;
    return false;
}

XoDbLoadedReference* xodbLoadedReference(XoDbObjectId block) {
    const XoDbDatabase* host = block.isErased() ? nullptr : block.database();
    if (!host)
        return nullptr;
    const auto& references = host->parts().references;
    const auto at = references.find(block);
    return at == references.end() ? nullptr : at->second.loaded;
}

bool xodbIsBeingEdited(const XoDbDatabase& root, const std::wstring& file) {
    const XoDbLoadedReference* const loaded = findLoaded(root, file);
    return loaded && isBeingEdited(root, *loaded);
}

XoDbLoadedReference* xodbLoadReferenceFile(XoDbDatabase& root, const std::wstring& file, ErrorStatus& failure) {
    return loadFile(root, findLoaded(root, file), file, failure);
}

// Refuses a file that is being edited. A file that isn't loaded yet is just loaded, and nothing is
// added to `former`.
ErrorStatus xodbReloadReferenceFile(XoDbDatabase& root, const std::wstring& file,
                                    std::vector<std::unique_ptr<XoDbDatabase>>& former) {
    const auto readAgain = [&](XoDbLoadedReference& loaded) {
        XoDbLoadedReference read;
        const auto status =
            isBeingEdited(root, loaded) ? ErrorStatus::FileHeld : readReference(root, loaded.path, read);
        if (status == ErrorStatus::Ok)
            former.push_back(replace(loaded, std::move(read)));
        return status;
    };
    XoDbLoadedReference* const known = findLoaded(root, file);
    if (!known) {
        auto status = ErrorStatus::Ok;
        xodbLoadReferenceFile(root, file, status);
        return status;
    }
    // Collected before the file is read again, since its new drawing has no resolved references to
    // walk through. The pointers outlast the reading, because replace() keeps the entries.
    std::vector<XoDbLoadedReference*> changedBelow;
    xodbForEachReference(*known->drawing, [&](XoDbObjectId, const XoDbReferenceState& state) {
        if (state.loaded && hasChanged(*state.loaded))
            changedBelow.push_back(state.loaded);
    });
    const auto status = readAgain(*known);
    if (status == ErrorStatus::Ok)
        for (XoDbLoadedReference* loaded : changedBelow)
            readAgain(*loaded);  // one that can't be read stays as it was
    return status;
}

void xodbForEachReference(const XoDbDatabase& drawing,
                          const std::function<void(XoDbObjectId, const XoDbReferenceState&)>& call) {
    std::vector<const XoDbDatabase*> drawings{&drawing};
    // Goes by index because push_back can move the vector. The inner loop isn't affected, as it
    // runs over a map that belongs to the drawing.
    for (size_t i = 0; i < drawings.size(); ++i)  // grows meanwhile
        for (const auto& [block, state] : drawings[i]->parts().references) {
            if (block.isErased())
                continue;
            call(block, state);
            const XoDbDatabase* shown = state.loaded ? state.loaded->drawing.get() : nullptr;
            if (shown && std::ranges::find(drawings, shown) == drawings.end())
                drawings.push_back(shown);
        }
}
