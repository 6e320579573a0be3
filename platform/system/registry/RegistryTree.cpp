// The file is a list of keys, each followed by its values:
//
//   [user\Software\Brennix\Zel]
//   name <tab> text <tab> value
//   name <tab> int <tab> 12
//
// Names and texts of values are escaped (see Escapes.h). Other lines are comments.
#include "system/registry/RegistryTree.h"

#include <variant>

#include "system/files/Path.h"
#include "system/files/TextFile.h"
#include "system/objects/Exceptions.h"
#include "system/process/Settings.h"
#include "system/text/Escapes.h"
#include "system/text/Text.h"

namespace {

using Content = std::variant<std::wstring, int32_t>;

struct Value {
    std::wstring name;
    Content content;
    bool isDefault;  // a default from the program's resources, which is not written to the user's file
};

struct Key {
    std::wstring name;
    std::vector<Value> values;
    std::vector<std::unique_ptr<Key>> keys;
    bool isDefault = false;
};

constexpr std::wstring_view kRootNames[] = {L"machine", L"user", L"classes"};

std::vector<std::wstring_view> namesIn(std::wstring_view path) {
    std::vector<std::wstring_view> names;
    for (size_t at = 0; at < path.size();) {
        const size_t end = std::min(path.find(L'\\', at), path.size());
        if (end > at)
            names.push_back(path.substr(at, end - at));
        at = end + 1;
    }
    return names;
}

// Returns null if not found.
Key* findChild(Key& key, std::wstring_view name) {
    const auto found =
        std::find_if(key.keys.begin(), key.keys.end(), [&](const auto& k) { return xoEqualNoCase(k->name, name); });
    return found == key.keys.end() ? nullptr : found->get();
}

// Returns null if not found.
Key* findKey(Key& start, std::wstring_view path) {
    Key* key = &start;
    for (const std::wstring_view name : namesIn(path)) {
        key = findChild(*key, name);
        if (!key)
            return nullptr;
    }
    return key;
}

// Returns the key after creating all keys of the path that are missing.
Key& makeKey(Key& start, std::wstring_view path, bool isDefault) {
    Key* key = &start;
    for (const std::wstring_view name : namesIn(path)) {
        Key* child = findChild(*key, name);
        if (!child) {
            child = key->keys.emplace_back(std::make_unique<Key>()).get();
            child->name = name;
            child->isDefault = isDefault;
        }
        key = child;
    }
    return *key;
}

// Returns null if not found.
Value* findValue(Key& key, std::wstring_view name) {
    const auto found = std::find_if(key.values.begin(), key.values.end(),
                                    [&](const Value& value) { return xoEqualNoCase(value.name, name); });
    return found == key.values.end() ? nullptr : &*found;
}

void setValue(Key& key, std::wstring_view name, Content content, bool isDefault) {
    if (Value* const value = findValue(key, name)) {
        value->content = std::move(content);
        value->isDefault = isDefault;
    } else {
        key.values.push_back({std::wstring(name), std::move(content), isDefault});
    }
}

class Tree {
public:
    Key& root() {
        refresh();
        return *m_root;
    }

    bool save() {
        const std::wstring path = userFile();
        std::wstring temp;
        if (!m_isComplete || XoFile::makeTemp(XoPath::folder(path), L"registry", L"tmp", temp) != XoFileStatus::Ok)
            return false;
        bool isSaved = false;
        try {
            XoCStdioFile file(temp, XoFileMode::Create);
            writeKeys(file, *m_root, L"");
            file.close();
            isSaved = XoFile::replace(temp, path) == XoFileStatus::Ok;
        } catch (const CFileException&) {
        }
        if (!isSaved)
            XoFile::remove(temp);
        m_facts = factsOf(path);
        return isSaved;
    }

private:
    static std::wstring userFile() { return xoFromUtf8(xoSettings().home + "/registry.txt"); }

    struct Facts {
        std::wstring path;
        uint64_t size, written;
        bool operator==(const Facts&) const = default;
    };
    static Facts factsOf(const std::wstring& path) {
        XoFileFacts facts;
        XoFile::facts(path, facts);
        return {path, facts.size, facts.written};
    }

    void refresh() {
        const Facts facts = factsOf(userFile());
        if (m_root && facts == m_facts)
            return;
        m_facts = facts;
        m_root = std::make_unique<Key>();
        for (const std::wstring_view name : kRootNames)
            makeKey(*m_root, name, true);
        readFile(xoFromUtf8(xoSettings().resources + "/registry.txt"), true);
        m_isComplete = readFile(facts.path, false);
    }

