// What a record does not name in its FIELDS is lost with the next save, without a word.
#include <gtest/gtest.h>

#include <typeinfo>
#include <utility>

#include "Game/Save/FeatureRecords.h"

namespace {

namespace Json = Engine::Json;

struct Anything {
    template <class T>
    operator T() const;
};

// Whether T has so many members or more. Only plain records can tell: those without a constructor.
template <class T, size_t... I>
constexpr bool HasAll(std::index_sequence<I...>) {
    return requires { T{(static_cast<void>(I), Anything())...}; };
}
template <class T, size_t count>
constexpr bool Has = HasAll<T>(std::make_index_sequence<count>());

// Looks at a type and at all that it holds.
template <class T>
void ExpectAllNamed() {
    if constexpr (Json::Record<T>) {
        static_assert(std::is_aggregate_v<T>);
        constexpr size_t bases = std::is_base_of_v<MoveOnly, T> ? 1 : 0;
        T().VisitFields([]<class... F>(F&...) {
            constexpr size_t named = bases + sizeof...(F);
            EXPECT_TRUE((Has<T, named>)) << typeid(T).name() << " names a member twice";
            EXPECT_FALSE((Has<T, named + 1>))
                << typeid(T).name() << " has a member that FIELDS does not name";
            (ExpectAllNamed<F>(), ...);
        });
    } else if constexpr (Json::IsMaybe<T>::value) {
        ExpectAllNamed<std::remove_cvref_t<decltype(*T())>>();
    } else if constexpr (Json::IsList<T>::value || Json::IsArray<T>::value) {
        ExpectAllNamed<typename T::value_type>();
    }
}

struct Forgetful {
    int32_t kept = 0;
    bool lost = false;
    FIELDS(kept)
};

}  // namespace

TEST(SavedFields, EveryMemberOfTheRecordIsNamed) {
    EXPECT_TRUE((Has<Forgetful, 2>));
    ExpectAllNamed<GameState>();
}
