// Json: plain records to JSON text and back. A record lists its public fields once:
//
//     struct Plate {
//         std::string num;
//         int32_t price = -1;
//         FIELDS(num, price)
//     };
//     struct PlateRes : NRes { std::vector<Plate> list; FIELDS_OF(NRes, list) };   // base fields first
//
//     std::string text = Json::Write(plate);
//     std::optional<Plate> back = Json::Read<Plate>(text);     // nothing when the text is broken
//
// Writing: every field in order, compact. Reading: unknown members are passed over, missing ones and those
// of a wrong type keep the record's defaults. Fields may be bool, int32_t, int64_t, float, double, enums,
// std::string, records, std::optional, std::shared_ptr, std::vector and std::array of these.
// Works on any thread.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#define FIELDS(...)                                                         \
    static constexpr std::string_view FieldNames() { return #__VA_ARGS__; } \
    template <class Visit>                                                  \
    void VisitFields(Visit&& visit) {                                       \
        visit(__VA_ARGS__);                                                 \
    }                                                                       \
    template <class Visit>                                                  \
    void VisitFields(Visit&& visit) const {                                 \
        visit(__VA_ARGS__);                                                 \
    }

#define FIELDS_OF(base, ...) \
    using FieldsBase = base; \
    FIELDS(__VA_ARGS__)

namespace Engine::Json {

// A value inside a parsed document. It lives as long as the document.
class Value {
  public:
    enum class Kind { Null, Bool, Number, Text, List, Record };
    Kind GetKind() const;
    bool To(bool& out) const;  // false, and out untouched, when the value is of another kind or too large
    bool To(int32_t& out) const;
    bool To(int64_t& out) const;
    bool To(float& out) const;
    bool To(double& out) const;
    bool To(std::string& out) const;
    void Items(const std::function<void(const Value&)>& visit) const;
    void Members(const std::function<void(std::string_view name, const Value&)>& visit) const;

  private:
    friend struct Handle;
    alignas(8) unsigned char raw_[16] = {};  // the parser's own handle
    bool present_ = false;
};

class Document {
  public:
    explicit Document(std::string_view text);  // nesting up to 64
    ~Document();
    bool Ok() const;
    Value Root() const;

  private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

class Writer {
  public:
    explicit Writer(size_t expected = 0) { out_.reserve(expected); }
    void Raw(std::string_view text) { out_ += text; }
    void Put(bool v) { out_ += v ? "true" : "false"; }
    void Put(int64_t v);
    void Put(double v);  // the shortest form that reads back equal; what is not finite becomes 0
    void Put(float v);
    void Put(std::string_view v);  // quoted; only quote, backslash and control characters are escaped
    std::string Take();            // the whole text; bytes that are no UTF-8 become U+FFFD

  private:
    std::string out_;
};

template <class T>
void Put(Writer& out, const T& value);
template <class T>
bool Get(const Value& in, T& value);  // false, and value untouched, when it is of another kind

// A record's type as a table: where each field lies, and how it is written and read.
struct Field {
    std::string_view name;
    size_t offset;
    void (*put)(Writer&, const void*);
    bool (*get)(const Value&, void*);
};
using FieldTable = std::vector<Field>;

void PutRecord(Writer& out, const void* record, const FieldTable& fields);
bool GetRecord(const Value& in, void* record, const FieldTable& fields);

struct FieldOf {  // one field of a sample record
    const void* at;
    void (*put)(Writer&, const void*);
    bool (*get)(const Value&, void*);
};
std::string_view NextName(std::string_view& names);  // takes the first one off a record's FieldNames()
void AddRows(FieldTable& table, std::string_view names, const void* sample, const FieldOf* fields,
             size_t count);

template <class T>
concept Record = requires { T::FieldNames(); };
template <class T>
concept DerivedRecord = requires { typename T::FieldsBase; };

template <class T>
void PutAs(Writer& out, const void* at) {
    Put(out, *static_cast<const T*>(at));
}
template <class T>
bool GetAs(const Value& in, void* at) {
    return Get(in, *static_cast<T*>(at));
}

template <Record T>
void AddFields(FieldTable& table, T& part, const void* sample) {
    if constexpr (DerivedRecord<T>) AddFields<typename T::FieldsBase>(table, part, sample);
    part.VisitFields([&]<class... F>(F&... field) {
        const FieldOf fields[] = {{&field, PutAs<F>, GetAs<F>}..., {}};
        AddRows(table, T::FieldNames(), sample, fields, sizeof...(F));
    });
}

template <Record T>
const FieldTable& FieldsOf() {
    static const FieldTable table = [] {
        FieldTable fields;
        auto sample = std::make_unique<T>();
        AddFields(fields, *sample, sample.get());
        return fields;
    }();
    return table;
}

template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<std::vector<T>> : std::true_type {};
template <class T>
struct IsArray : std::false_type {};
template <class T, size_t N>
struct IsArray<std::array<T, N>> : std::true_type {};
template <class T>
struct IsMaybe : std::false_type {};
template <class T>
struct IsMaybe<std::optional<T>> : std::true_type {};
template <class T>
struct IsMaybe<std::shared_ptr<T>> : std::true_type {};

template <class T>
void Put(Writer& out, const T& value) {
    if constexpr (Record<T>) {
        PutRecord(out, &value, FieldsOf<T>());
    } else if constexpr (IsMaybe<T>::value) {
        if (value)
            Put(out, *value);
        else
            out.Raw("null");
    } else if constexpr (IsList<T>::value || IsArray<T>::value) {
        out.Raw("[");
        bool first = true;
        for (const auto& item : value) {
            if (!std::exchange(first, false)) out.Raw(",");
            if constexpr (std::is_same_v<T, std::vector<bool>>)
                out.Put(static_cast<bool>(item));
            else
                Put(out, item);
        }
        out.Raw("]");
    } else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
        out.Put(value);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        out.Put(static_cast<int64_t>(value));
    } else {
        out.Put(std::string_view(value));
    }
}

template <class T>
bool Get(const Value& in, T& value) {
    if constexpr (Record<T>) {
        return GetRecord(in, &value, FieldsOf<T>());
    } else if constexpr (IsMaybe<T>::value) {
        if (in.GetKind() == Value::Kind::Null) return value = {}, true;
        T made;
        if constexpr (requires { made.emplace(); })
            made.emplace();
        else
            made = std::make_shared<typename T::element_type>();
        if (!Get(in, *made)) return false;
        value = std::move(made);
        return true;
    } else if constexpr (IsList<T>::value) {
        if (in.GetKind() != Value::Kind::List) return false;
        value.clear();
        in.Items([&](const Value& item) {
            using Element = typename T::value_type;
            Element element{};
            bool got = Get(item, element);
            // A list holds no absent records. Numbers and texts keep their places: lists may run in parallel.
            if constexpr (IsMaybe<Element>::value) got = got && element;
            if (got || !(Record<Element> || IsMaybe<Element>::value)) value.push_back(std::move(element));
        });
        return true;
    } else if constexpr (IsArray<T>::value) {
        if (in.GetKind() != Value::Kind::List) return false;
        size_t i = 0;
        in.Items([&](const Value& item) {
            if (i < value.size()) Get(item, value[i++]);
        });
        return true;
    } else if constexpr (std::is_enum_v<T>) {
        int32_t number;
        if (!in.To(number)) return false;
        value = static_cast<T>(number);
        return true;
    } else {
        return in.To(value);
    }
}

template <class T>
std::string Write(const T& value) {
    Writer out;
    Put(out, value);
    return out.Take();
}

// Nothing for broken text, for an empty one, for "null" and for anything else than a T.
template <class T>
std::optional<T> Read(std::string_view text) {
    Document document(text);
    std::optional<T> value(std::in_place);
    if (!document.Ok() || document.Root().GetKind() == Value::Kind::Null || !Get(document.Root(), *value))
        return {};
    return value;
}

}  // namespace Engine::Json
