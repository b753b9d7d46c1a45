// Sparse: records of many fields of which most are usually empty. What equals its default is not written;
// whoever reads the record keeps the default there. A list of such records carries only what its cards show.
//
//     struct NWork { …  FIELDS(…) };
//     SPARSE(NWork)      // at the top of the file, behind the record and before whatever holds one
#pragma once
#include "Engine/Json.h"

namespace Sparse {

using Engine::Json::Field;
using Engine::Json::Writer;

inline std::string TextOf(const Field& field, const void* record) {
    Writer out;
    field.put(out, static_cast<const char*>(record) + field.offset);
    return out.Take();
}

template <class T>
void Put(Writer& out, const T& record) {
    static const auto defaults = [] {
        std::vector<std::string> texts;
        const T empty;
        for (auto& field : Engine::Json::FieldsOf<T>()) texts.push_back(TextOf(field, &empty));
        return texts;
    }();
    std::string_view before = "{\"";
    for (size_t i = 0; auto& field : Engine::Json::FieldsOf<T>()) {
        const auto text = TextOf(field, &record);
        if (text == defaults[i++]) continue;
        out.Raw(std::exchange(before, ",\""));
        out.Raw(field.name);
        out.Raw("\":");
        out.Raw(text);
    }
    out.Raw(before == "{\"" ? "{}" : "}");
}

}  // namespace Sparse

#define SPARSE(Record)                                                                        \
    template <>                                                                               \
    inline void Engine::Json::Put<Record>(Engine::Json::Writer & out, const Record& record) { \
        Sparse::Put(out, record);                                                             \
    }
