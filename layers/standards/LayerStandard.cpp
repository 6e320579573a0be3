/*
 * Owns the component fields and the descriptive fields in two arrays. Descriptive fields refer to
 * components by index, and the specification refers to descriptive fields in the same way, so each
 * insertion or removal has to update whatever holds such indices. Top-level codes carry the
 * delimiter of their field's leading component and are rebuilt whenever that may have changed, as
 * after reading a record or converting an old one.
 */
#include "layers/standards/LayerStandard.h"

#include "host/db/Database.h"
#include "layers/LayerTexts.h"
#include "layers/storage/Archives.h"
#include "layers/storage/WholeFiles.h"
#include "util/commands/TaskDialogs.h"

XO_SERIAL_BODY(XoZelUkLayerStandard, CObject, 2)

namespace {

template <class Field>
using Fields = CArray<std::unique_ptr<Field>>;

template <class Field>
Field* fieldAt(const Fields<Field>& fields, int index) {
    return index >= 0 && index < fields.getSize() ? fields[index].get() : nullptr;
}

template <class Field>
Field* insertField(Fields<Field>& fields, int index) {
    // An index equal to the size appends.
    if (index > fields.getSize())
        throw CInvalidArgException();
    fields.insertAt(index, std::make_unique<Field>());
    return fields[index].get();
}

template <class Field>
void serializeAll(CArchive& archive, Fields<Field>& fields) {
    xoSerialize(archive, fields);
    // Other methods use the array elements without a null check, so a null element is rejected
    // here.
    if (std::find(fields.begin(), fields.end(), nullptr) != fields.end())
        throw CArchiveException(CArchiveException::BadObject);
}

// Rebuilds the first level of the field's tree under changed codes; the subtrees move along
// untouched. A code that becomes empty is dropped with its subtree, but one that was empty before
// stays. If two codes become equal apart from case, the later child replaces the earlier.
template <class Change>
void changeTopLevelCodes(const XoZelUkLayerStandard& standard, XoZelUkLayerDescriptiveField& field,
                         const Change& change) {
    const XoZelUkLayerComponentField* const component = standard.leadingComponent(field);
    if (!component)
        return;
    LayerFieldDescription& root = field.getDescription();
    for (LayerFieldDescription::Child& child : root.unlinkChildren()) {
        const ZelRmCString code = change(*component, child.code);
        if (!code.isEmpty() || child.code.isEmpty())
            root.setChild(code, std::move(child.node));
    }
}

// Takes the code by value because the delimiter is removed in place.
ZelRmCString withoutDelimiter(const XoZelUkLayerComponentField& component, ZelRmCString code) {
    component.removeOwnDelimiter(code);
    return code;
}

// Keeps saveLdf() to a file in the current folder. Two dots in a row are refused anywhere, so
// "A.B" passes and "A..B" does not.
bool isPlainFileName(const ZelRmCString& name) {
    return !name.isEmpty() && name.find(L"..") == std::wstring::npos &&
           std::ranges::none_of(name, [](wchar_t c) { return c < L' ' || c == L'/' || c == L'\\' || c == L':'; });
}

}  // namespace

XoZelUkLayerStandard::XoZelUkLayerStandard(XoDbDatabase* database)
    : m_database(database ? database : xodbWorkingDatabase()) {
    const ZelRmCString name = zelText(ZelLayerText::kFirstFieldName);
    insertComponentField(0)->setName(name.c_str());
    insertDescriptiveField(0)->setName(name);
}

XoZelUkLayerComponentField* XoZelUkLayerStandard::getComponentField(int index) {
    return fieldAt(m_components, index);
}
const XoZelUkLayerComponentField* XoZelUkLayerStandard::getComponentField(int index) const {
    return fieldAt(m_components, index);
}
XoZelUkLayerDescriptiveField* XoZelUkLayerStandard::getDescriptiveField(int index) {
    return fieldAt(m_fields, index);
}
const XoZelUkLayerDescriptiveField* XoZelUkLayerStandard::getDescriptiveField(int index) const {
    return fieldAt(m_fields, index);
}

