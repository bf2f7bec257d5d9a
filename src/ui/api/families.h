#pragma once

#include "ui/api/zrui.h"

namespace game {

// The calls of ZRUI stand by subject, each family beside what it calls. These add them to its description.
void DescribeNameCalls(engine::Class<ZRUI>& c);
void DescribeOrderCalls(engine::Class<ZRUI>& c);
void DescribeTouchCalls(engine::Class<ZRUI>& c);
void DescribeTextCalls(engine::Class<ZRUI>& c);
void DescribeInputCalls(engine::Class<ZRUI>& c);
void DescribePictureCalls(engine::Class<ZRUI>& c);
void DescribeWidgetCalls(engine::Class<ZRUI>& c);
void DescribeScriptWidgetCalls(engine::Class<ZRUI>& c);
void DescribeLayoutCalls(engine::Class<ZRUI>& c);
void DescribeTweenCalls(engine::Class<ZRUI>& c);
void DescribeEffectCalls(engine::Class<ZRUI>& c);
void DescribeCameraCalls(engine::Class<ZRUI>& c);
void DescribeMaterialCalls(engine::Class<ZRUI>& c);
void DescribeParticleCalls(engine::Class<ZRUI>& c);
void DescribeModelCalls(engine::Class<ZRUI>& c);

}  // namespace game
