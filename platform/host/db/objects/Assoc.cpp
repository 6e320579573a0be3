#include "host/db/objects/Assoc.h"

#include "host/db/ObjectAccess.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbAssocPersSubentIdPE, XoRxObject, &xorxMake<XoDbAssocPersSubentIdPE>, nullptr)
XO_HOST_CLASS_BODY(XoDbAssoc2dConstraintGroup, XoDbObject, &xorxMake<XoDbAssoc2dConstraintGroup>, L"CONSTRAINTGROUP")

namespace {

constexpr wchar_t kGroupKey[] = L"XODB_CONSTRAINTGROUP";

XoReactorList<XoDbAssocEvaluationCallback>& callbacks() {
    static XoReactorList<XoDbAssocEvaluationCallback> all;
    return all;
}

XoRxObject* subentityProtocol() {
    static XoDbAssocPersSubentIdPE protocol;
    return &protocol;
}
const XoRxHostExtension kReferences(L"XoDbBlockReference", L"XoDbAssocPersSubentIdPE", &subentityProtocol);

}  // namespace

XoDbAssocEvaluationCallback::~XoDbAssocEvaluationCallback() = default;

void XoDbAssocManager::addGlobalEvaluationCallback(XoDbAssocEvaluationCallback* callback, int) {
    callbacks().add(callback);
}
void XoDbAssocManager::removeGlobalEvaluationCallback(XoDbAssocEvaluationCallback* callback) {
    callbacks().remove(callback);
}
void XoDbAssocManager::endEvaluation(XoDbObjectId action) {
    callbacks().notify([&](XoDbAssocEvaluationCallback& callback) { callback.evaluationEnded(action); });
}

int XoDbAssocPersSubentIdPE::nesting(const XoDbObject* object) const {
    return xoCast<XoDbBlockReference>(object) ? 1 : 0;
}

const XoConstraintGroupNode* XoDbAssoc2dConstraintGroup::node(int id) const {
    for (const XoConstraintGroupNode& node : m_nodes)
        if (node.id == id)
            return &node;
    return nullptr;
}

ErrorStatus XoDbAssoc2dConstraintGroup::addFixConstraint(const XoDbFullSubentPath& path, XoArray<int>& nodes) {
    if (path.objectIds.empty() || path.subentId.isNull())
        return ErrorStatus::InvalidInput;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    for (const bool isConstraint : {false, true}) {
        m_nodes.push_back({++m_lastNode, {path}, isConstraint});
        nodes.append(m_lastNode);
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbAssoc2dConstraintGroup::deleteConstraint(int id) {
    const XoConstraintGroupNode* found = node(id);
    if (!found)
        return ErrorStatus::NotListed;
    if (!found->isGeometric)
        return ErrorStatus::NotApplicable;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        std::erase_if(m_nodes, [&](const XoConstraintGroupNode& node) { return node.id == id; });
    return status;
}

ErrorStatus XoDbAssoc2dConstraintGroup::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeInt32(m_lastNode);
    filer->writeCount(m_nodes.size());
    for (const XoConstraintGroupNode& node : m_nodes) {
        filer->writeInt32(node.id);
        filer->writeBool(node.isGeometric);
        filer->writeCount(node.paths.size());
        for (const XoDbFullSubentPath& path : node.paths) {
            filer->writeIds(XoDbReferenceKind::SoftPointer, path.objectIds);
            filer->writeInt32(path.subentId.type);
            filer->writeInt64(path.subentId.index);
        }
    }
    return filer->status();
}

ErrorStatus XoDbAssoc2dConstraintGroup::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    size_t nodes = 0;
    filer->readInt32(m_lastNode);
    filer->readCount(nodes);
    m_nodes.clear();
    for (size_t i = 0; i < nodes && filer->status() == ErrorStatus::Ok; ++i) {
        XoConstraintGroupNode& node = m_nodes.emplace_back();
        size_t paths = 0;
        filer->readInt32(node.id);
        filer->readBool(node.isGeometric);
        filer->readCount(paths);
        for (size_t at = 0; at < paths && filer->status() == ErrorStatus::Ok; ++at) {
            XoDbFullSubentPath& path = node.paths.emplace_back();
            filer->readIds(XoDbReferenceKind::SoftPointer, path.objectIds);
            filer->readInt32(path.subentId.type);
            filer->readInt64(path.subentId.index);
        }
    }
    return filer->status();
}

XoDbObjectId xodbConstraintGroupId(XoDbObjectId space, bool makeIfMissing) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(space);
    if (!block)
        return {};
    XoDbObjectId id;
    if (const auto* dictionary = XoDbObjectAccess::peek<XoDbDictionary>(block->extensionDictionaryId()))
        dictionary->find(kGroupKey, id);
    if (!id.isNull() || !makeIfMissing)
        return id;
    {
        const XoDbWriteScope<XoDbBlockTableRecord> opened(space);
        if (!opened || opened->makeExtensionDictionary() != ErrorStatus::Ok)
            return {};
    }
    const XoDbWriteScope<XoDbDictionary> dictionary(block->extensionDictionaryId());
    auto group = std::make_unique<XoDbAssoc2dConstraintGroup>();
    if (dictionary && dictionary->add(kGroupKey, group.get(), id) == ErrorStatus::Ok)
        group.release()->close();
    return id;
}
