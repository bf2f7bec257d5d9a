#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/engine/component.h"
#include "platform/engine/function.h"
#include "platform/engine/math.h"

namespace engine {

class GridGraph;
class Seeker;

// A way from one place to another: asked for, then worked out, then handed back. Who needs it longer keeps
// the pointer.
class Path {
  public:
    enum class State { Created, Waiting, Returned };

    Path(Vector3 from, Vector3 to) : from(from), to(to) {}

    Vector3 from, to;
    std::vector<Vector3> points;  // start and end included
    bool error = false;           // no way leads there
    State state = State::Created;
};
using PathPointer = std::shared_ptr<Path>;

// Brings its graph into the scene for as long as its object is switched on. Templates of maps carry it:
//
//     "components": {"GridGraphSource": {"width": 100, "depth": 100, "nodeSize": 0.992,
//                                        "rows": ["..##..", ...]}}
//
// The object stands in the graph's smallest corner. Rows begin at the smallest z; '#' is blocked, and what no
// row mentions is free.
class GridGraphSource : public Component {
  public:
    int width = 100;
    int depth = 100;
    float nodeSize = 1;
    std::vector<std::string> rows;

    GridGraph* Graph() const { return m_graph.get(); }

    void SwitchedOn() override;
    void SwitchedOff() override;

  private:
    std::shared_ptr<GridGraph> m_graph;
};

// All searches of the scene. They are worked out in the order of asking, between frames: the
// answer comes in a later one. How many fit into one frame depends on their size alone, never on the clock,
// so that the same game gives the same paths in the same frames.
class Paths {
  public:
    using WorkItem = std::function<bool()>;  // true when finished

    // In the order of their arrival; none beyond the last. Searches use the first.
    static std::shared_ptr<GridGraph> Graph(int index);
    // Runs once a frame, while no search is under way and before the next one, until it is finished.
    static void AddWorkItem(WorkItem item);

  private:
    friend class GridGraphSource;
    friend class Seeker;
    struct Work;
    static Work& Current();
};

// Asks for paths on behalf of its object. One request at a time: a new one takes the place of the last, whose
// callback then never comes.
class Seeker : public Component {
  public:
    using Callback = std::function<void(const PathPointer&)>;

    int32_t traversableTags = -1;  // the mask of node tags that its paths may lead over
    // Where a path really begins, asked for when it is worked out. None: where the request said.
    std::function<Vector3()> startPoint;

    PathPointer StartPath(Vector3 from, Vector3 to, Callback callback);
    void StartPath(const PathPointer& path, Callback callback);
    void CancelCurrentPathRequest();
    // The last request, also when it has been answered.
    const PathPointer& GetCurrentPath() const { return m_path; }

    void SwitchedOff() override { CancelCurrentPathRequest(); }

  private:
    friend class Paths;

    PathPointer m_path;
    Callback m_callback;
};

// Straightens the paths of the seeker beside it: leaves out every point that the walker can do without on the
// way to the next.
class PathStraightener : public Component {
  public:
    void Straighten(Path& path, const GridGraph& graph, uint32_t mask) const;
};

void DescribePaths();

}  // namespace engine
