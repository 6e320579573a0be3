/*
 * Holds the settings of one layer as values and moves them between the drawing, the user's edits
 * and an archive. captureFrom fills the values from a layer, and applyTo writes back those that
 * differ. The standard and the description take a separate path through the annotation functions;
 * isDescriptionSet tells an override from a text composed of name and standard, which has to be
 * composed again when either changes. An object that belongs to a shadow layer table uses the
 * table's standards and gives way to the description of its entry of the same name.
 */
#include "layers/states/LayerStateInfo.h"

#include "base/layerkeys/LayerDefaults.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolTables.h"
#include "layers/LayerTexts.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/LayerAnnotations.h"
#include "layers/states/ScopedUpgrade.h"
#include "layers/states/ShadowLayerTable.h"
#include "layers/states/ThawedLayers.h"
#include "layers/storage/Archives.h"
#include "util/commands/TaskDialogs.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;
using Layer = XoDbLayerTableRecord;

XO_SERIAL_BODY(CLayerStateInfo, CObject, 5)

namespace {

// The first schemas whose records hold a lineweight with a plot style, and a full colour in place
// of an index.
constexpr int kSchemaWithLineweight = 4, kSchemaWithTrueColor = 5;
// Bits of the byte that tells the reader which names follow the colour: 3 means both, 0 means
// neither.
constexpr uint8_t kHasColorName = 1, kHasBookName = 2;

// Pairs the code that xodbReservedName takes with the local name for the same linetype.
struct ReservedLinetype {
    int hostCode;
    const wchar_t* localName;
};
constexpr ReservedLinetype kReservedLinetypes[] = {{1, Zel::kLocalByBlock}, {0, Zel::kLocalByLayer}};

// A layer without a linetype is drawn with the default one.
ZelRmCString linetypeOf(const Layer& layer) {
    ZelRmCString name = Zel::kDefaultLinetype;
    CLayerStateInfo::linetypeNameOf(layer.linetypeId(), name);
    return name;
}

// Returns whether the layer changed. Setting an equal value would still mark the drawing as changed.
bool changeFlag(Layer& layer, bool (Layer::*get)() const, ErrorStatus (Layer::*set)(bool), bool value) {
    return (layer.*get)() != value && (layer.*set)(value) == ErrorStatus::Ok;
}

void writeColor(CArchive& archive, const XoCmColor& color) {
    archive << color.color()
            << static_cast<uint8_t>((color.hasColorName() ? kHasColorName : 0) |
                                    (color.hasBookName() ? kHasBookName : 0));
    if (color.hasColorName())
        archive << color.colorName();
    if (color.hasBookName())
        archive << color.bookName();
}

XoCmColor readColor(CArchive& archive, int schema) {
    uint32_t word = 0;
    archive >> word;
    // Older records hold the index alone, without the byte and the names, so nothing more may be
    // read for them.
    if (schema < kSchemaWithTrueColor)
        return XoCmColor::ofIndex(static_cast<uint16_t>(word));
    XoCmColor color;
    if (!color.setColor(word))
        throw CArchiveException(CArchiveException::BadObject);
    uint8_t names = 0;
    std::wstring colorName, bookName;
    archive >> names;
    if (names & kHasColorName)
        archive >> colorName;
    if (names & kHasBookName)
        archive >> bookName;
    if (!colorName.empty())
        color.setNames(colorName, bookName);
    return color;
}

}  // namespace

bool Zel::usesNamedPlotStyles(const XoDbDatabase* database) {
    // The setting is 0 for named plot styles and 1 for colour-dependent ones.
    return database && database->header().integer(XoDbSetting::PlotStyleMode) == 0;
}

CLayerStateInfo::CLayerStateInfo(XoDbDatabase* database) : m_database(database ? database : xodbWorkingDatabase()) {
    resetLook();
}

CLayerStateInfo::CLayerStateInfo(XoDbDatabase* database, const Layer& layer, ZelLayerShadowLayerTable* table)
    : CLayerStateInfo(database) {
    m_table = table;
    captureFrom(layer);
}