int XoZelUkLayerStandard::findDescriptiveField(const ZelRmCString& name) const {
    for (int index = 0; index < m_fields.getSize(); ++index)
        if (m_fields[index]->getName().equalsNoCase(name))
            return index;
    return -1;
}

// Compares addresses, so the component must be one of this standard's own objects, not an equal
// copy.
int XoZelUkLayerStandard::findFieldOfComponent(const XoZelUkLayerComponentField* component) const {
    Components listed;
    for (int index = 0; index < m_fields.getSize(); ++index) {
        getComponentsOfDescriptiveField(index, listed);
        if (std::ranges::find(listed, component) != listed.end())
            return index;
    }
    return -1;
}

XoZelUkLayerComponentField* XoZelUkLayerStandard::insertComponentField(int index) {
    // Tested before anything is inserted, so a refused call leaves the standard as it was.
    if (m_components.getSize() > XoZelUkLayerDescriptiveField::kMaxPosition)
        return nullptr;
    XoZelUkLayerComponentField* const component = insertField(m_components, index);
    // After an insertion at 1, the component that was at 1 is at 2, and the descriptive fields
    // have to follow.
    for (const auto& field : m_fields)
        field->shiftComponentIndices(index);
    return component;
}

XoZelUkLayerDescriptiveField* XoZelUkLayerStandard::insertDescriptiveField(int index) {
    XoZelUkLayerDescriptiveField* const field = insertField(m_fields, index);
    m_specification.raiseCodesFrom(index);
    return field;
}

bool XoZelUkLayerStandard::removeComponentField(int index) {
    if (m_components.getSize() < 2)
        return false;
    // Copied now because the component is destroyed below, while the descriptive fields still need
    // its default text.
    const ZelRmCString defaultCode = m_components[index]->getDefaultText();
    for (const auto& field : m_fields)
        field->removeStandardComponent(index, defaultCode);
    m_components.removeAt(index);
    return true;
}

bool XoZelUkLayerStandard::removeDescriptiveField(int index) {
    if (m_fields.getSize() < 2) {
        Zelu::taskDialog(zelText(ZelLayerText::kLastDescriptiveField).c_str(), Zelu::DialogStyle::kOk);
        return false;
    }
    m_fields.removeAt(index);
    m_specification.removeCode(index);
    return true;
}

void XoZelUkLayerStandard::clear() {
    m_fields.removeAll();
    m_components.removeAll();
}

// Entries whose index leads to no component are left out, so the result can be shorter than the
// field's component count. A bad field index gives an empty array.
int XoZelUkLayerStandard::getComponentsOfDescriptiveField(int index, Components& components) const {
    components.clear();
    const XoZelUkLayerDescriptiveField* const field = getDescriptiveField(index);
    for (int entry = 0; field && entry < field->getComponentCount(); ++entry)
        if (const XoZelUkLayerComponentField* const component = getComponentField(field->getComponentIndex(entry)))
            components.push_back(component);
    return static_cast<int>(components.size());
}

// A component that no descriptive field lists is missing here, and one listed twice appears twice.
int XoZelUkLayerStandard::getOrderedComponents(Components& components) const {
    components.clear();
    Components ofField;
    for (int index = 0; index < m_fields.getSize(); ++index) {
        getComponentsOfDescriptiveField(index, ofField);
        components.insert(components.end(), ofField.begin(), ofField.end());
    }
    return static_cast<int>(components.size());
}

const XoZelUkLayerComponentField* XoZelUkLayerStandard::leadingComponent(
    const XoZelUkLayerDescriptiveField& field) const {
    return getComponentField(field.getComponentIndex(0));
}