    // Returns false if the file exists but can't be read.
    bool readFile(const std::wstring& path, bool isDefault) {
        XoCStdioFile file;
        if (!file.open(path, XoFileMode::Read))
            return file.status() == XoFileStatus::NotFound;
        Key* key = nullptr;
        for (std::wstring line; file.readLine(line);) {
            const size_t nameEnd = line.find(L'\t'), kindEnd = line.find(L'\t', nameEnd + 1);
            if (nameEnd == std::wstring::npos || kindEnd == std::wstring::npos) {
                if (line.starts_with(L'[') && line.ends_with(L']'))
                    key = &makeKey(*m_root, std::wstring_view(line).substr(1, line.size() - 2), isDefault);
                continue;
            }
            const std::wstring kind = line.substr(nameEnd + 1, kindEnd - nameEnd - 1);
            const std::wstring name = xoUnescaped(line.substr(0, nameEnd)),
                               text = xoUnescaped(line.substr(kindEnd + 1));
            if (key && kind == L"text")
                setValue(*key, name, text, isDefault);
            else if (key && kind == L"int")
                setValue(*key, name, static_cast<int32_t>(std::wcstol(text.c_str(), nullptr, 10)), isDefault);
        }
        return true;
    }

    static void writeKeys(XoCStdioFile& file, const Key& key, const std::wstring& path) {
        const bool hasUserValue =
            std::any_of(key.values.begin(), key.values.end(), [](const Value& value) { return !value.isDefault; });
        if (!path.empty() && (hasUserValue || !key.isDefault))
            file.writeText(L"[" + path + L"]\n");
        for (const Value& value : key.values) {
            if (value.isDefault)
                continue;
            const std::wstring* const text = std::get_if<std::wstring>(&value.content);
            file.writeText(xoEscaped(value.name) +
                           (text ? L"\ttext\t" + xoEscaped(*text)
                                 : L"\tint\t" + std::to_wstring(std::get<int32_t>(value.content))) +
                           L"\n");
        }
        for (const auto& child : key.keys)
            writeKeys(file, *child, path.empty() ? child->name : path + L"\\" + child->name);
    }

    std::unique_ptr<Key> m_root;
    Facts m_facts;
    bool m_isComplete = false;  // if the user's file could not be read, saving would lose its contents
};

Tree& tree() {
    static Tree instance;
    return instance;
}

std::wstring fullPath(XoRegRoot root, std::wstring_view path) {
    return std::wstring(kRootNames[static_cast<size_t>(root)]) + L"\\" + std::wstring(path);
}

// Returns null if not found. Callers must not store the pointer, since the tree can be read again at any time.
Key* find(XoRegRoot root, std::wstring_view path) {
    return findKey(tree().root(), fullPath(root, path));
}

template <class T>
std::optional<T> read(Key* key, std::wstring_view name) {
    const Value* const value = key ? findValue(*key, name) : nullptr;
    const T* const content = value ? std::get_if<T>(&value->content) : nullptr;
    return content ? std::optional<T>(*content) : std::nullopt;
}

bool write(Key* key, std::wstring_view name, Content content) {
    if (!key)
        return false;
    setValue(*key, name, std::move(content), false);
    return tree().save();
}

}  // namespace

XoRegKey XoRegKey::open(XoRegRoot root, std::wstring_view path, uint32_t access) {
    XoRegKey key;
    if (find(root, path)) {
        key.m_root = root;
        key.m_path = path;
        key.m_access = access;
        key.m_isOpen = true;
    }
    return key;
}

XoRegKey XoRegKey::make(XoRegRoot root, std::wstring_view path) {
    const auto isControl = [](wchar_t c) { return c < L' '; };  // a line break would end the key's line in the file
    if (std::none_of(path.begin(), path.end(), isControl) && !find(root, path)) {
        makeKey(tree().root(), fullPath(root, path), false);
        tree().save();
    }
    return open(root, path, kAll);
}

XoRegKey XoRegKey::subkey(std::wstring_view path) const {
    return m_isOpen ? open(m_root, m_path + L"\\" + std::wstring(path), m_access) : XoRegKey();
}

std::optional<std::wstring> XoRegKey::valueName(size_t index) const {
    const Key* const key = m_isOpen ? find(m_root, m_path) : nullptr;
    return key && index < key->values.size() ? std::optional(key->values[index].name) : std::nullopt;
}

std::optional<std::wstring> XoRegKey::readText(std::wstring_view name) const {
    return read<std::wstring>(m_isOpen ? find(m_root, m_path) : nullptr, name);
}

std::optional<int32_t> XoRegKey::readInt(std::wstring_view name) const {
    return read<int32_t>(m_isOpen ? find(m_root, m_path) : nullptr, name);
}

bool XoRegKey::canWrite() const {
    constexpr uint32_t kSetValue = 2;
    return m_isOpen && (m_access & kSetValue);
}

bool XoRegKey::writeText(std::wstring_view name, std::wstring_view text) {
    return canWrite() && write(find(m_root, m_path), name, std::wstring(text));
}

bool XoRegKey::writeInt(std::wstring_view name, int32_t number) {
    return canWrite() && write(find(m_root, m_path), name, number);
}
