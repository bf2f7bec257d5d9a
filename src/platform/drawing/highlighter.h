/*
 * Keeps the state of an edge highlight: a mode, two colours and a frequency, set together by Off,
 * Constant and Flash and read back through the getters.
 */
#pragma once

#include "platform/engine/component.h"
#include "platform/engine/math.h"

namespace engine {

template <class T>
class Class;

// Draws a light edge around its object.
class Highlighter : public Component {
  public:
    enum class Mode { Off, Constant, Flashing };

    Mode GetMode() const { return m_mode; }
    Color Front() const { return m_front; }
    Color Back() const { return m_back; }
    float Frequency() const { return m_frequency; }

    // Colours and frequency keep their last values, so they say nothing without the mode.
    void Off() { m_mode = Mode::Off; }
    void Constant(Color color) {
        m_mode = Mode::Constant;
        // Back() then gives no leftover from an earlier Flash.
        m_front = m_back = color;
    }
    void Flash(Color front, Color back, float frequency) {
        m_mode = Mode::Flashing;
        m_front = front;
        m_back = back;
        m_frequency = frequency;
    }

  private:
    Mode m_mode = Mode::Off;
    Color m_front, m_back;
    float m_frequency = 0;  // flashes a second
};

void Describe(Class<Highlighter>& c);

}  // namespace engine
