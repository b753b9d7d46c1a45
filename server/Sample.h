// Sample: a record's JSON with nothing left out: each list has one item. So a test sees what a request may
// hold.
#pragma once
#include <memory>
#include <string>

#include "Engine/Json.h"

namespace Server {

template <class T>
void Furnish(T& value, int depth = 0) {
    namespace Json = Engine::Json;
    if constexpr (Json::Record<T>) {
        if constexpr (Json::DerivedRecord<T>) Furnish<typename T::FieldsBase>(value, depth);
        if (depth < 4) value.VisitFields([depth](auto&... field) { (Furnish(field, depth + 1), ...); });
    } else if constexpr (requires { value = std::make_shared<typename T::element_type>(); }) {
        if (depth < 4) Furnish(*(value = std::make_shared<typename T::element_type>()), depth + 1);
    } else if constexpr (Json::IsList<T>::value) {
        value.resize(1);
        if constexpr (!std::is_same_v<T, std::vector<bool>>) Furnish(value[0], depth);
    }
}

template <class T>
std::string Sample() {
    T value;
    Furnish(value);
    return Engine::Json::Write(value);
}

}  // namespace Server
