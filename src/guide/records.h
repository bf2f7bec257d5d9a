#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/math.h"
#include "platform/trees/inner.h"

// What authors of guides write down: which element of a window to single out, what a character says, which
// message to wait for. Only the scripts interpret it.
namespace game::BTGuide::Plot {

struct KeyValuePair {
    std::string Key, Value;
};
using Parameters = std::vector<engine::Inner<KeyValuePair>>;

// A question that the scripts answer, Reverse included.
struct Condition {
    int32_t Type = 0;
    std::string ID;
    std::string Num;
    bool Reverse = false;
};

struct Dialog {
    int32_t RoleStyle = 0;
    std::string RoleId;
    int32_t RoleShowRhythm = 2;
    int32_t RoleHideRhythm = 2;
    engine::Vector3 RoleRotation;
    bool ShowMirror = false;
    std::vector<std::string> Descriptions{""};
    int32_t ButtonStatus = 1;
    float CircleWaitTime = -1;  // below 0: no circle
    float EffectExtend = 1;
    bool IsBlackBackground = false;
};

struct Focus {
    int32_t MaskType = 1;
    int32_t FocusType = 2;
    int32_t ClickType = 1;
    engine::Vector2 SizeCenter;
    engine::Vector2 SizeExtend;
    float EffectExtend = 0;

    // The element is named, or found by a function of the window.
    std::string ViewName;
    std::string NodeName;
    std::vector<std::string> Paths;
    std::string FuncName;
    Parameters FuncParams;

    bool CanClick = true;
    bool CanPress = true;
    bool CanDrag = false;
    bool ShowArrow = false;
    bool ArrowTrackAnim = false;
    float ArrowTrackAnimDuration = 0.8f;
    int32_t ArrowDirection = 0;
    engine::Vector2 ArrowOffset;
    engine::Vector2 SizeArrow;
    bool ShowHint = false;
    int32_t HintLocation = 0;
    engine::Vector2 HintOffset;
    std::string HintDocId;
    std::string GetDocParamFun;
    Parameters DocFuncParams;

    bool IsNodeNamed() const { return !ViewName.empty() && FuncName.empty() && !NodeName.empty(); }
    bool IsFunctionNamed() const { return !ViewName.empty() && NodeName.empty() && !FuncName.empty(); }
    bool HasTarget() const { return IsNodeNamed() || IsFunctionNamed(); }
};

struct MessageHead {
    std::string Key1, Key2;
};

struct MessageBody {
    Parameters Params;
};

struct Message {
    bool IsLua = true;
    engine::Inner<MessageHead> Head;
    engine::Inner<MessageBody> Body;
};

void DescribeRecords();

}  // namespace game::BTGuide::Plot
