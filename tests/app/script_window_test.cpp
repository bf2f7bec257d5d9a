/*
 * Opens the window bazaar from a script and uses its widgets as a player would. The script fills
 * the window when the message of its opening comes, and keeps its transform for dress, which a
 * test calls later to add bloom, a reward and a moving label. The tests look at the text shown, or
 * at the widgets themselves, after letting frames of 0.02 seconds run. Where a widget moves, the
 * number of frames sets the moment at which it is looked at.
 */
#include "app/window_text.h"
#include "audio_fx/light/ae_bloom_mask.h"
#include "folders.h"
#include "platform/engine/camera.h"
#include "platform/toolkit/ui_label.h"
#include "script_test.h"
#include "ui/widgets/button_animator.h"
#include "ui/widgets/hud_text_control.h"
#include "ui/windows/ui_camera_maneger.h"
#include "ui/windows/window_manager.h"

namespace game {
namespace {

// The listener has to be there before the broadcast at the end of Main opens the window, since
// window is nil until the payload brings it. A submit adds the typed text to said, shows all of it
// joined by line breaks and empties the field for the next.
constexpr const char* kMain = R"(
local window, said = nil, {}
local function fill(item, text) ZRUI.SetText({text}, item) end

-- What the client brings along for windows.
function dress()
    local view = ZRUI.AddComponent('ViewBaseLua', window)
    view:Init()
    view:SetBloom(window:Find('lamp'))
    ZRUI.SetReward('item', function(reward) ZRUI.SetText({'x 12'}, reward, 'num_lb') end,
        function(reward) ZRUI.SetText({'taken'}, reward, 'num_lb') end, window, 'prize')
    ZRUI.StartCurveMove(window:Find('chat_lb'), {{0, 0, 0}, {1, 1, 0}}, 1, function() arrived = true end)
end

function Main()
    MsgManager.AddListener('window_action_open:begin', function(payload)
        window = payload.trans
        local function find(class, path) return ZRUI.GetComponent(class, window, path) end
        local news = find('ZRMarquee', 'news')
        news:AddItems('line', {'Fog tonight', 'Two ships lost'}, fill, true)
        news:UpdateView(0, -1)
        ZRUI.TweenLabel(window:Find('countdown_lb').object, 1, 10, 1.2, 2)
        ZRUI.SetTab(window, 'tabs/ships')
        local picker = find('ZRSelect', 'picker')
        picker:SetOffsetListData(2, '-150:0:0,150:0:0')
        picker:AddItems('card', {'oak', 'elm'}, fill)
        picker:UpdateView()
        ZRUI.SetInputSubmitCallback(function()
            said[#said + 1] = ZRUI.GetInputText(window, 'say_input')
            ZRUI.SetText({table.concat(said, '\n')}, window, 'chat_lb')
            ZRUI.SetInputText('', window, 'say_input')
        end, window, 'say_input')
    end)
    Manager.RegistPlugin('bazaar', 0)
    Manager.PluginRegister()
    ZRUtil.BroadcastMsgToClientWithParam('bazaar:action_open', {})
end
)";

// A window of widgets, filled by a script and used by a player.
class ScriptWindowTest : public ScriptTest {
  protected:
    ScriptWindowTest() : ScriptTest(kMain) {
        for (const char* assets : {"/content/builtin", "/content/packages/ui", "/content/packages/3dui"})
            AddAssets(assets);
        // The template has to be in the folder before Start, whose script opens the window at
        // once. Should it not open, window is null, which the tests assert first.
        std::filesystem::copy(SOURCE_FOLDER "/tests/app/bazaar_uiwindow.template.json",
                              folder / "builtin/prefab/ui/ui_window/bazaar_uiwindow.template.json");
        Start(0.02);
        window = WindowManager::GetPluginTrans("bazaar", false);
    }
    std::string Shown() const {
        std::string text;
        for (const std::string& line : WindowText(window->Owner(), {}).lines)
            text += line + "\n";
        return text;
    }
    void Touch(const char* widget) {
        // The widget's place in the world goes through the camera of its own window to get the
        // point to press. The 30 frames are 0.6 seconds for whatever the touch sets off.
        const engine::Vector3 place =
            UICameraManeger::GetInstance().GetUICameraByTrans(window)->WorldToScreen(
                window->Find(widget)->Position());
        engine::Input::Release(engine::Input::Press({place.x, place.y}));
        Frames(30, 0.02);
    }
    // The touch gives the field the keys; a line break at the end of the text submits it.
    void Say(const char* text) {
        Touch("say_input");
        engine::Input::Type(text);
        Frames(5, 0.02);
    }
    engine::Transform* window = nullptr;
};

TEST_F(ScriptWindowTest, TheSampleContentHasWhatWidgetsBringAlong) {
    ASSERT_TRUE(window);
    Ask("dress");
    const engine::Transform* glow = window->Find("lamp/BloomCamera");
    ASSERT_TRUE(glow);
    const auto* mask = window->Find("UICamera")->Owner().Get<AE_Bloom_mask>();
    ASSERT_TRUE(mask && mask->m_bloom_mask);
    // The mask has to use the very texture that the glow's camera draws into.
    EXPECT_EQ(mask->m_bloom_mask->Get<engine::Ref<engine::Texture>>("_MainTex1"),
              glow->Owner().Get<engine::Camera>()->targetTexture);
    EXPECT_NE(Shown().find("x 12"), std::string::npos) << Shown();

    const engine::Transform* button = window->Find("buy_btn");
    button->Owner().Get<ButtonAnimator>()->OnPress(true);
    Frames(4, 0.02);
    EXPECT_NEAR(button->LocalScale().x, 0.92, 0.02);
    // The curve starts slowly.
    Frames(21, 0.02);
    // The move from 0 to 1 takes 1 second and began in dress; 4 and 21 frames of 0.02 make 0.5
    // seconds. At an even speed x would be 0.5 by now.
    const float half_way = window->Find("chat_lb")->Position().x;
    EXPECT_GT(half_way, 0.1);
    EXPECT_LT(half_way, 0.45);
    HudTextControl::InitHudText(window, {}, true, 3);
    EXPECT_TRUE(HudTextControl::hudText);
    Touch("prize");
    EXPECT_NE(Shown().find("taken"), std::string::npos) << Shown();
}

TEST_F(ScriptWindowTest, AllItsWidgetsLive) {
    ASSERT_TRUE(window);
    const auto shows = [this](const char* text) { return Shown().find(text) != std::string::npos; };
    for (const char* text : {"Fog tonight", "page of ships", "oak", "elm"})
        EXPECT_TRUE(shows(text)) << text << " in\n" << Shown();
    EXPECT_FALSE(shows("page of goods"));
    const auto* count = window->Find("countdown_lb")->Owner().Get<engine::UILabel>();
    EXPECT_EQ(count->Text(), "1");
    // 3 seconds, enough for the count to reach 10 and for the second line of news.
    Frames(150, 0.02);
    EXPECT_EQ(count->Text(), "10");
    EXPECT_TRUE(shows("Two ships lost"));

    Say("ahoy \xF0\x9F\x98\x80\n");
    Say("sink \xF0\x9F\xA7\xA9\n");  // no picture of its own
    const auto* chat = window->Find("chat_lb")->Owner().Get<engine::UILabel>();
    // The second emoji comes out as the first one, which stands in for a missing picture, so each
    // of the two lines has one quad.
    EXPECT_EQ(chat->Text(), "ahoy \xF0\x9F\x98\x80\nsink \xF0\x9F\x98\x80");
    EXPECT_EQ(chat->EmojiQuads().size(), 2u);
}

}  // namespace
}  // namespace game
