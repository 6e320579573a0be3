/*
 * Decides which display configuration applies inside block references, and keeps that choice when
 * external references become ordinary blocks. For the latter, keepConfiguration asks
 * xrefDisplayConfiguration what a reference has shown, lets ConfigurationCopier bring it into the
 * drawing, and writes the resulting name on the reference, where the same search finds it later.
 * The copier works downwards from a configuration to its sets and their representations, and
 * reuses what the target already has. ZelNestedViewScope applies a configuration to a stream for
 * as long as the scope lives.
 */
#include "base/display/NestedView.h"

#include "base/app/Messages.h"
#include "base/display/DisplayManager.h"
#include "base/display/StreamVolo.h"
#include "base/session/RecordImport.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolNames.h"

namespace {

// A reference with this in place of a name ends the search, so the references inside it are not
// asked.
constexpr wchar_t kStopLooking[] = L"/";

// Without a configuration the stream's own set applies. The result is null if the configuration
// can't be opened.
XoDbObjectId displaySetFor(const ZelStreamVolo& stream, XoDbObjectId configuration) {
    if (configuration.isNull())
        return Zel::displaySetId(stream);
    const XoDbOpened<ZelDbDispRepConfig> opened(configuration);
    return opened ? opened->setIdFor(stream.viewDirection()) : XoDbObjectId();
}

}  // namespace

// A configuration found by name is returned at once. The current configuration of an overlay is
// only remembered while the search goes on, so it counts if no reference further in leads to a
// named one.
XoDbObjectId Zel::xrefDisplayConfiguration(const XoDbObjectIdArray& path) {
    XoDbObjectId found;
    for (const XoDbObjectId id : path) {
        const XoDbOpened<XoDbBlockReference> reference(id);
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        if (!reference || !block)
            continue;
        const ZelRmCString name = ZelDisplayManager::xrefConfiguration(*reference);
        if (name == kStopLooking)
            break;
        // Such a reference makes no choice, so its drawing need not be looked at.
        if (name.isEmpty() && !block->isFromOverlayReference())
            continue;
        XoDbDatabase* const external = block->referenceDatabase();
        if (block->isFromExternalReference() && !external)
            continue;  // it shows nothing
        // For an ordinary block there is no external drawing, and the name is looked up in the
        // drawing that holds the block. This is how a bound reference finds its copied
        // configuration.
        ZelDisplayManager* const display =
            zelBaseDisplayManager(zelBaseSession(), external ? external : block->database());
        if (!display)
            continue;
        display->addMissingRepresentations();
        if (const XoDbObjectId named = display->configurations().idOf(name.c_str()); !named.isNull())
            return named;
        // An overlay also gets here if it names a configuration that its drawing doesn't have.
        if (external && block->isFromOverlayReference())
            found = display->currentConfigurationId();
    }
    return found;
}

namespace {

// Gives a drawing the configurations of another one.
class ConfigurationCopier {
public:
    ConfigurationCopier(const ZelDisplayManager& source, const ZelDisplayManager& target)
        : m_source(source), m_target(target) {}

    // Returns the name of a configuration in the target that shows the same. The target gets a copy, with a number in
    // its name if needed, unless it has one already.
    ZelRmCString nameFor(const ZelDbDispRepConfig& original) const {
        ZelDict configurations = m_target.configurations();
        // A name will do if it is free or if its owner shows the same. Binding a second reference
        // to the same file therefore finds the first copy instead of adding another. A different
        // configuration under that name makes the search go on to a numbered one.
        const std::wstring name = xodbNumberedName(original.objectName(), [&](const std::wstring& free) {
            const XoDbOpened<ZelDbDispRepConfig> present(configurations.idOf(free.c_str()));
            return !present || areAlike(original, *present);
        });
        // A name that is taken at this point belongs to a configuration that is alike, since the
        // search passes over the others.
        if (configurations.has(name.c_str()))
            return name;
        auto copy = std::make_unique<ZelDbDispRepConfig>();
        // The sets come first, because the configuration refers to them by their ids in the
        // target. A null set stays null.
        copy->setDefaultSetId(copyOfSet(original.defaultSetId()));
        for (const auto direction : kDirections)
            copy->setSetId(direction, copyOfSet(original.setId(direction)));
        addTo(configurations, name, std::move(copy));
        return name;
    }

private:
    using Config = ZelDbDispRepConfig;
    // Copying and comparing both go through this list. A direction left out here would be lost in
    // the copy without being noticed in the comparison.
    static constexpr Config::Direction kDirections[] = {Config::kTop,  Config::kBottom, Config::kFront,
                                                        Config::kBack, Config::kLeft,   Config::kRight};

