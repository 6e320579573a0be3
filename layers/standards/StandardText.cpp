// The text form of layer standards. A file may hold several.
//
//   **Office                 A standard and its name. Between blocks, lines that begin with "#" are comments.
//   *c                       The block of component fields.
//   -                        A new field.
//   Name       Major         A keyword and its value.
//   *                        The end of the block.
//   *d                       The block of descriptive fields.
//   -                        A new field, its name, and the positions of its components.
//   Major
//   1 2
//   -WALL    Walls           A code and its description.
//   *+                       The codes between "*+" and "*-" belong to the next component.
//   -FULL    Full height
//   *-
//   *
//   *$0 Trade:               An entry of the description specification.
#include "layers/LayerTexts.h"
#include "layers/standards/StandardsList.h"
#include "layers/storage/TextScanner.h"
#include "layers/storage/WholeFiles.h"
#include "system/process/Failures.h"

using namespace ZelLayerText;

namespace {

using Component = XoZelUkLayerComponentField;
using Field = XoZelUkLayerDescriptiveField;

// --- Component fields ---

ZelRmCString yesOrNo(bool flag) {
    return flag ? L"Yes" : L"No";
}

template <void (Component::*set)(bool)>
void readYesOrNo(Component& component, const ZelRmCString& value) {
    if (!value.isEmpty())
        (component.*set)(value[0] == L'Y' || value[0] == L'y');
}

template <void (Component::*set)(const wchar_t*)>
void readText(Component& component, const ZelRmCString& value) {
    (component.*set)(value.c_str());
}

void readWidth(Component& component, const ZelRmCString& value) {
    if (const std::optional<int> width = ZelTextScanner(value).integer(); width && *width >= 0)
        component.setMaxWidth(static_cast<uint32_t>(*width));
}

struct Property {
    std::wstring_view keyword;
    ZelRmCString (*write)(const Component&);
    void (*read)(Component&, const ZelRmCString& value);
};

// In the order in which they are written.
constexpr Property kProperties[] = {
    {L"Name", [](const Component& c) { return c.getName(); }, &readText<&Component::setName>},
    {L"MaxWidth", [](const Component& c) { return ZelRmCString(std::to_wstring(c.getMaxWidth())); }, &readWidth},
    {L"Delimiter", [](const Component& c) { return ZelRmCString(c.getDelimiter() ? 1 : 0, c.getDelimiter()); },
     [](Component& c, const ZelRmCString& value) { c.setDelimiter(value.isEmpty() ? L'\0' : value[0]); }},
    {L"Wcmatch", [](const Component& c) { return c.getWcmatch(); }, &readText<&Component::setWcmatch>},
    {L"Optional", [](const Component& c) { return yesOrNo(c.isOptional()); }, &readYesOrNo<&Component::setOptional>},
    {L"Fixed", [](const Component& c) { return yesOrNo(c.isFixed()); }, &readYesOrNo<&Component::setFixed>},
    {L"Default", [](const Component& c) { return c.getDefaultValue(); }, &readText<&Component::setDefaultValue>},
    {L"MustMatch", [](const Component& c) { return yesOrNo(c.mustMatch()); }, &readYesOrNo<&Component::setMustMatch>},
};

void readProperty(Component& component, std::wstring_view line) {
    for (const Property& property : kProperties) {
        if (xoEqualNoCase(line.substr(0, property.keyword.size()), property.keyword)) {
            const size_t start = std::min(line.find_first_not_of(L' ', property.keyword.size()), line.size());
            return property.read(component, ZelRmCString(line.substr(start)));
        }
    }
}

// --- Writing ---

void writeCodes(const LayerFieldDescription& node, std::wstring& text) {
    for (const LayerFieldDescription::Child& child : node.children()) {
        text += xoFormat(L"%s    %s\n", child.code, child.node->getText());
        if (!child.node->children().empty()) {
            text += L"*+\n";
            writeCodes(*child.node, text);
            text += L"*-\n";
        }
    }
}

std::wstring textOf(const XoZelUkLayerStandard& standard) {
    std::wstring text = L"**" + standard.getName() + L"\n*c\n";
    for (int index = 0; index < standard.getComponentFieldCount(); ++index) {
        text += L"-\n";
        for (const Property& property : kProperties)
            text += xoFormat(L"%-11s%s\n", property.keyword, property.write(*standard.getComponentField(index)));
    }
    text += L"*\n*d\n";
    for (int index = 0; index < standard.getDescriptiveFieldCount(); ++index) {
        const Field& field = *standard.getDescriptiveField(index);
        text += L"-\n" + field.getName() + L"\n";
        for (int entry = 0; entry < field.getComponentCount(); ++entry)
            text += xoFormat(L"%d ", field.getComponentIndex(entry));
        text += L"\n";
        writeCodes(field.getDescription(), text);
    }
    text += L"*\n";
    const DescriptionSpecification& specification = standard.getSpecification();
    for (int index = 0; index < specification.getCount(); ++index)
        text += xoFormat(L"*$%d %s\n", specification.getCode(index), specification.getText(index));
    return text;
}

// --- Reading ---

bool complain(int32_t message) {
    xoutPrint(L"\n" + zelText(message));
    return false;
}

std::wstring withoutLeadingWhiteSpace(std::wstring_view text) {
    ZelTextScanner scanner(text);
    scanner.skipWhiteSpace();
    return std::wstring(scanner.rest());
}

// Builds the tree of one descriptive field from its lines. The functions return false if the line ends the block.
class CodeReader {
public:
    CodeReader(const XoZelUkLayerStandard& standard, Field& field)
        : m_standard(standard), m_field(field), m_path{&field.getDescription()} {}

