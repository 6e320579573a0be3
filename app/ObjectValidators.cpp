#include "app/ObjectValidators.h"

using Volo::ErrorStatus;

ErrorStatus ZelObjectValidatorManager::addValidator(const wchar_t* topic, ZelObjectValidator* validator) {
    if (!topic || !validator)
        return ErrorStatus::MissingArgument;
    XoArray<ZelObjectValidator*>& validators = m_topics[topic];
    if (validators.contains(validator))
        return ErrorStatus::DuplicateKey;
    validators.append(validator);
    return ErrorStatus::Ok;
}

ErrorStatus ZelObjectValidatorManager::removeValidator(const wchar_t* topic, ZelObjectValidator* validator) {
    if (!topic || !validator)
        return ErrorStatus::MissingArgument;
    const auto found = m_topics.find(topic);
    return found != m_topics.end() && found->second.remove(validator) ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

bool ZelObjectValidatorManager::validate(const wchar_t* topic, const XoDbObject* object) const {
    if (!topic || !object)
        return false;
    const auto found = m_topics.find(topic);
    if (found == m_topics.end())
        return true;
    for (ZelObjectValidator* validator : XoArray(found->second))
        if (!validator->check(object)) {
            validator->report();
            return false;
        }
    return true;
}
