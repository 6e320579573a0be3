// A named set of rules that cuts layer names into components, groups those into descriptive fields, and composes the
// description of a layer from them.
#pragma once

#include <type_traits>

#include "layers/standards/ComponentField.h"
#include "layers/standards/DescriptionSpecification.h"
#include "layers/standards/DescriptiveField.h"

class XoDbDatabase;

class XoZelUkLayerStandard : public CObject {
    XO_SERIAL(XoZelUkLayerStandard)

public:
    using Components = std::vector<const XoZelUkLayerComponentField*>;

    // A cursor over one kind of fields.
    template <class Field>
    class FieldIterator {
    public:
        explicit FieldIterator(XoZelUkLayerStandard& standard) : m_standard(standard) {}
        void reset() { m_next = 0; }
        int currentIndex() const { return m_next - 1; }
        Field* next() {  // Returns null at the end.
            if constexpr (std::is_same_v<Field, XoZelUkLayerComponentField>)
                return m_standard.getComponentField(m_next++);
            else
                return m_standard.getDescriptiveField(m_next++);
        }

    private:
        XoZelUkLayerStandard& m_standard;
        int m_next = 0;
    };
    using ComponentIterator = FieldIterator<XoZelUkLayerComponentField>;
    using DescriptiveIterator = FieldIterator<XoZelUkLayerDescriptiveField>;

    // A new standard has one field of each kind. A null database means the working one.
    explicit XoZelUkLayerStandard(XoDbDatabase* database = nullptr);

    XoDbDatabase* database() const { return m_database; }
    const ZelRmCString& getName() const { return m_name; }
    void setName(const ZelRmCString& name) { m_name = name; }
    DescriptionSpecification& getSpecification() { return m_specification; }
    const DescriptionSpecification& getSpecification() const { return m_specification; }

    // The getters return null for an index that is out of range.
    int getComponentFieldCount() const { return m_components.getSize(); }
    XoZelUkLayerComponentField* getComponentField(int index);
    const XoZelUkLayerComponentField* getComponentField(int index) const;
    int getDescriptiveFieldCount() const { return m_fields.getSize(); }
    XoZelUkLayerDescriptiveField* getDescriptiveField(int index);
    const XoZelUkLayerDescriptiveField* getDescriptiveField(int index) const;

    // These return the index of the first descriptive field that fits, or -1.
    int findDescriptiveField(const ZelRmCString& name) const;
    int findFieldOfComponent(const XoZelUkLayerComponentField* component) const;

    // Inserting and removing keeps all indices in step, and throws CInvalidArgException for a bad index. The last field
    // of a kind cannot be removed. A standard with 255 components takes no more; the result is then null.
    XoZelUkLayerComponentField* insertComponentField(int index);
    XoZelUkLayerDescriptiveField* insertDescriptiveField(int index);
    bool removeComponentField(int index);
    bool removeDescriptiveField(int index);
    void clear();  // Removes all fields; the description entries stay.

    // These two fill the array and return its length. The ordered components are those of all descriptive fields, one
    // field after the other, which is the order in which a layer name is parsed.
    int getComponentsOfDescriptiveField(int index, Components& components) const;
    int getOrderedComponents(Components& components) const;
    // Returns the first component of a descriptive field, or of the standard if the field lists none. It may be null.
    const XoZelUkLayerComponentField* leadingComponent(const XoZelUkLayerDescriptiveField& field) const;
    // Returns the delimiter of the component that follows an entry of the field in a layer name, or 0.
    wchar_t delimiterAfter(const XoZelUkLayerDescriptiveField& field, int entry) const;

    // Writes "<name>.ldf" into the current folder. A name that is no plain file name is refused with a message. Both
    // throw CFileException if the file cannot be written, and then leave an existing file as it was.
    bool saveLdf() const;
    void saveLdfAs(const ZelRmCString& path) const;
    // Writes the text form; see StandardText.cpp. Prints a message and returns false if the file cannot be created, and
    // throws CFileException if the disk is full.
    bool writeToTextFile(const ZelRmCString& path) const;

    void Serialize(CArchive& archive) override;
    // Reads the record as Serialize does. A damaged record is reported to the user, leaves the standard without fields
    // and returns false.
    bool read(CArchive& archive);
    // Converts a standard from an old record, in which each component held the delimiter that follows it.
    void convertTrailingDelimiters();

private:
    void serializeFields(CArchive& archive);
    void normalizeTopLevelCodes();

    DescriptionSpecification m_specification;
    CArray<std::unique_ptr<XoZelUkLayerDescriptiveField>> m_fields;
    CArray<std::unique_ptr<XoZelUkLayerComponentField>> m_components;
    XoDbDatabase* m_database;
    ZelRmCString m_name;
};
