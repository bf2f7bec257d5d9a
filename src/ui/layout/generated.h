/*
 * Holds plain data types with their defaults and no logic; ZRImgDepth is a component, the structs
 * are mere records.
 */
#pragma once

#include <string>

#include "platform/engine/component.h"
#include "platform/engine/math.h"
#include "platform/toolkit/ui_label.h"
#include "platform/toolkit/ui_picture.h"

// Records that the screen editor writes into screens. The client keeps them and does not use them.
namespace game {

// The values count from 0 for UIWindow to 32 for None. An insertion in the middle shifts the
// numbers behind it, so anything that keeps them as numbers would then read another type.
enum class NodeType {
    UIWindow,
    FullPage,
    PopPage,
    Container,
    Item,
    Label,
    Input,
    Sprite,
    Icon,
    Img,
    Button,
    CheckBox,
    ProgressBar,
    ProgressStepBar,
    Reward,
    Army,
    Marquee,
    Percent,
    Totem,
    Select,
    ButtonGroup,
    TabGroup,
    TabStatus,
    List,
    Grid,
    ListView,
    ScrollView,
    ListView2,
    Refer,
    Head,
    Body,
    Foot,
    None,
};

enum class ImgDepthType {
    PageMask,
    BgIcon,
    AtlasBg,
    AtlasBasicComponent,
    AtlasIcon,
    AtalsMainScene,
    DynIcon,
    UpperAtlas,
    UpperIcon,
    Label,
};

// Colours are held as text and are neither parsed nor checked here.
struct ZRLabelStyleInfo {
    std::string styleId, fontName;
    int fontSize = 0;
    engine::UILabel::FontStyle fontStyle = engine::UILabel::FontStyle::Normal;
    std::string color;
    bool gradient = false;
    std::string upColor, downColor;
    engine::UILabel::Effect effectStyle = engine::UILabel::Effect::None;
    engine::Vector2 effectDistance;
    std::string effectColor;
    int spacingX = 0, spacingY = 0;
};

struct ZRSpriteStyleInfo {
    std::string spriteName;
    engine::UIPicture::Type type = engine::UIPicture::Type::Simple;
    std::string advancedParam;
    int left = 0, right = 0, top = 0, bottom = 0;
    std::string belong_type;
};

// BlockSpacing doesn't read this record: its table is JSON, with the two ids joined as the key.
struct ZRBlockSpacingInfo {
    std::string upId, downId;
    float spacing = 0;
};

struct ZRComponentInfo {
    std::string componentName, styleName;
    int width = 0, height = 0;
};

// How deep in a window a picture lies.
class ZRImgDepth : public engine::Component {
  public:
    // Described to the engine as m_depthType. The default is the second value, 1, not the first.
    ImgDepthType depthType = ImgDepthType::BgIcon;
};

}  // namespace game
