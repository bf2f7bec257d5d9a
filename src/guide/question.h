#pragma once

#include <utility>

#include "core/bus/session.h"
#include "platform/engine/class_builder.h"

namespace game::BTGuide {

template <class Signature>
class Question;

// What a guide asks the scripts, in a session. Scripts may wrap the answer that is there: before they set
// one, and after they have cleared it, that is the client's own.
template <class Result, class Subject>
class Question<Result(Subject)> {
  public:
    using Answer = engine::Function<Result(Subject)>;
    explicit constexpr Question(Result (*own)(Subject)) : m_own(own) {}

    Result operator()(Subject subject) { return Get()(std::move(subject)); }
    Answer Get() { return *m_answer ? *m_answer : m_own; }
    void Set(Answer answer) { *m_answer = std::move(answer); }

  private:
    Result (*m_own)(Subject);
    SessionPart<Answer> m_answer;
};

template <class Subject>
bool Yes(Subject) {
    return true;
}

template <auto& question, class T>
void DescribeQuestion(engine::Class<T>& c, const char* name) {
    using Answer = typename std::remove_reference_t<decltype(question)>::Answer;
    c.StaticAccessor(
        name, +[] { return question.Get(); }, +[](Answer answer) { question.Set(std::move(answer)); });
}

}  // namespace game::BTGuide