CLayerStateInfo::CLayerStateInfo(XoDbDatabase* database, const ZelRmCString& name, ZelLayerShadowLayerTable* table)
    : CLayerStateInfo(database) {
    m_table = table;
    m_values.name = name;
    setVpFrozen(NodeState::kNo);
    // The standard comes first, because the description is composed from it. An entry of the same
    // name in the table then replaces the composed text with its own.
    findLayerStandardForName(m_database, name, m_values.standardName, tableStandards());
    composeDescription(tableStandards());
    takeDescriptionOfTableEntry();
}

CLayerStateInfo& CLayerStateInfo::operator=(const CLayerStateInfo& other) {
    // m_database is left alone, so the object takes over the values without moving to the other's
    // drawing.
    m_values = other.m_values;
    m_table = other.m_table;
    return *this;
}

void CLayerStateInfo::attach(XoDbDatabase* database, ZelLayerShadowLayerTable* table) {
    m_database = database;
    m_table = table;
}

void CLayerStateInfo::resetLook() {
    m_values.name = zelText(ZelLayerText::kNewLayerName);
    m_values.linetype = m_values.linetypeDisplayName = Zel::kDefaultLinetype;
    m_values.plotStyleName = Zel::kDefaultPlotStyle;
    m_values.color = XoCmColor();
    m_values.lineweight = kDefaultLineweight;
    m_values.isDescriptionSet = false;
    // VpFrozen starts as yes here. A capture and the constructor that takes a name set it to no
    // afterwards.
    for (const ZelLayerFlag kind : {ZelLayerFlag::On, ZelLayerFlag::Plot, ZelLayerFlag::VpFrozen})
        setState(kind, NodeState::kYes);
    for (const ZelLayerFlag kind : {ZelLayerFlag::Frozen, ZelLayerFlag::Locked, ZelLayerFlag::VpDefault})
        setState(kind, NodeState::kNo);
}

// --- Reading a layer ---

void CLayerStateInfo::captureFrom(const Layer& layer) {
    // A layer that cannot be read leaves the object with the look and the name of a new layer.
    if (!layer.isReadable())
        return resetLook();
    m_values.name = layer.name();
    NodeState& flags = m_values.flags;
    flags.setOn(!layer.isOff());
    flags.setFrozen(layer.isFrozen());
    flags.setLocked(layer.isLocked());
    flags.setPlot(layer.isPlottable());
    flags.setVpDefault(layer.isFrozenInNewViewports());
    flags.setVpFrozen(NodeState::kNo);
    m_values.color = layer.color();
    m_values.linetype = linetypeOf(layer);
    fixLinetypeDisplayName();
    m_values.lineweight = layer.lineweight();
    m_values.plotStyleName = layer.plotStyleName();

    // The entry may hold an edit that the drawing lacks, so its override wins over the recorded
    // one. The text is copied now in case the entry is this very object, whose description
    // captureAnnotation overwrites.
    const CLayerStateInfo* const entry = m_table ? m_table->lookup(name()) : nullptr;
    const ZelRmCString entryOverride = entry && entry->isDescriptionSet() ? entry->description() : ZelRmCString();
    captureAnnotation(layer, tableStandards());
    // An entry without an override clears the one just read. If the layer records "Old" and the
    // entry has none, the description is empty after this and is composed below.
    if (entry)
        setDescription(entryOverride);
    if (entry && !isDescriptionSet())
        composeDescription(tableStandards());
}

void CLayerStateInfo::captureAnnotation(const Layer& layer, const XoZelUkLayerStandardsList* list) {
    ZelRmCString stored;
    getLayerDescriptionXData(layer, stored);
    // Has to come before captureStandard, which composes a description only if none is set.
    setDescription(stored);
    captureStandard(layer, list);
}

