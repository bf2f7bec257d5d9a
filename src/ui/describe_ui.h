#pragma once

namespace game {

// All that scripts and templates see of this layer.
void DescribeUi();

// One for each folder.
void DescribeZRUI();
void DescribeLists();
void DescribeModels();
void DescribeInput();
void DescribeText();
void DescribeIcons();
void DescribeLayout();
void DescribeWidgets();
void DescribeWindows();

}  // namespace game
