/*
 * Measures how the cost of a scrolling list depends on its length, on the position in it, and on
 * idle frames. OpenList sets up a scene with one list and moves its camera; each move is followed
 * by a frame on a clock advanced by hand. RunLists opens the lists of each measurement in a block
 * of their own, so they are gone before the next begins.
 */
#include "allocations.h"
#include "platform/engine/describe.h"
#include "platform/engine/loop.h"
#include "platform/system/clock.h"
#include "platform/system/device.h"
#include "platform/toolkit/describe.h"
#include "ratio.h"
#include "ui/describe_ui.h"
#include "ui/lists/list_scene.h"

namespace {

using game::ListScene;
using game::ZRListView;

constexpr float kRow = 100;

// Points to the clock in RunLists, so Frame may only be called while that function runs.
engine::ManualClock* s_clock;

void Frame() {
    s_clock->Advance(1 / 60.0);
    engine::Loop::RunFrame();
}

// A list of rows, each as high as the next, that show nothing but themselves.
class OpenList {
  public:
    explicit OpenList(int rows) {
        ListScene::Cell("row", m_scene.content, {400, kRow});
        m_list = m_scene.AddCameraView<ZRListView>(game::ZRScrollView::ScrollDirction::Vertical);
        m_rows = engine::List(static_cast<size_t>(rows));
        Refresh();
    }
    ~OpenList() { engine::Scene::DestroyNow(&m_scene.window->Owner()); }
    OpenList(const OpenList&) = delete;
    OpenList& operator=(const OpenList&) = delete;

    void Refresh() {
        m_list->AddItems("row", true, m_rows, [](engine::Transform*, const engine::Value&, int) {}, {});
        m_list->UpdateView(true);
    }
    void ScrollThrough() {
        Refresh();
        // Three rows a frame: 10,000 rows take 3,334 frames and 1,000 take 334, about ten times
        // fewer, beside a goal of 12.
        for (size_t passed = 0; passed < m_rows.size(); passed += 3)
            Move(-3 * kRow);
    }
    // There and back over some rows: four passes.
    void Rock() {
        // The moves add up to zero, so each round begins at the same row as the one before.
        for (const float way : {-4 * kRow, -4 * kRow, 4 * kRow, 4 * kRow})
            Move(way);
    }
    ZRListView& List() { return *m_list; }

  private:
    void Move(float way) {
        m_list->m_camera_trans->MoveLocal({0, way});
        Frame();
    }

    ListScene m_scene;
    ZRListView* m_list;
    engine::List m_rows;
};

void RunLists() {
    engine::ManualClock clock;
    s_clock = &clock;
    engine::DescribeEngine();
    engine::DescribeToolkit();
    game::DescribeUi();
    engine::Screen::SetResolution(400, 500, true);
    {
        OpenList longer(10000), shorter(1000);
        bench::Time(
            "scroll 10,000 rows / 1,000", 12, [&] { longer.ScrollThrough(); },
            [&] { shorter.ScrollThrough(); });
    }
    {
        OpenList far(10000), near(10000);
        far.List().PreviewIndex(9900, true, {}, {});
        near.List().PreviewIndex(100, true, {}, {});
        bench::Time(
            "pass at row 9,900 / row 100", 1.5, [&] { far.Rock(); }, [&] { near.Rock(); });
    }
    {
        OpenList open(10000);
        // These frames let the list settle, so that allocations from opening it aren't counted as
        // idle ones.
        for (int i = 0; i < 300; ++i)
            Frame();
        const long before = s_allocations;
        for (int i = 0; i < 600; ++i)
            Frame();
        bench::Limit("allocations in 600 idle frames", 0, static_cast<double>(s_allocations - before));
    }
    engine::Scene::Clear();
}

bench::Suite s_lists(RunLists);

}  // namespace