void CLayerStateInfo::captureStandard(const Layer& layer, const XoZelUkLayerStandardsList* list) {
    // The name is searched only if the layer has no record. A recorded standard that the list has
    // lost gives Ok and an empty name, and no other standard is put in its place.
    if (getLayerStandardName(m_database, layer, m_values.standardName, list) != ErrorStatus::Ok)
        findLayerStandardForName(m_database, name(), m_values.standardName, list);
    if (!isDescriptionSet())
        composeDescription(list);
}

const XoZelUkLayerStandardsList* CLayerStateInfo::tableStandards() const {
    // Without a table this is null, and each annotation call that needs standards loads its own
    // list.
    return m_table ? m_table->standards() : nullptr;
}

void CLayerStateInfo::composeDescription(const XoZelUkLayerStandardsList* list) {
    composeLayerDescription(m_database, name(), standardName(), m_values.description, list);
}

void CLayerStateInfo::takeDescriptionOfTableEntry() {
    if (const CLayerStateInfo* const entry = m_table ? m_table->lookup(name()) : nullptr) {
        // The flag is taken along with the text, so a text that the entry composed does not turn
        // into an override.
        m_values.description = entry->description();
        m_values.isDescriptionSet = entry->isDescriptionSet();
    }
}

// --- Writing a layer ---

bool CLayerStateInfo::applyFlags(Layer& layer, ZelThawedLayers& thawed) const {
    // Only a clear "no" turns the layer off, so a mixed state leaves it on. For the flags below,
    // mixed counts as yes: a mixed frozen state freezes the layer.
    changeFlag(layer, &Layer::isOff, &Layer::setOff, flags().on() == NodeState::kNo);
    changeFlag(layer, &Layer::isLocked, &Layer::setLocked, flags().locked() != NodeState::kNo);
    changeFlag(layer, &Layer::isPlottable, &Layer::setPlottable, flags().plot() != NodeState::kNo);
    const bool viewportDefaultChanged = changeFlag(
        layer, &Layer::isFrozenInNewViewports, &Layer::setFrozenInNewViewports, flags().vpDefault() != NodeState::kNo);
    const bool freezeChanged =
        changeFlag(layer, &Layer::isFrozen, &Layer::setFrozen, flags().frozen() != NodeState::kNo);
    // The layer is asked after the change, so only one that has just gone from frozen to thawed is
    // collected.
    if (freezeChanged && !layer.isFrozen())
        thawed.add(layer.id());
    return freezeChanged || viewportDefaultChanged;
}

bool CLayerStateInfo::applyLinetype(Layer& layer) const {
    XoDbDatabase* const drawing = layer.database() ? layer.database() : m_database;
    // Compared before anything is loaded, so an unchanged linetype neither needs its file nor
    // brings up the message below.
    if (!drawing || linetypeOf(layer).equalsNoCase(linetype()))
        return false;
    XoDbObjectId id = Zel::findOrLoadLinetype(*drawing, linetype(), linetypeFile());
    // A linetype that cannot be found or loaded is reported, and the layer gets the default one.
    // The object itself keeps the name that was asked for.
    if (id.isNull()) {
        const std::wstring message = xoFormat(zelText(ZelLayerText::kLinetypeMissing), linetype(), name());
        Zelu::taskDialog(message.c_str(), Zelu::DialogStyle::kInformation);
        id = Zel::findOrLoadLinetype(*drawing, Zel::kDefaultLinetype);
    }
    return layer.setLinetypeId(id) == ErrorStatus::Ok;
}

// The layer refuses what it cannot have, such as an unknown plot style or the colour ByLayer, and keeps its own value.
bool CLayerStateInfo::applyTo(Layer& layer, ZelThawedLayers* thawed) const {
    XoDbDatabase* const drawing = layer.database() ? layer.database() : m_database;
    // Used if the caller does not collect thawed layers itself. It is declared before `writable`
    // and so is destroyed after it, when the upgrade of the layer has ended.
    ZelThawedLayers thawedHere(drawing);
    const ZelScopedUpgrade writable(layer);
    if (!writable)
        return false;
    const bool visibilityChanged = applyFlags(layer, thawed ? *thawed : thawedHere);
    if (layer.lineweight() != lineweight())
        layer.setLineweight(lineweight());
    if (Zel::usesNamedPlotStyles(drawing) && !plotStyleName().equalsNoCase(layer.plotStyleName()))
        layer.setPlotStyleName(plotStyleName().c_str());
    const bool colorChanged = layer.color() != color() && layer.setColor(color()) == ErrorStatus::Ok;
    // applyLinetype has to stand first: `||` stops at the first true value, so behind a changed
    // colour the linetype would not be written. The other two changes are already done.
    return applyLinetype(layer) || colorChanged || visibilityChanged;
}

