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
#include <vector>

#define FIELDS(...)                                                        \
    static constexpr std::string_view FieldNames() { return #__VA_ARGS__; } \
    template <class Visit> void VisitFields(Visit&& visit) { visit(__VA_ARGS__); } \
    template <class Visit> void VisitFields(Visit&& visit) const { visit(__VA_ARGS__); }

#define FIELDS_OF(base, ...) \
    using FieldsBase = base; \
    FIELDS(__VA_ARGS__)

namespace Engine::Json {

// A value inside a parsed document. It lives as long as the document.
class Value {
  public:
    enum class Kind { Null, Bool, Number, Text, List, Record };
    Kind GetKind() const;
    bool To(bool& out) const;  // false, and out untouched, when the value is of another kind
    bool To(int32_t& out) const;
    bool To(int64_t& out) const;
    bool To(float& out) const;
    bool To(double& out) const;
    bool To(std::string& out) const;
    void Items(const std::function<void(const Value&)>& visit) const;
    void Members(const std::function<void(std::string_view name, const Value&)>& visit) const;
    Value Member(std::string_view name) const;  // Null when absent

  private:
    friend class Document;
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
    void Raw(std::string_view text) { out_ += text; }
    void Put(bool v) { out_ += v ? "true" : "false"; }
    void Put(int64_t v) { out_ += std::to_string(v); }
    void Put(double v);
    void Put(float v);
    void Put(std::string_view v);  // quoted; only quote, backslash and control characters are escaped
    std::string Take() { return std::move(out_); }

  private:
    std::string out_;
};

std::vector<std::string_view> SplitNames(std::string_view list);
template <class T>
const std::vector<std::string_view>& NamesOf() {
    static const auto names = SplitNames(T::FieldNames());
    return names;
}

template <class T>
concept Record = requires { T::FieldNames(); };
template <class T>
concept DerivedRecord = requires { typename T::FieldsBase; };

template <class T> void Put(Writer& out, const T& value);
template <class T> void Get(const Value& in, T& value);

template <Record T>
void PutFields(Writer& out, const T& record, bool& first) {
    if constexpr (DerivedRecord<T>)
        PutFields(out, static_cast<const typename T::FieldsBase&>(record), first);
    auto name = NamesOf<T>().begin();
    record.VisitFields([&](const auto&... field) {
        ((out.Raw(first ? "\"" : ",\""), first = false, out.Raw(*name++), out.Raw("\":"), Put(out, field)), ...);
    });
}

template <Record T>
bool GetField(const Value& in, std::string_view member, T& record) {
    if constexpr (DerivedRecord<T>)
        if (GetField(in, member, static_cast<typename T::FieldsBase&>(record))) return true;
    auto name = NamesOf<T>().begin();
    bool found = false;
    record.VisitFields([&](auto&... field) {
        ((!found && *name++ == member ? (found = true, Get(in, field)) : void()), ...);
    });
    return found;
}

template <class T> struct IsList : std::false_type {};
template <class T> struct IsList<std::vector<T>> : std::true_type {};
template <class T> struct IsArray : std::false_type {};
template <class T, size_t N> struct IsArray<std::array<T, N>> : std::true_type {};
template <class T> struct IsMaybe : std::false_type {};
template <class T> struct IsMaybe<std::optional<T>> : std::true_type {};
template <class T> struct IsMaybe<std::shared_ptr<T>> : std::true_type {};

template <class T>
void Put(Writer& out, const T& value) {
    if constexpr (Record<T>) {
        bool first = true;
        out.Raw("{");
        PutFields(out, value, first);
        out.Raw("}");
    } else if constexpr (IsMaybe<T>::value) {
        if (value) Put(out, *value);
        else out.Raw("null");
    } else if constexpr (IsList<T>::value || IsArray<T>::value) {
        out.Raw("[");
        for (size_t i = 0; i < value.size(); i++) {
            if (i) out.Raw(",");
            if constexpr (std::is_same_v<T, std::vector<bool>>) out.Put(static_cast<bool>(value[i]));
            else Put(out, value[i]);
        }
        out.Raw("]");
    } else if constexpr (std::is_enum_v<T>) {
        out.Put(static_cast<int64_t>(value));
    } else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
        out.Put(value);
    } else if constexpr (std::is_integral_v<T>) {
        out.Put(static_cast<int64_t>(value));
    } else {
        out.Put(std::string_view(value));
    }
}

template <class T>
void Get(const Value& in, T& value) {
    if constexpr (Record<T>) {
        in.Members([&](std::string_view name, const Value& member) { GetField(member, name, value); });
    } else if constexpr (IsMaybe<T>::value) {
        if (in.GetKind() == Value::Kind::Null) return value.reset();
        using Inner = std::remove_reference_t<decltype(*value)>;
        Inner inner{};
        Get(in, inner);
        if constexpr (requires { value.emplace(std::move(inner)); }) value.emplace(std::move(inner));
        else value = std::make_shared<Inner>(std::move(inner));
    } else if constexpr (IsList<T>::value) {
        if (in.GetKind() != Value::Kind::List) return;
        value.clear();
        in.Items([&](const Value& item) {
            typename T::value_type element{};
            Get(item, element);
            if constexpr (IsMaybe<typename T::value_type>::value)
                if (!element) return;  // a list holds no absent records
            value.push_back(std::move(element));
        });
    } else if constexpr (IsArray<T>::value) {
        size_t i = 0;
        if (in.GetKind() == Value::Kind::List)
            in.Items([&](const Value& item) { if (i < value.size()) Get(item, value[i++]); });
    } else if constexpr (std::is_enum_v<T>) {
        int32_t number = 0;
        if (in.To(number)) value = static_cast<T>(number);
    } else {
        in.To(value);
    }
}

template <class T>
std::string Write(const T& value) {
    Writer out;
    Put(out, value);
    return out.Take();
}

// Nothing for broken text, for an empty one and for "null".
template <class T>
std::optional<T> Read(std::string_view text) {
    Document document(text);
    if (!document.Ok() || document.Root().GetKind() == Value::Kind::Null) return {};
    T value{};
    Get(document.Root(), value);
    return value;
}

}  // namespace Engine::Json
