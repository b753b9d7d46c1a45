#include "Engine/Json.h"

#include <simdjson.h>

#include <charconv>
#include <climits>
#include <cmath>
#include <cstring>

namespace Engine::Json {
namespace {

namespace dom = simdjson::dom;

static_assert(sizeof(dom::element) == 16 && std::is_trivially_copyable_v<dom::element>);

constexpr std::string_view Replacement = "\xEF\xBF\xBD";  // U+FFFD

// How many bytes of a well-formed character begin the text; 0 when it begins with a broken one.
size_t CharacterLength(std::string_view text) {
    auto first = static_cast<unsigned char>(text[0]);
    size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    return length <= text.size() && simdjson::validate_utf8(text.data(), length) ? length : 0;
}

// Whoever sends more broken characters sends no text, and all would wait until it is mended.
constexpr int MostRepairs = 10'000;

// Some whole characters from the beginning of a text
std::string_view Stride(std::string_view text) {
    constexpr size_t usual = 64, longestCharacter = 4;
    size_t end = std::min(text.size(), usual);
    while (end < text.size() && end > usual - longestCharacter && (text[end] & 0xC0) == 0x80) end--;
    return text.substr(0, end);
}

std::string RepairUtf8(const std::string_view whole, int mostRepairs = INT_MAX) {
    std::string out;
    out.reserve(whole.size() + 16);
    int repairs = 0;
    for (auto text = whole; !text.empty();) {
        auto part = Stride(text);
        if (!simdjson::validate_utf8(part.data(), part.size())) part = text.substr(0, CharacterLength(text));
        out += part.empty() ? Replacement : part;
        text.remove_prefix(std::max<size_t>(part.size(), 1));
        if (part.empty() && ++repairs > mostRepairs) return std::string(whole);
    }
    return out;
}

// The 16-bit unit of an escape "\uXXXX" at the beginning of the text, or -1.
int EscapedUnit(std::string_view text) {
    int unit = -1;
    if (text.size() < 6 || text[0] != '\\' || text[1] != 'u') return -1;
    auto end = text.data() + 6;
    auto [stop, error] = std::from_chars(text.data() + 2, end, unit, 16);
    return error == std::errc() && stop == end ? unit : -1;
}

// Writers that count in 16-bit units may cut an emoji in half and send "\ud83d" alone. One such text must not
// make a whole reply unreadable: the half becomes U+FFFD.
std::string RepairEscapes(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    int repairs = 0;
    while (!text.empty() && repairs <= MostRepairs) {
        size_t length = std::min(text.find('\\'), text.size());  // up to the next escape
        if (length == 0) length = 2;
        if (int unit = EscapedUnit(text); unit >= 0xD800 && unit < 0xE000) {
            int next = EscapedUnit(text.substr(6));
            bool pair = unit < 0xDC00 && next >= 0xDC00 && next < 0xE000;
            length = pair ? 12 : 6;
            if (!pair) {
                out += "\\ufffd";
                text.remove_prefix(length);
                repairs++;
                continue;
            }
        }
        out += text.substr(0, length);
        text.remove_prefix(std::min(length, text.size()));
    }
    return out;
}

}  // namespace

// Values as the parser knows them.
struct Handle {
    static dom::element Of(const Value& value) {
        dom::element element;
        std::memcpy(static_cast<void*>(&element), value.raw_, sizeof element);
        return element;
    }
    static Value Make(const dom::element& element) {
        Value value;
        std::memcpy(value.raw_, &element, sizeof element);
        value.present_ = true;
        return value;
    }

    template <class T>
    static bool To(const Value& value, T& out) {
        return value.present_ && !Of(value).get(out);
    }
};

// A parser keeps its memory for the next text of its thread: getting some from the system takes longer than reading.
constexpr size_t LargestKept = 4 << 20;  // bytes of text

static std::unique_ptr<dom::parser>& SpareParser() {
    static thread_local std::unique_ptr<dom::parser> spare;
    return spare;
}

// "{}" reads as a whole record: a few megabytes of them would fill the memory. The largest of players' records fills a
// quarter of this.
constexpr int64_t MostFields = 1'000'000;
static thread_local int64_t fieldsLeft = 0;  // that the newest document of this thread may still fill

struct Document::Impl {
    std::unique_ptr<dom::parser> parser = std::move(SpareParser());
    dom::element root;
    simdjson::error_code error = simdjson::EMPTY;