bool CLayerStateInfo::applyToLayerTable(const XoDbSymbolTable& layers, ZelThawedLayers* thawed) const {
    XoDbObjectId id;
    // For an unknown name there is nothing to open, and the result is false, just as for a layer
    // that had no such change.
    layers.find(name().c_str(), id);
    const XoDbOpened<Layer> layer(id);
    return layer && applyTo(*layer, thawed);
}

// --- Name, standard and description ---

void CLayerStateInfo::setName(const ZelRmCString& name) {
    m_values.name = name;
    // An override survives a new name, while a composed text has to follow it. With null, the
    // standards are loaded again if the object has a standard.
    if (!isDescriptionSet())
        composeDescription(nullptr);
}

XoDbObjectId CLayerStateInfo::layerToAnnotate() const {
    return m_database ? xodbLayerId(*m_database, name().c_str()) : XoDbObjectId();
}

void CLayerStateInfo::setStandardName(const ZelRmCString& standardName) {
    if (standardName == m_values.standardName)
        return;
    m_values.standardName = standardName;
    const XoZelUkLayerStandardsList list(m_database);
    composeDescription(&list);
    const ZelLayerShadowLayerTable::BusyScope busy(m_table);  // Capturing the layer again would drop the other edits.
    // Unlike setName, this writes to the drawing at once. If there is no layer to open, only the
    // object changes.
    if (const XoDbOpened<Layer> layer(layerToAnnotate()); layer)
        zelBaseReportStatus(setLayerStandardXData(layer.get(), standardName, description().c_str(), &list));
}

// Empty text removes the override. The description then stays empty until a caller composes it.
void CLayerStateInfo::setDescription(const ZelRmCString& text) {
    m_values.description = text;
    m_values.isDescriptionSet = !text.isEmpty();
}

void CLayerStateInfo::changeDescription(const ZelRmCString& text) {
    // Confirming the text already shown must not make it an override. With "Wall" composed, "Wall"
    // changes nothing, while "Outer wall" is set.
    if (!text.isEmpty() && text != description())
        setDescription(text);
}

// --- Linetype ---

void CLayerStateInfo::setLinetype(const ZelRmCString& name) {
    // The name stays as given if the drawing lacks the linetype. Otherwise it takes the record's
    // spelling, so "dashed" becomes "DASHED" if the record is called that.
    m_values.linetype = name;
    if (m_database)
        linetypeNameOf(xodbFindRecord(*m_database, XoDbTable::Linetypes, name.c_str()), m_values.linetype);
    fixLinetypeDisplayName();
}

// Leaves the host's reserved name in the linetype and the local one in the display name, whichever
// of them came in. Given the local word for ByLayer, the first line copies it to the display name,
// and the loop then puts the host's name into the linetype. Other linetypes are shown under their
// own name.
void CLayerStateInfo::fixLinetypeDisplayName() {
    m_values.linetypeDisplayName = linetype();
    for (const ReservedLinetype& reserved : kReservedLinetypes) {
        if (linetype().equalsNoCase(xodbReservedName(reserved.hostCode)))
            m_values.linetypeDisplayName = reserved.localName;
        else if (linetype().equalsNoCase(reserved.localName))
            m_values.linetype = xodbReservedName(reserved.hostCode);
    }
}