    bool read(std::wstring_view line) {
        if (line.starts_with(L"*+"))
            return openLevel();
        if (line.starts_with(L"*-"))
            return closeLevel();
        ZelTextScanner scanner(line);
        const std::wstring code = scanner.word();
        if (code == L"-")
            return false;
        addCode(code, withoutLeadingWhiteSpace(scanner.rest()));
        return true;
    }

private:
    bool openLevel() {
        ++m_depth;
        return (m_depth < m_path.size() && m_depth < LayerFieldDescription::kMaxDepth) || complain(kLevelNotAllowed);
    }

    bool closeLevel() { return m_depth-- > 0 || complain(kLevelNotOpen); }

    void addCode(ZelRmCString code, const ZelRmCString& description) {
        if (const Component* const component =
                m_standard.getComponentField(m_field.getComponentIndex(static_cast<int>(m_depth))))
            code = component->normalizedText(code);
        m_path.resize(m_depth + 1);
        LayerFieldDescription* const known = m_path.back()->findChild(code);
        m_path.push_back(known ? known : m_path.back()->addChild(code, description));
    }

    const XoZelUkLayerStandard& m_standard;
    Field& m_field;
    std::vector<LayerFieldDescription*> m_path;  // From the root to the node of the latest code.
    size_t m_depth = 0;
};

class StandardReader {
public:
    StandardReader(XoZelUkLayerStandardsList& list, std::wstring_view text) : m_list(list), m_text(text) {}

    void readAll() {
        while (const std::optional<std::wstring> raw = nextLine()) {
            const std::wstring line = withoutLeadingWhiteSpace(*raw);
            if (line.starts_with(L"**"))
                m_standard = m_list.add(freeName(withoutLeadingWhiteSpace(line.substr(2))));
            else if (m_standard && xoEqualNoCase(line.substr(0, 2), L"*c"))
                readComponentBlock();
            else if (m_standard && xoEqualNoCase(line.substr(0, 2), L"*d"))
                readDescriptiveBlock();
            else if (m_standard && line.starts_with(L"*$") && line.size() > 2)
                readSpecificationEntry(line.substr(2));
        }
    }

private:
    std::optional<std::wstring> nextLine() { return m_text.upTo(L'\n'); }