// Within the field the next entry decides, otherwise the first later field that lists components.
// With fields {c0, c1}, {} and {c2}, entry 0 of the first gives the delimiter of c1, and entry 1
// skips the empty field and gives that of c2.
wchar_t XoZelUkLayerStandard::delimiterAfter(const XoZelUkLayerDescriptiveField& field, int entry) const {
    const auto delimiterOf = [](const XoZelUkLayerComponentField* next) { return next ? next->getDelimiter() : L'\0'; };
    if (entry + 1 < field.getComponentCount())
        return delimiterOf(getComponentField(field.getComponentIndex(entry + 1)));
    bool isLater = false;
    for (const auto& other : m_fields) {
        if (isLater && other->getComponentCount() > 0)
            return delimiterOf(leadingComponent(*other));
        // Set after the test above, so that the field itself does not count as later.
        isLater = isLater || other.get() == &field;
    }
    return L'\0';
}

bool XoZelUkLayerStandard::saveLdf() const {
    if (!isPlainFileName(m_name)) {
        zelPrintFailure(ZelLayerText::kNameIsNoFileName, m_name);
        return false;
    }
    saveLdfAs(m_name + L".ldf");
    return true;
}

void XoZelUkLayerStandard::saveLdfAs(const ZelRmCString& path) const {
    // The record is built completely in memory before the file is written, so an error while
    // serializing does not touch the file.
    Zel::requireWritten(Zel::writeWholeFile(path, Zel::archiveBytes(*this)));
}

// Serves both directions; the order of the three parts is the record format.
void XoZelUkLayerStandard::serializeFields(CArchive& archive) {
    serializeAll(archive, m_fields);
    serializeAll(archive, m_components);
    m_specification.Serialize(archive);
}

void XoZelUkLayerStandard::Serialize(CArchive& archive) {
    if (archive.isStoring()) {
        archive << m_name;
        serializeFields(archive);
    } else {
        // The result is dropped, so a caller that must know about a damaged record has to call
        // read() itself.
        read(archive);
    }
}

bool XoZelUkLayerStandard::read(CArchive& archive) {
    try {
        archive >> m_name;
        serializeFields(archive);
    } catch (const CException&) {
        // Fields from a half-read record are discarded, but a name that was already read stays.
        clear();
        Zelu::taskDialog(zelText(ZelLayerText::kDamagedStandard).c_str(), Zelu::DialogStyle::kWarning);
        return false;
    }
    // This has to wait until all is read: the fields come before the components in the record, and
    // the codes need their leading component's delimiter.
    normalizeTopLevelCodes();
    return true;
}

// Older records hold top-level codes without their delimiter. A code that is nothing but the delimiter is dropped.
void XoZelUkLayerStandard::normalizeTopLevelCodes() {
    for (const auto& field : m_fields)
        changeTopLevelCodes(*this, *field, std::mem_fn(&XoZelUkLayerComponentField::normalizedText));
}

// Moves each delimiter from the component before it to the one after it. The codes lose their old
// delimiters first, while the components still know them, and get the new ones at the end.
void XoZelUkLayerStandard::convertTrailingDelimiters() {
    const int count = m_components.getSize();
    if (count < 2)
        return;
    for (const auto& field : m_fields)  // Reading has put the old delimiters in front of the codes.
        changeTopLevelCodes(*this, *field, &withoutDelimiter);
    XoZelUkLayerComponentField &first = *m_components[0], &last = *m_components[count - 1];
    // Saved before the delimiters change, to be restored below.
    const uint32_t firstWidth = first.getStoredMaxWidth(), lastWidth = last.getStoredMaxWidth();
    const bool lastHadDelimiter = last.getDelimiter() != 0;
    // Runs downwards so that each component reads its predecessor's old delimiter. Trailing '-',
    // '_' and none become none, '-' and '_'; running upwards would pass '-' on to all that follow.
    for (int index = count - 1; index > 0; --index)
        m_components[index]->replaceTrailingDelimiter(m_components[index - 1]->getDelimiter());
    first.replaceTrailingDelimiter(0);
    normalizeTopLevelCodes();

    // The two outer components keep their stored widths.
    first.setMaxWidth(firstWidth);
    // The last component's new delimiter takes one character of its stored width: of 8 characters,
    // 7 are left for the rest. A width of 0 is excluded because the unsigned subtraction would
    // wrap.
    if (!lastHadDelimiter && last.getDelimiter() && lastWidth > 0)
        last.setMaxWidth(lastWidth - 1);
}
