/*
 * Answers the path requests of all seekers in the loop's input stage. Seeker::StartPath queues a
 * request; each frame Work first runs the work items and then takes requests from the front until
 * the frame's share of nodes is used up. Answer works a path out on the first graph, lets a
 * PathStraightener shorten it, marks it as returned and calls back. Graph sources add and remove
 * the graphs in the same shared Work.
 */
#include "platform/paths/paths.h"

#include <algorithm>
#include <deque>

#include "platform/engine/class_builder.h"
#include "platform/engine/loop.h"
#include "platform/engine/scene_object.h"
#include "platform/paths/grid_graph.h"
#include "platform/paths/grid_search.h"
#include "platform/system/error.h"
#include "platform/system/guard.h"
#include "platform/system/log.h"

namespace engine {
namespace {

// A frame's searches may look at this many nodes: a few milliseconds. What is left waits for the next frame.
constexpr int kNodesPerFrame = 100'000;

// The exact ends with the nodes' centres between them. An end that the walker can't stand on gives way to the
// nearest node.
void WorkOut(Path& path, GridSearch& search, const GridGraph* graph, uint32_t mask) {
    path.points.clear();
    // Stands until the way is complete, so every early return reports a failure without points.
    path.error = true;
    if (!graph) return;
    int start = graph->NearestNode(path.from, mask);
    int end = graph->NearestNode(path.to, mask);
    const std::vector<int>& nodes = search.Find(*graph, start, end, mask);
    if (nodes.empty()) return;
    path.points.push_back(path.from);
    if (graph->NodeAt(path.from) != start) path.points.push_back(graph->CenterOf(start));
    // The exact ends replace the centres of the first and last node: five nodes between two free
    // places give from, three centres and to.
    for (size_t i = 1; i + 1 < nodes.size(); ++i)
        path.points.push_back(graph->CenterOf(nodes[i]));
    path.points.push_back(graph->NodeAt(path.to) == end ? path.to : graph->CenterOf(end));
    path.error = false;
}

}  // namespace

struct Paths::Work {
    struct Request {
        Ref<Seeker> seeker;
        PathPointer path;
    };

    std::vector<std::shared_ptr<GridGraph>> graphs;
    std::vector<WorkItem> items;
    std::deque<Request> requests;
    GridSearch search;

    Work() {
        Loop::At(Loop::Stage::Input, [this] {
            RunItems();
            RunSearches();
        });
    }

    void RunItems() {
        if (items.empty()) return;
        std::vector<WorkItem> due;
        due.swap(items);  // items may add others, for the next frame
        std::erase_if(due, [](const WorkItem& item) {
            bool finished = true;  // one that fails is not tried again
            Guarded("Paths", [&] { finished = item(); });
            return finished;
        });
        // Unfinished items go in front of those added meanwhile, which keeps the order of arrival.
        items.insert(items.begin(), std::make_move_iterator(due.begin()), std::make_move_iterator(due.end()));
    }

    void RunSearches() {
        // Callbacks may ask again: that is for a later frame.
        int visited = 0;
        // The share is looked at before each search, not during it, so the last one may go beyond
        // it but is not cut short.
        for (size_t left = requests.size(); left > 0 && visited < kNodesPerFrame; --left) {
            Request request = std::move(requests.front());
            requests.pop_front();
            Seeker* seeker = request.seeker.Get();
            // Cancelled and replaced requests stay in the queue until they are dropped here,
            // without using up the frame's share.
            if (!seeker || seeker->m_path != request.path || request.path->state != Path::State::Waiting)
                continue;
            visited += Answer(*seeker, request.path);
        }
    }

