#pragma once

#include <cstdint>
#include <numeric>
#include <span>
#include <vector>

// Distributes the numbers from 0 to itemCount - 1 to numbered buckets. Each bucket keeps them in order.
class XoGeBuckets {
public:
    template <class BucketOf>
    XoGeBuckets(size_t bucketCount, size_t itemCount, const BucketOf& bucketOf)
        : m_ends(bucketCount + 1), m_items(itemCount) {
        for (uint32_t item = 0; item < itemCount; ++item)
            ++m_ends[bucketOf(item) + 1];
        std::partial_sum(m_ends.begin(), m_ends.end(), m_ends.begin());
        for (uint32_t item = 0; item < itemCount; ++item)
            m_items[m_ends[bucketOf(item)]++] = item;  // now each entry is the end of its bucket
    }

    std::span<uint32_t> operator[](size_t bucket) {
        const uint32_t begin = bucket > 0 ? m_ends[bucket - 1] : 0;
        return {m_items.data() + begin, m_items.data() + m_ends[bucket]};
    }

private:
    std::vector<uint32_t> m_ends, m_items;
};
