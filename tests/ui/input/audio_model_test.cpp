/*
 * Checks that the click sound of a button follows from its own name together with that of the
 * window above it, using one small object tree per table row.
 */
#include "ui/input/audio_model.h"

#include "engine_test.h"
#include "platform/system/error.h"

namespace game {
namespace {

using AudioModelTest = EngineTest;

TEST_F(AudioModelTest, ButtonsSoundByTheirWindow) {
    struct Click {
        const char* window;
        const char* button;
        Enum_Music sound;
        bool restart;
    };
    // vip_btn sounds in the main window and is silent in the shop, while gem_btn sounds in both;
    // of these rows world_map_btn alone asks for a restart.
    const Click kClicks[] = {
        {"Main_uiwindow", "vip_btn", Enum_Music::Click_VIP, false},
        {"Main_uiwindow", "world_map_btn", Enum_Music::Click_Map, true},
        {"Main_uiwindow", "free_type", Enum_Music::none, false},
        {"Main_uiwindow", "gem_btn", Enum_Music::Click_Gems, false},
        {"Shop_uiwindow", "gem_btn", Enum_Music::Click_Gems, false},
        {"Shop_uiwindow", "vip_btn", Enum_Music::none, false},
    };
    for (const Click& click : kClicks) {
        auto* window = engine::SceneObject::Create(click.window);
        auto* button = engine::SceneObject::Create(click.button, &window->GetTransform());
        const AudioData data = AudioModel::GetAudioClipName(&button->GetTransform());
        EXPECT_EQ(data.m_music, click.sound) << click.button;
        EXPECT_EQ(data.m_restart, click.restart) << click.button;
    }
    // A switch given as text isn't converted but throws.
    EXPECT_THROW(AudioModel::action_sound_switch_update({{"turn_on", "yes"}}), engine::InvalidCastError);
}

}  // namespace
}  // namespace game