    template <class Record>
    static void addTo(ZelDict& dictionary, const std::wstring& name, std::unique_ptr<Record> record) {
        // Once the dictionary has accepted the record, the unique_ptr must give it up, and it is
        // only closed. After a failure, which is reported, the unique_ptr still owns the record
        // and deletes it.
        const Volo::ErrorStatus status = dictionary.add(name.c_str(), record.get());
        zelBaseReportStatus(status);
        if (status == Volo::ErrorStatus::Ok)
            record.release()->close();
    }

    // The names of the representations in a set.
    static ZelRmCStringArray contentsOf(XoDbObjectId id, const ZelDisplayManager& manager) {
        // Ids differ between drawings, so names are what can be compared and copied. A null id
        // gives an empty list.
        ZelRmCStringArray names;
        if (const XoDbOpened<ZelDbDispRepSet> set(id); set)
            for (const XoDbObjectId representation : set->repIds())
                names.append(manager.representations().nameOf(representation));
        return names;
    }

    bool areAlike(const Config& original, const Config& present) const {
        const auto isAlike = [&](XoDbObjectId set, XoDbObjectId presentSet) {
            // The null test is needed because contentsOf returns an empty list both for no set and
            // for a set without representations.
            return set.isNull() == presentSet.isNull() && areAlike(set, presentSet);
        };
        return isAlike(original.defaultSetId(), present.defaultSetId()) &&
               std::ranges::all_of(kDirections, [&](Config::Direction direction) {
                   return isAlike(original.setId(direction), present.setId(direction));
               });
    }

    // Missing representations were added at the end of a set, so the order doesn't count.
    bool areAlike(XoDbObjectId set, XoDbObjectId presentSet) const {
        ZelRmCStringArray contents = contentsOf(set, m_source), present = contentsOf(presentSet, m_target);
        std::ranges::sort(contents);
        std::ranges::sort(present);
        return contents == present;
    }

    XoDbObjectId copyOfSet(XoDbObjectId id) const {
        if (id.isNull())
            return {};
        ZelDict sets = m_target.sets();
        // The same rule as for configurations: a set is shared if its contents are alike, and gets
        // a numbered name if another set has its own.
        const std::wstring name = xodbNumberedName(m_source.sets().nameOf(id), [&](const std::wstring& free) {
            const XoDbObjectId present = sets.idOf(free.c_str());
            return present.isNull() || areAlike(id, present);
        });
        if (!sets.has(name.c_str())) {
            auto copy = std::make_unique<ZelDbDispRepSet>();
            // The representations are brought over before the set is added, so that it can hold
            // their ids in the target.
            for (const ZelRmCString& representation : contentsOf(id, m_source))
                copy->add(copyOfRepresentation(representation));
            addTo(sets, name, std::move(copy));
        }
        // Looked up by name in either case, whether the set was there before or has just been
        // added. The id is null if adding failed.
        return sets.idOf(name.c_str());
    }

    XoDbObjectId copyOfRepresentation(const ZelRmCString& name) const {
        const ZelDict representations = m_target.representations();
        // A representation that the target has under this name is used as it is, even if its
        // settings differ. Only a missing one is imported.
        if (!representations.has(name.c_str()))
            zelBaseReportStatus(
                Zel::importRecords({m_source.representations().idOf(name.c_str())}, representations.database()));
        return representations.idOf(name.c_str());
    }