    Impl() {
        if (!parser) parser = std::make_unique<dom::parser>();
    }
    ~Impl() {
        auto& spare = SpareParser();
        if (parser->capacity() > LargestKept) return;
        if (!spare || spare->capacity() < parser->capacity()) spare = std::move(parser);
    }

    void Parse(std::string_view text) {
        constexpr size_t deepest = 64;
        if (text.empty()) return;
        error = text.size() > parser->capacity() ? parser->allocate(text.size(), deepest) : simdjson::SUCCESS;
        if (!error) error = parser->parse(text.data(), text.size()).get(root);
    }
};

Document::Document(std::string_view text) : impl_(std::make_unique<Impl>()) {
    fieldsLeft = MostFields;
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    impl_->Parse(text);
    if (impl_->error == simdjson::UTF8_ERROR) impl_->Parse(RepairUtf8(text, MostRepairs));
    if (impl_->error == simdjson::STRING_ERROR) impl_->Parse(RepairEscapes(RepairUtf8(text, MostRepairs)));
}
Document::~Document() = default;

bool Document::Ok() const { return !impl_->error; }

Value Document::Root() const { return Ok() ? Handle::Make(impl_->root) : Value(); }

Value::Kind Value::GetKind() const {
    if (!present_) return Kind::Null;
    switch (Handle::Of(*this).type()) {
        case dom::element_type::ARRAY:
            return Kind::List;
        case dom::element_type::OBJECT:
            return Kind::Record;
        case dom::element_type::STRING:
            return Kind::Text;
        case dom::element_type::BOOL:
            return Kind::Bool;
        case dom::element_type::NULL_VALUE:
            return Kind::Null;
        default:
            return Kind::Number;
    }
}

bool Value::To(bool& out) const { return Handle::To(*this, out); }
bool Value::To(double& out) const { return Handle::To(*this, out); }

bool Value::To(int64_t& out) const {
    if (Handle::To(*this, out)) return true;
    double number;  // some writers put 3.0
    if (!To(number) || number != std::floor(number) || std::abs(number) >= 0x1p63) return false;
    if (GetKind() != Kind::Number || Handle::Of(*this).type() != dom::element_type::DOUBLE) return false;
    out = static_cast<int64_t>(number);
    return true;
}

bool Value::To(int32_t& out) const {
    int64_t number;
    if (!To(number) || number < INT32_MIN || number > INT32_MAX) return false;
    out = static_cast<int32_t>(number);
    return true;
}

bool Value::To(float& out) const {
    double number;
    if (!To(number) || !std::isfinite(static_cast<float>(number))) return false;
    out = static_cast<float>(number);
    return true;
}

bool Value::To(std::string& out) const {
    std::string_view text;
    if (!Handle::To(*this, text)) return false;
    out = text;
    return true;
}

void Value::Items(const std::function<void(const Value&)>& visit) const {
    dom::array items;
    if (!Handle::To(*this, items)) return;
    for (auto item : items) {
        if (fieldsLeft < 0) return;
        visit(Handle::Make(item));
    }
}

void Value::Members(const std::function<void(std::string_view, const Value&)>& visit) const {
    dom::object members;
    if (!Handle::To(*this, members)) return;
    for (auto [name, member] : members) visit(name, Handle::Make(member));
}

bool GetRecord(const Value& in, void* record, const FieldTable& fields) {
    dom::object members;
    if (!Handle::To(in, members) || (fieldsLeft -= std::ssize(fields)) < 0) return false;
    // Members mostly come in the order of the fields: the search goes on from the last one found
    size_t next = 0;
    for (auto [name, member] : members) {
        for (size_t tried = 0; tried < fields.size(); tried++) {
            const Field& field = fields[next];
            if (++next == fields.size()) next = 0;
            if (field.name != name) continue;
            field.get(Handle::Make(member), static_cast<char*>(record) + field.offset);
            break;
        }
    }
    return fieldsLeft >= 0;  // else something within was left out
}

void PutRecord(Writer& out, const void* record, const FieldTable& fields) {
    const char* before = "{\"";
    for (const Field& field : fields) {
        out.Raw(std::exchange(before, ",\""));
        out.Raw(field.name);
        out.Raw("\":");
        field.put(out, static_cast<const char*>(record) + field.offset);
    }
    out.Raw(fields.empty() ? "{}" : "}");
}

std::string_view NextName(std::string_view& names) {
    constexpr std::string_view between = " ,\n\t";
    names.remove_prefix(std::min(names.find_first_not_of(between), names.size()));
    auto name = names.substr(0, names.find_first_of(between));
    names.remove_prefix(name.size());
    return name;
}

void AddRows(FieldTable& table, std::string_view names, const void* sample, const FieldOf* fields,
             size_t count) {
    for (auto field = fields; field != fields + count; field++) {
        auto offset = static_cast<const char*>(field->at) - static_cast<const char*>(sample);
        table.push_back({NextName(names), static_cast<size_t>(offset), field->put, field->get});
    }
}

void Writer::Put(int64_t v) {
    char text[24];
    out_.append(text, std::to_chars(text, text + sizeof text, v).ptr);
}

namespace {
template <class T>
void PutNumber(std::string& out, T v) {
    if (!std::isfinite(v) || v == 0) v = 0;  // "-0" would come back without its sign
    char text[32];
    // Large ones with an exponent: a whole number beyond 64 bits would be unreadable.
    auto end = std::abs(v) < static_cast<T>(1e15)
                   ? std::to_chars(text, text + sizeof text, v).ptr
                   : std::to_chars(text, text + sizeof text, v, std::chars_format::scientific).ptr;
    out.append(text, end);
}
}  // namespace

std::string Writer::Take() {
    // Once for the whole text: asking for every value would take longer than writing it.
    if (!simdjson::validate_utf8(out_)) out_ = RepairUtf8(out_);
    return std::move(out_);
}

void Writer::Put(double v) { PutNumber(out_, v); }
void Writer::Put(float v) { PutNumber(out_, v); }

namespace {
// Whether one of eight characters may not stand in a text as it is: most texts are passed over in such
// strides.
bool NeedsEscape(const char* eight) {
    constexpr uint64_t each = 0x0101010101010101, top = each * 0x80;
    uint64_t bytes;
    std::memcpy(&bytes, eight, sizeof bytes);
    auto below = [](uint64_t v, uint64_t limit) { return (v - each * limit) & ~v & top; };
    return below(bytes, 0x20) | below(bytes ^ each * '"', 1) | below(bytes ^ each * '\\', 1);
}
}  // namespace

void Writer::Put(std::string_view v) {
    out_ += '"';
    size_t plain = 0;  // where the part begins that can be copied as it is
    for (size_t i = 0; i < v.size(); i++) {
        while (i + 8 < v.size() && !NeedsEscape(v.data() + i)) i += 8;
        auto c = static_cast<unsigned char>(v[i]);
        if (c >= 0x20 && c != '"' && c != '\\') continue;
        out_.append(v, plain, i - plain);
        plain = i + 1;
        static constexpr std::string_view letters = "\"\\\b\f\n\r\t", codes = "\"\\bfnrt";
        out_ += '\\';
        if (auto at = letters.find(v[i]); at != letters.npos) {
            out_ += codes[at];
        } else {
            out_ += "u00";
            out_ += "0123456789abcdef"[c >> 4];
            out_ += "0123456789abcdef"[c & 15];
        }
    }
    out_.append(v, plain);
    out_ += '"';
}

}  // namespace Engine::Json