    int Answer(Seeker& seeker, const PathPointer& path) {
        // Holds the graph until the answer is done, even if a callback switches its source off.
        const std::shared_ptr<GridGraph> graph = Graph(0);
        const auto mask = static_cast<uint32_t>(seeker.traversableTags);
        Guarded("Seeker", [&] {
            if (seeker.startPoint) path->from = seeker.startPoint();
        });
        WorkOut(*path, search, graph.get(), mask);
        if (!path->error)
            if (auto* straightener = seeker.Owner().Get<PathStraightener>())
                straightener->Straighten(*path, *graph, mask);
        path->state = Path::State::Returned;
        // Taken out before the call, since the callback may ask for another path and so set
        // m_callback anew.
        Seeker::Callback callback = std::move(seeker.m_callback);
        seeker.m_callback = nullptr;
        if (callback) Guarded("Seeker", [&] { callback(path); });
        // The one on top makes requests whose search visits no node count too.
        return search.VisitedNodes() + 1;
    }
};

Paths::Work& Paths::Current() {
    // Never deleted, since the function given to the loop holds its address.
    static auto* work = new Work;
    return *work;
}

std::shared_ptr<GridGraph> Paths::Graph(int index) {
    const auto& graphs = Current().graphs;
    return index >= 0 && static_cast<size_t>(index) < graphs.size() ? graphs[static_cast<size_t>(index)]
                                                                    : nullptr;
}

void Paths::AddWorkItem(WorkItem item) {
    Current().items.push_back(std::move(item));
}

void GridGraphSource::SwitchedOn() {
    // Made only once. Later the same graph returns with its changes, and new values of the fields
    // have no effect on it.
    if (!m_graph) {
        try {
            m_graph = std::make_shared<GridGraph>(width, depth, nodeSize, GetTransform().Position());
        } catch (const Error& error) {
            Log::Error(Name() + ": " + error.what());
            return;
        }
        for (int z = 0; z < std::min(depth, static_cast<int>(rows.size())); ++z) {
            const std::string& row = rows[static_cast<size_t>(z)];
            for (int x = 0; x < std::min(width, static_cast<int>(row.size())); ++x)
                if (row[static_cast<size_t>(x)] == '#') m_graph->SetWalkable(m_graph->IndexOf(x, z), false);
        }
    }
    // Goes to the end, so a source switched off and on again may lose the first place, which
    // searches use, to another.
    Paths::Current().graphs.push_back(m_graph);
}

void GridGraphSource::SwitchedOff() {
    std::erase(Paths::Current().graphs, m_graph);
}

PathPointer Seeker::StartPath(Vector3 from, Vector3 to, Callback callback) {
    auto path = std::make_shared<Path>(from, to);
    StartPath(path, std::move(callback));
    return path;
}

void Seeker::StartPath(const PathPointer& path, Callback callback) {
    // Checked before anything is cancelled, so a path that is refused leaves the waiting request
    // alone.
    if (!path || path->state != Path::State::Created)
        throw ArgumentError("a path can be worked out only once");
    CancelCurrentPathRequest();
    path->state = Path::State::Waiting;
    m_path = path;
    m_callback = std::move(callback);
    Paths::Current().requests.push_back({this, path});
}

void Seeker::CancelCurrentPathRequest() {
    if (!m_path || m_path->state != Path::State::Waiting) return;
    // Marked as returned with an error, so that whoever watches the path sees it end although no
    // callback comes.
    m_path->state = Path::State::Returned;
    m_path->error = true;
    m_path = nullptr;
    m_callback = nullptr;
}

void PathStraightener::Straighten(Path& path, const GridGraph& graph, uint32_t mask) const {
    if (path.points.size() < 3) return;
    size_t kept = 0;  // the last point that stays
    // With A, B, C and D, B goes when A sees C; if A doesn't see D, C stays and the next look
    // starts there. kept stays behind i, so no point is overwritten before it is read.
    for (size_t i = 1; i + 1 < path.points.size(); ++i)
        if (graph.Linecast(path.points[kept], path.points[i + 1], mask)) path.points[++kept] = path.points[i];
    path.points[++kept] = path.points.back();
    path.points.resize(kept + 1);
}

void Describe(Class<GridGraphSource>& c) {
    c.Base<Component>()
        .Field("width", &GridGraphSource::width)
        .Field("depth", &GridGraphSource::depth)
        .Field("nodeSize", &GridGraphSource::nodeSize)
        .Field("rows", &GridGraphSource::rows);
}
void Describe(Class<Seeker>& c) {
    c.Base<Component>().Field("traversableTags", &Seeker::traversableTags);
}
void Describe(Class<PathStraightener>& c) {
    c.Base<Component>();
}

void DescribePaths() {
    DescribeAll<GridGraphSource, Seeker, PathStraightener>();
}

}  // namespace engine