    ZelRmCString freeName(const std::wstring& wanted) const {
        static int unnamedCount = 0;
        const std::wstring stem = wanted.empty() ? xoFormat(zelText(kUnnamedStandard), ++unnamedCount) : wanted;
        ZelRmCString name = stem;
        for (int number = 1; m_list.find(name); ++number)
            name = xoFormat(L"%s(%d)", stem, number);
        return name;
    }

    // The fields of a block are inserted before those that the standard began with, which the end of the block removes.
    void readComponentBlock() {
        int count = 0;
        Component* component = nullptr;
        while (const std::optional<std::wstring> line = nextLine()) {
            if (line->starts_with(L'*')) {
                while (m_standard->getComponentFieldCount() > std::max(count, 1))
                    m_standard->removeComponentField(count);
                return;
            }
            if (line->starts_with(L'-')) {
                component = m_standard->insertComponentField(count);
                count += component ? 1 : 0;
            } else if (component) {
                readProperty(*component, *line);
            }
        }
    }

    void readDescriptiveBlock() {
        int count = 0;
        std::unique_ptr<CodeReader> codes;
        while (const std::optional<std::wstring> line = nextLine()) {
            if (line->starts_with(L'*') && !line->starts_with(L"*+") && !line->starts_with(L"*-")) {
                while (m_standard->getDescriptiveFieldCount() > std::max(count, 1))
                    m_standard->removeDescriptiveField(count);
                return;
            }
            if (*line == L"-") {
                Field& field = *m_standard->insertDescriptiveField(count++);
                if (!readFieldHeading(field))
                    return;
                codes = std::make_unique<CodeReader>(*m_standard, field);
            } else if (codes && !line->empty() && !codes->read(*line)) {
                return;
            }
        }
    }

    bool readFieldHeading(Field& field) {
        const std::optional<std::wstring> name = nextLine(), positions = nextLine();
        if (name)
            field.setName(*name);
        if (!positions)
            return false;
        ZelTextScanner scanner(*positions);
        for (scanner.skipWhiteSpace(); !scanner.isAtEnd(); scanner.skipWhiteSpace()) {
            const int position = ZelTextScanner(scanner.word()).integer().value_or(0);
            if (!m_standard->getComponentField(position))
                return complain(kBadComponentPosition);
            field.insertComponentAt(field.getComponentCount(), position);
        }
        return field.getComponentCount() > 0 || complain(kComponentPositionsMissing);
    }

    bool readSpecificationEntry(std::wstring_view entry) {
        ZelTextScanner scanner(entry);
        const std::optional<int> field = scanner.integer();
        if (!field)
            return complain(kFieldNumberMissing);
        if (!m_standard->getDescriptiveField(*field))
            return complain(kBadFieldNumber);
        scanner.word();
        m_standard->getSpecification().add(ZelRmCString(scanner.rest().substr(scanner.isAtEnd() ? 0 : 1)), *field);
        return true;
    }

    XoZelUkLayerStandardsList& m_list;
    ZelTextScanner m_text;
    XoZelUkLayerStandard* m_standard = nullptr;
};

}  // namespace

bool XoZelUkLayerStandard::writeToTextFile(const ZelRmCString& path) const {
    const XoFileStatus status = Zel::writeWholeFile(path, textOf(*this));
    if (status == XoFileStatus::Full)
        throw CFileException(static_cast<int>(status));
    if (status != XoFileStatus::Ok)
        xoutReportFailure(xoFormat(zelText(kCannotWriteText), path));
    return status == XoFileStatus::Ok;
}

Volo::ErrorStatus XoZelUkLayerStandardsList::readTextFile(const ZelRmCString& path) {
    std::wstring text;
    try {
        text = Zel::readWholeTextFile(path);
    } catch (const CFileException&) {
        return Volo::ErrorStatus::Ok;
    }
    StandardReader(*this, text).readAll();
    return Volo::ErrorStatus::Ok;
}
