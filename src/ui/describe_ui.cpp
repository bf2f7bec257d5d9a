/*
 * Registers the types of this layer for scripts, one folder after the other.
 */
#include "ui/describe_ui.h"

namespace game {

void DescribeUi() {
    DescribeZRUI();
    DescribeLists();
    DescribeModels();
    DescribeInput();
    DescribeText();
    DescribeIcons();
    DescribeLayout();
    DescribeWidgets();
    DescribeWindows();
}

}  // namespace game
