#include "layers/standards/DescriptionSpecification.h"

XO_SERIAL_BODY(DescriptionSpecification, CObject, 1)

void ZelDescriptionEntries::setCode(int index, int code) {
    if (m_hasSource)
        m_entries[index].code = static_cast<int8_t>(code);
}

void ZelDescriptionEntries::setText(int index, const ZelRmCString& text) {
    if (m_hasSource)
        m_entries[index].text = text;
}

void ZelDescriptionEntries::insertAt(int index, const ZelRmCString& text, int code) {
    if (m_hasSource)
        m_entries.insertAt(index, {text, static_cast<int8_t>(code)});
}

void ZelDescriptionEntries::removeAt(int index) {
    if (m_hasSource)
        m_entries.removeAt(index);
}

void ZelDescriptionEntries::raiseCodesFrom(int code) {
    for (Entry& entry : m_entries)
        if (entry.code >= code)
            ++entry.code;
}

void ZelDescriptionEntries::removeCode(int code) {
    for (int index = getCount() - 1; index >= 0; --index) {
        if (m_entries[index].code == code)
            m_entries.removeAt(index);
        else if (m_entries[index].code > code)
            --m_entries[index].code;
    }
}

DescriptionSpecification::Table::Table(const DescriptionSpecification* source) : m_source(source) {
    m_hasSource = source != nullptr;
    copyFrom();
}

void DescriptionSpecification::Table::copyFrom() {
    if (m_source)
        m_entries = m_source->m_entries;
    m_cursor = 0;
}

const wchar_t* DescriptionSpecification::Table::next() {
    return m_cursor < getCount() ? m_entries[m_cursor++].text.c_str() : nullptr;
}

int DescriptionSpecification::Table::currentCode() const {
    return m_cursor > 0 && m_cursor <= getCount() ? getCode(m_cursor - 1) : -1;
}

// The record holds all codes and then all texts, each with their own count.
void DescriptionSpecification::Serialize(CArchive& archive) {
    if (archive.isStoring()) {
        archive.writeCount(static_cast<size_t>(getCount()));
        for (const Entry& entry : m_entries)
            archive << entry.code;
        archive.writeCount(static_cast<size_t>(getCount()));
        for (const Entry& entry : m_entries)
            archive << entry.text;
        return;
    }
    CArray<Entry> entries;
    entries.setSize(static_cast<int>(archive.readCount()));
    for (Entry& entry : entries)
        archive >> entry.code;
    if (archive.readCount() != static_cast<size_t>(entries.getSize()))
        throw CArchiveException(CArchiveException::BadCount);
    for (Entry& entry : entries)
        archive >> entry.text;
    m_entries = std::move(entries);
}
