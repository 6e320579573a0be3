// Where a component ends depends on the component that follows it, so the search goes depth first over the choice of
// that follower: the next component first, then those that can be reached by skipping optional ones, and last none at
// all. Whether the rest of the name fits depends only on the component and the offset at which it starts. Each such
// pair is therefore tried once, which keeps the search polynomial however many components are optional.
#include "layers/standards/NameParse.h"

#include "layers/standards/FieldParse.h"
#include "layers/standards/StandardsList.h"

namespace {

using Component = XoZelUkLayerComponentField;

class NameSearch {
public:
    NameSearch(const XoZelUkLayerStandard& standard, const XoZelUkLayerStandard::Components& components,
               std::wstring_view name)
        : values(components.size()), m_standard(standard), m_components(components), m_name(name) {}

    bool run() {
        return tryFollowers(0, [this](size_t first) { return fitsFrom(first, 0); });
    }

    // The results of a successful run.
    std::vector<std::optional<ZelRmCString>> values;
    bool hasSkipped = false;

private:
    // Calls `fits` with each component from `first` on that may come next; the count of components stands for none.
    template <class Fits>
    bool tryFollowers(size_t first, const Fits& fits) {
        for (size_t next = first;; ++next) {
            if (fits(next)) {
                hasSkipped = hasSkipped || next != first;
                return true;
            }
            if (next == m_components.size() || !m_components[next]->isOptional())
                return false;
        }
    }

    bool fitsFrom(size_t index, size_t offset) {
        if (offset == m_name.size())
            return std::all_of(m_components.begin() + static_cast<ptrdiff_t>(index), m_components.end(),
                               std::mem_fn(&Component::isOptional));
        if (index == m_components.size() || !m_tried.emplace(index, offset).second)
            return false;
        return tryFollowers(index + 1, [&](size_t next) {
            const Component* const follower = next < m_components.size() ? m_components[next] : nullptr;
            std::optional<ZelRmCString> value = valueOf(*m_components[index], follower, m_name.substr(offset));
            if (!value || !fitsFrom(next, offset + value->size()))
                return false;
            values[index] = std::move(value);
            return true;
        });
    }

    // Returns the component's text at the start of `rest` if it is valid there.
    std::optional<ZelRmCString> valueOf(const Component& component, const Component* follower,
                                        std::wstring_view rest) const {
        ZelRmCString value = cut(component, follower, rest);
        const wchar_t delimiter = follower ? follower->getDelimiter() : L'\0';
        const bool endsProperly = !delimiter || value.size() == rest.size() || rest[value.size()] == delimiter;
        if ((value.isEmpty() && !component.isOptional()) || !endsProperly || !isAllowed(component, value))
            return std::nullopt;
        return value;
    }

    ZelRmCString cut(const Component& component, const Component* follower, std::wstring_view rest) const {
        if (component.isFixed() && rest.size() < component.getStoredMaxWidth())
            return {};
        if (component.isFixed() || !follower || follower->getDelimiter())
            return Zel::leadingPiece(rest, component, follower ? follower->getDelimiter() : L'\0');
        return component.mustMatch() ? shortestKnownValue(component, rest) : ZelRmCString();
    }

    // Without a delimiter only the list of codes shows where a component of variable width ends.
    ZelRmCString shortestKnownValue(const Component& component, std::wstring_view rest) const {
        const int field = m_standard.findFieldOfComponent(&component);
        for (size_t length = 1; length <= std::min<size_t>(component.getStoredMaxWidth(), rest.size()); ++length)
            if (ZelRmCString value(rest.substr(0, length));
                XoZelUkLayerFieldParse(&m_standard, value, field, false).isMatched())
                return value;
        return {};
    }

    bool isAllowed(const Component& component, const ZelRmCString& value) const {
        if (!component.mustMatch())
            return component.matches(value);
        const auto* const field = m_standard.getDescriptiveField(m_standard.findFieldOfComponent(&component));
        return field && field->getDescription().hasChild(value);
    }

    const XoZelUkLayerStandard& m_standard;
    const XoZelUkLayerStandard::Components& m_components;
    std::wstring_view m_name;
    std::set<std::pair<size_t, size_t>> m_tried;  // A success ends the search, so all of these have failed.
};

std::wstring_view withoutReference(std::wstring_view layerName) {
    const size_t bar = layerName.find(L'|');
    return bar == std::wstring_view::npos ? layerName : layerName.substr(bar + 1);
}

}  // namespace

XoZelUkLayerNameParse::XoZelUkLayerNameParse(const XoZelUkLayerStandardsList* list, const ZelRmCString& layerName,
                                             const ZelRmCString& standardName)
    : XoZelUkLayerNameParse(list ? list->find(standardName) : nullptr, layerName) {}

XoZelUkLayerNameParse::XoZelUkLayerNameParse(const XoZelUkLayerStandard* standard, const ZelRmCString& layerName)
    : m_standard(standard), m_isMatched(!standard) {
    if (!standard || standard->getOrderedComponents(m_components) > kMaxComponents)
        return;
    NameSearch search(*standard, m_components, withoutReference(layerName));
    m_isMatched = search.run();
    if (!m_isMatched)
        return;
    m_values = std::move(search.values);
    for (size_t index = 0; index < m_values.size(); ++index) {
        m_count += m_values[index] || search.hasSkipped ? 1 : 0;
        if (const Component& component = *m_components[index]; m_values[index])
            m_isDelimiterOnly = !component.isFixed() && *m_values[index] == std::wstring(1, component.getDelimiter());
    }
}

bool XoZelUkLayerNameParse::wasFound(int index) const {
    return index >= 0 && static_cast<size_t>(index) < m_values.size() && m_values[static_cast<size_t>(index)];
}

ZelRmCString XoZelUkLayerNameParse::getValue(int index) const {
    return wasFound(index) ? *m_values[static_cast<size_t>(index)] : ZelRmCString();
}

ZelRmCString XoZelUkLayerNameParse::getName(int index) const {
    return wasFound(index) ? m_components[static_cast<size_t>(index)]->getName() : ZelRmCString();
}

ZelRmCStringArray XoZelUkLayerNameParse::valuesByPosition() const {
    ZelRmCStringArray values;
    for (int position = 0; m_standard && position < m_standard->getComponentFieldCount(); ++position) {
        const auto ordered = std::ranges::find(m_components, m_standard->getComponentField(position));
        values.append(getValue(static_cast<int>(ordered - m_components.begin())));
    }
    return values;
}

void XoZelUkLayerNameParse::findFieldOfComponent(const XoZelUkLayerComponentField* component,
                                                 const XoZelUkLayerDescriptiveField*& field, int& index) const {
    index = m_standard ? m_standard->findFieldOfComponent(component) : -1;
    field = m_standard ? m_standard->getDescriptiveField(index) : nullptr;
}
