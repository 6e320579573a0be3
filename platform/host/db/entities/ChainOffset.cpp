#include "host/db/entities/Chains.h"

Volo::ErrorStatus xodbOffsetChain(const XoDbFlatChain&, bool, double, std::vector<XoDbFlatChain>&) {
    return Volo::ErrorStatus::NotBuiltYet;
}
