// A node of the tree of codes that a descriptive field knows. The children of the root are the codes of the field's
// first component, their children those of the second, and so on. A code is stored as it appears in a layer name,
// including its delimiter, and is looked up without regard to case.
#pragma once

#include <list>
#include <unordered_map>

#include "system/objects/Object.h"
#include "system/text/Text.h"

class LayerFieldDescription : public CObject {
    XO_SERIAL(LayerFieldDescription)

public:
    static constexpr int kMaxDepth = 31;

    struct Child {
        ZelRmCString code;
        std::unique_ptr<LayerFieldDescription> node;
    };
    using Children = std::list<Child>;

    // A cursor over the children of one node. No children of the node may be removed while it is in use.
    class Iterator {
    public:
        explicit Iterator(const LayerFieldDescription& node) : m_node(node), m_next(node.children().begin()) {}
        const wchar_t* next();  // Returns the next code, or null at the end.
        LayerFieldDescription* currentChild() const { return m_current; }
        ZelRmCString currentText() const { return m_current ? m_current->getText() : ZelRmCString(); }

    private:
        const LayerFieldDescription& m_node;
        Children::const_iterator m_next;
        LayerFieldDescription* m_current = nullptr;
    };

    // The text describes the code under which this node is stored.
    const ZelRmCString& getText() const { return m_text; }
    void setText(const ZelRmCString& text) { m_text = text; }
    // The flag is kept for the standard editors. That of a field's root is not stored.
    bool getFlag() const { return m_flag; }
    void setFlag(bool flag) { m_flag = flag; }

    const Children& children() const { return m_children; }  // In the order in which they were added.
    // These two replace a child that has the same code.
    LayerFieldDescription* addChild(const ZelRmCString& code, const ZelRmCString& text);
    void setChild(const ZelRmCString& code, std::unique_ptr<LayerFieldDescription> node);

    LayerFieldDescription* findChild(const ZelRmCString& code) const;
    bool hasChild(const ZelRmCString& code) const { return findChild(code) != nullptr; }
    // Whether codes 0 to `depth` lead down from this node. An empty code ends the array.
    bool hasPath(const ZelRmCStringArray& codes, int depth) const;

    // These three hand the children that they unlink to the caller.
    std::unique_ptr<LayerFieldDescription> removeChild(const ZelRmCString& code);
    std::unique_ptr<LayerFieldDescription> removeChildNode(const LayerFieldDescription* node);
    Children unlinkChildren();
    void clear();

    // Returns a deep copy. The copy's own flag is cleared; its descendants keep theirs.
    std::unique_ptr<LayerFieldDescription> clone() const;

    void Serialize(CArchive& archive) override;
    // Reads or writes the record without the node's own flag.
    void serializeAsRoot(CArchive& archive);

private:
    void writeRecord(CArchive& archive, int schema, int depth) const;
    void readRecord(CArchive& archive, int schema, int depth);

    ZelRmCString m_text;
    Children m_children;
    std::unordered_map<std::wstring, Children::iterator> m_index;  // By code in upper case.
    bool m_flag = false;
};
