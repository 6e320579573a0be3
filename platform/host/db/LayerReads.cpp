/*
 * Keeps collectors in a chain: the innermost one receives each layer given to add and passes its
 * layers on to the next outer one when it is destroyed, so they must end in reverse order.
 */
#include "host/db/LayerReads.h"

#include <algorithm>
#include <utility>

XoDbLayerReads::XoDbLayerReads() : m_outer(std::exchange(s_innermost, this)) {}

XoDbLayerReads::~XoDbLayerReads() {
    // Must come first, so that add reaches the outer object.
    s_innermost = m_outer;
    for (const XoDbObjectId layer : m_layers)
        add(layer);
}

void XoDbLayerReads::add(XoDbObjectId layer) {
    if (s_innermost)
        s_innermost->append(layer);
}

const std::vector<XoDbObjectId>& XoDbLayerReads::layers() {
    removeDuplicates();
    return m_layers;
}

// Reading the same few layers for every line must not fill the memory.
void XoDbLayerReads::append(XoDbObjectId layer) {
    constexpr size_t kFewLayers = 64;
    if (!m_layers.empty() && m_layers.back() == layer)
        return;
    // If 50 different layers remain, the next tidying waits for 100 entries; if 3 remain, for 64.
    if (m_layers.size() >= std::max(2 * m_tidySize, kFewLayers))
        removeDuplicates();
    m_layers.push_back(layer);
}

void XoDbLayerReads::removeDuplicates() {
    std::sort(m_layers.begin(), m_layers.end());
    m_layers.erase(std::unique(m_layers.begin(), m_layers.end()), m_layers.end());
    m_tidySize = m_layers.size();
}