    const ZelDisplayManager &m_source, &m_target;
};

// Lets a reference in the drawing, which shows an ordinary block from now on, choose the configuration with which
// `original` has shown its file.
void keepConfiguration(XoDbObjectId original, XoDbObjectId bound) {
    // The path has just this one reference, so what an outer reference chooses plays no part.
    const XoDbOpened<ZelDbDispRepConfig> shown(Zel::xrefDisplayConfiguration({original}));
    XoDbDatabase* const drawing = bound.database();
    // A configuration that is already in the drawing needs no copy.
    if (!shown || shown->database() == drawing)
        return;
    const ZelDisplayManager* const source = zelBaseDisplayManager(zelBaseSession(), shown->database());
    ZelDisplayManager* const target = zelBaseDisplayManager(zelBaseSession(), drawing);
    if (!source || !target || target->currentConfiguration().isNull())
        return;
    // The name can differ from that of `shown`, if the drawing has another configuration under it.
    // The reference must then get the new one.
    const ZelRmCString name = ConfigurationCopier(*source, *target).nameFor(*shown);
    const XoDbOpened<XoDbBlockReference> reference(bound, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    // An overlay may not have chosen it by name.
    if (reference && ZelDisplayManager::xrefConfiguration(*reference) != name &&
        target->configurations().idOf(name.c_str()) != target->currentConfiguration())
        zelBaseReportStatus(ZelDisplayManager::setXrefConfiguration(*reference, name));
}

}  // namespace

void Zel::keepXrefConfigurations(XoDbObjectId id) {
    XoDbObjectIdArray references;
    if (const XoDbOpened<XoDbBlockTableRecord> block(id); block)
        block->referenceIds(references);
    for (const XoDbObjectId reference : references)
        keepConfiguration(reference, reference);
}

void Zel::keepXrefConfigurations(const XoDbIdMapping& copies) {
    const bool isBinding =
        copies.context() == XoDbIdMapping::kXrefBind || copies.context() == XoDbIdMapping::kXrefInsert;
    // When binding, external references lose their link too, so none of them counts as staying
    // external. In other copies they keep it, and their own drawing still supplies the
    // configuration.
    const auto staysExternal = [&](XoDbObjectId id) {
        const XoDbOpened<XoDbBlockReference> reference(id);
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        return !isBinding && block && block->isFromExternalReference();
    };
    // The key is the reference in the source drawing, from which the look is read, and the value
    // is its copy, which receives the name.
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned && pair.key.isKindOf(XoDbBlockReference::desc()) && !staysExternal(pair.key))
            keepConfiguration(pair.key, pair.value);
}

void Zel::streamThroughReference(XoDbEntity* entity, ZelStreamVolo& stream, bool flag) {
    const auto* const definition = xoCast<XoDbAttributeDefinition>(entity);
    if (!definition)
        return stream.streamEntity(entity, flag);
    if (!definition->isConstant())
        return;
    // A temporary attribute stands in for the definition. The identity matrix leaves it where the
    // definition is, in the block's coordinates.
    XoDbAttribute constant;
    constant.setAttributeFromBlock(definition, XoGeMatrix3d());
    stream.streamEntity(&constant, flag);
}

ZelNestedViewScope::ZelNestedViewScope(ZelStreamVolo& stream, XoDbObjectId configuration,
                                       const XoGeMatrix3d& blockToWorld)
    : m_stream(stream), m_displaySet(displaySetFor(stream, configuration)) {
    // The set was found in the initializer list, while the stream still had the outer direction.
    // Looking it up after the next push would choose it by the block's direction.
    stream.pushDisplaySet(m_displaySet);
    // The inverse takes the direction into the block. If the block is turned by 90 degrees about
    // z, the direction (1, 0, 0) becomes (0, -1, 0).
    stream.pushViewDirection(blockToWorld.inverse() * stream.viewDirection());
}

ZelNestedViewScope::~ZelNestedViewScope() {
    m_stream.popViewDirection();
    m_stream.popDisplaySet();
}
