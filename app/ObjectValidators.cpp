/*
 * Keeps a list of validators for each topic and runs it over an object; adding makes the topic's
 * list on first use, while removing and validating only look it up, so an unknown topic leaves the
 * map as it was.
 */
#include "app/ObjectValidators.h"

using Volo::ErrorStatus;

ErrorStatus ZelObjectValidatorManager::addValidator(const wchar_t* topic, ZelObjectValidator* validator) {
    if (!topic || !validator)
        return ErrorStatus::MissingArgument;
    return m_topics[topic].add(validator) ? ErrorStatus::Ok : ErrorStatus::DuplicateKey;
}

ErrorStatus ZelObjectValidatorManager::removeValidator(const wchar_t* topic, ZelObjectValidator* validator) {
    if (!topic || !validator)
        return ErrorStatus::MissingArgument;
    const auto found = m_topics.find(topic);
    return found != m_topics.end() && found->second.remove(validator) ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

bool ZelObjectValidatorManager::validate(const wchar_t* topic, const XoDbObject* object) {
    if (!topic || !object)
        return false;
    const auto found = m_topics.find(topic);
    if (found == m_topics.end())
        return true;
    bool passes = true;
    // The callback returns nothing and can't end the round, so `passes` turns the remaining calls
    // into no-ops. If the second of three validators fails, it alone reports and the third isn't
    // asked.
    found->second.notify([&](ZelObjectValidator& validator) {
        if (passes && !validator.check(object)) {
            passes = false;
            validator.report();
        }
    });
    return passes;
}