ErrorStatus CLayerStateInfo::linetypeNameOf(XoDbObjectId linetype, ZelRmCString& name) {
    const XoDbOpened<XoDbLinetypeTableRecord> record(linetype);
    // On failure `name` is not touched. linetypeOf and setLinetype rely on this to keep the value
    // they put there first.
    if (record)
        name = record->name();
    return record.status();
}

// --- The current layer ---

bool CLayerStateInfo::checkStateChange(ZelLayerFlag kind, uint32_t value, bool ask) const {
    if (!isCurrentLayer())
        return true;
    // Mixed is refused like yes. `ask` decides only whether a message appears, not the answer.
    if (kind == ZelLayerFlag::Frozen && value != NodeState::kNo) {
        if (ask)
            Zelu::taskDialog(zelText(ZelLayerText::kCannotFreezeCurrent).c_str(), Zelu::DialogStyle::kWarning);
        return false;
    }
    // Mixed counts as turning off as long as the layer is not off: with the flag at yes the user
    // is asked, with it at no there is nothing to confirm.
    const bool clears = value == NodeState::kNo || (value == NodeState::kMixed && flags().on() != NodeState::kNo);
    // Without `ask`, turning the current layer off is allowed with no question.
    if (kind != ZelLayerFlag::On || !clears || !ask)
        return true;
    return Zelu::taskDialog(zelText(ZelLayerText::kTurnCurrentOff).c_str(),
                            Zelu::DialogStyle::kOkCancel | Zelu::DialogStyle::kWarning) ==
           static_cast<int>(WqButton::Ok);
}

void CLayerStateInfo::setStateChecked(ZelLayerFlag kind, uint32_t value) {
    // A refusal leaves the flag as it was, and the caller is not told.
    if (checkStateChange(kind, value, true))
        setState(kind, value);
}

ZelRmCString CLayerStateInfo::currentLayerName() const {
    return m_database ? m_database->header().text(XoDbSetting::CurrentLayer) : std::wstring();
}

ErrorStatus CLayerStateInfo::setCurrentLayer(const ZelRmCString& layerName) const {
    if (!m_database)
        return ErrorStatus::NoDatabase;
    // Looked up before the lock is taken, so an unknown name does not lock the document.
    const XoDbObjectId layer = xodbLayerId(*m_database, layerName.c_str());
    if (layer.isNull())
        return ErrorStatus::KeyNotFound;
    ZelDocLockWrite access(m_database);
    access.lock(true);  // The lock reports its own failure.
    return m_database->header().set(XoDbSetting::CurrentLayer, layer);
}

// --- The archive record ---

void CLayerStateInfo::write(CArchive& archive) {
    // read takes the fields in exactly this order, so a change here needs the same change there,
    // with a test of the schema for older records.
    archive << name();
    m_values.flags.Serialize(archive, NodeState::classRecord.schema());
    writeColor(archive, color());
    archive << linetype() << linetypeFile() << description() << standardName();
    Zel::writeFlag(archive, isDescriptionSet());
    archive << lineweight() << plotStyleName();
}

void CLayerStateInfo::read(CArchive& archive) {
    const int schema = Zel::schemaToRead(archive, CLayerStateInfo::classRecord);
    archive >> m_values.name;
    // The schema of the flags runs one behind that of the record: 5 reads them as 4, and both 1
    // and 0 read them as 0.
    m_values.flags.Serialize(archive, std::max(schema - 1, 0));
    m_values.color = readColor(archive, schema);
    archive >> m_values.linetype >> m_values.linetypeFile >> m_values.description >> m_values.standardName;
    m_values.isDescriptionSet = Zel::readFlag(archive);
    // Records before schema 4 get this default instead of a value left from earlier use of the
    // object. Their plot style stays what it was before the read.
    m_values.lineweight = kDefaultLineweight;
    if (schema >= kSchemaWithLineweight)
        archive >> m_values.lineweight >> m_values.plotStyleName;
    // The display name is not archived, so it is built again from the linetype.
    fixLinetypeDisplayName();
}

void CLayerStateInfo::Serialize(CArchive& archive) {
    if (archive.isStoring())
        write(archive);
    else
        read(archive);
}
