#include "qn/compute/QNxAhead.h"

#include <tbb/global_control.h>
#include <tbb/task_group.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <functional>
#include <map>
#include <unordered_set>

#include "hwx/HWxResultMessageParent.h"
#include "qn/body/QNxBody.h"
#include "qn/body/QNxBrepId.h"
#include "qn/compute/QNxFeatureStep.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/node/QNxFragment.h"
#include "qn/sketch/QNxWorkGeometry.h"
#include "ulo/UloException.h"
#include "zo/body/Kernel.h"

namespace {
struct Task;

// A body as the features leave it, one after the other.
struct Body {
  enum EState { kAsBefore, kChanged, kUnknown } state = kAsBefore;
  zox::TopologyPtr shape{};  // when it has changed

  // The family to which the body belongs: bodies that have parts in common, or that one feature has dealt with. The
  // kernel may write into such parts, so only one thread may work on them.
  Body* family = nullptr;
  Task* last = nullptr;  // the one of the family that comes last

  Body& Family() {
    Body* at = this;
    while (at->family) at = at->family;
    return *at;
  }
  void Join(Body& other) {
    if (&other.Family() != &Family()) other.Family().family = &Family();
  }
};

struct Task {
  Task(const UloRef<QNxFeature>& itsFeature, bool due) : feature(itsFeature), isDue(due) {}

  UloRef<QNxFeature> feature;
  bool isDue, isHeld = false;
  std::vector<std::pair<UloRef<QNxBody>, Body*>> bodies;
  std::vector<Task*> next;
  std::atomic<int> waits = 0;  // for so many others
  std::unique_ptr<QNxFeatureStep> made;

  Body* Find(const UloRef<QNxBody>& body) const {
    const auto found = std::ranges::find_if(bodies, [&](const auto& used) { return used.first == body; });
    return found == bodies.end() ? nullptr : found->second;
  }
  bool HasBodyIn(Body::EState state) const {
    return std::ranges::any_of(bodies, [state](const auto& used) { return used.second->state == state; });
  }
};

class SideBySide {
 public:
  SideBySide(const QNxNodeSet& due, QNxComputeContext& context) : due_(due), context_(context) {}

  // Collects the features that are due, and the later steps of their bodies: they will be when those change.
  void Collect(uint32_t end) {
    std::map<uint32_t, UloRef<QNxFeature>> features;
    const auto add = [&](const UloRef<QNxFeature>& feature) {
      const uint32_t place = feature ? feature->GetChronoId() : 0;
      if (place && place <= end) features.emplace(place, feature);
    };
    for (const UloRef<QNxNode>& node : due_) add(UloRef<QNxFeature>(node));
    for (const auto& [place, feature] : features) {  // more come, but only behind this one
      if (feature->GetUsedBodies().empty()) continue;
      Task& task = tasks_.emplace_back(feature, due_.Contains(feature));
      for (const UloRef<QNxBody>& body : feature->GetUsedBodies()) {
        if (!body) continue;
        const auto [known, isNew] = bodies_.try_emplace(body);
        task.bodies.emplace_back(body, &known->second);
        if (!isNew) continue;
        Share(known->second, body->Before(feature));
        for (const auto* steps : {&body->GetChangers(), &body->GetReaders()}) {
          for (const UloRef<QNxFeature>& step : *steps) {
            if (step->GetChronoId() > place) add(step);
          }
        }
      }
    }
  }

  // Has each feature wait for the last one of every family that it works on. False when no two can begin at once.
  bool Connect() {
    for (Task& task : tasks_) {
      for (const auto& [ref, body] : task.bodies) {
        Task*& last = body->Family().last;
        if (last && last != &task) {
          last->next.push_back(&task);
          ++task.waits;
        }
        last = &task;
        task.bodies.front().second->Join(*body);
      }
    }
    return std::ranges::count_if(tasks_, [](const Task& task) { return task.waits == 0; }) > 1;
  }

  // Leaves features to their turn that follow a body by more than its shape, such as by a sketch on a face.
  void Hold() {
    std::unordered_set<UloRef<QNxBody>> followed;
    for (const auto& [ref, body] : bodies_) followed.insert(ref);
    for (const UloRef<QNxNode>& node : due_) {
      if (const UloRef<QNxBrepId> id(node); id && id->GetBody()) followed.insert(id->GetBody());
    }
    for (const UloRef<QNxBody>& body : followed) {
      for (UloRef<QNxAttribute> at = body->GetAttributeChain(); at; at = at->next()) {
        if (const UloRef<QNxBodyFollowerAttribute> note(at); note) held_.Add(note->GetFollower());
      }
    }
    for (size_t i = 0; i < held_.Count(); ++i) {
      const UloRef<QNxNode> node = held_.Nodes()[i];
      if (node && !UloRef<QNxFeature>(node)) held_.Add(node->Users());
    }
    for (Task& task : tasks_) task.isHeld = held_.Contains(task.feature);
  }

  // Brings the values up to date from which the features are computed. At their turn that is done again, and changes
  // nothing any more.
  void Settle() {
    QNxNodeSet values;
    const auto addInputs = [&](const UloRef<QNxNode>& node) {
      for (const UloRef<QNxNode>& input : node->Inputs()) {
        const bool isValue = !UloRef<QNxFeature>(input) && !UloRef<QNxBody>(input);
        if (isValue && due_.Contains(input) && !held_.Contains(input)) values.Add(input);
      }
    };
    for (const Task& task : tasks_) addInputs(task.feature);
    for (size_t i = 0; i < values.Count(); ++i) addInputs(UloRef<QNxNode>(values.Nodes()[i]));
    tasks_.front().feature->GetFragment()->SortNodesComputeOrder(values);
    HWxResultMessageParent messages;
    for (const UloRef<QNxNode>& node : values) {
      if (node->IsUnsuppressed()) (void)Ulo::ResultOf([&] { return node->Compute(&context_); });
    }
    messages.AbortMessages();
  }

  void Compute() {
    tbb::task_group group;
    const std::function<void(Task&)> start = [&](Task& task) {
      group.run([&] {
        Compute(task);
        for (Task* next : task.next) {
          if (--next->waits == 0) start(*next);
        }
      });
    };
    std::vector<Task*> first;
    for (Task& task : tasks_) {
      if (task.waits == 0) first.push_back(&task);
    }
    for (Task* task : first) start(*task);
    group.wait();
  }

  template <class Use>
  void ForEachMade(Use use) {
    for (Task& task : tasks_) {
      if (task.made) use(task.feature, std::move(task.made));
    }
  }

 private:
  void Share(Body& body, const zox::TopologyPtr& shape) {
    if (!shape) return;
    const auto own = [&](const auto& parts) {
      for (const TopoDS_Shape& part : parts) {
        if (!part.IsNull()) owners_.try_emplace(part.TShape().get(), &body).first->second->Join(body);
      }
    };
    own(shape->Kernel().faces);
    own(shape->Kernel().edges);
    own(shape->Kernel().vertices);
  }

  void Compute(Task& task) const {
    if (!task.isHeld && !task.HasBodyIn(Body::kUnknown) && Make(task)) return;
    for (const auto& [ref, body] : task.bodies) body->state = Body::kUnknown;
  }

  // Computes a feature; false when it has to be done at its turn.
  bool Make(Task& task) const {
    if (!task.isDue && !task.HasBodyIn(Body::kChanged)) return true;
    const QNxFeatureKind* kind = task.feature->GetKind();
    if (!kind || !kind->compute || kind->writes || !task.feature->IsUnsuppressed()) return false;
    auto step = std::make_unique<QNxFeatureStep>(task.feature, &context_);
    bool knowsAll = true;
    step->LookIn([&](const UloRef<QNxBody>& ref) {
      const Body* body = task.Find(ref);
      if (!body) knowsAll = false;
      return !body ? nullptr : body->state == Body::kChanged ? body->shape : ref->Before(task.feature);
    });
    HWxResultMessageParent messages;
    const HWxResult result = step->Run();
    const bool isClean = result.IsOk() && !messages.HasPendingMessages();
    messages.AbortMessages();
    step->LookIn(nullptr);
    for (const QNxFeatureStep::Use& use : step->Uses()) knowsAll = knowsAll && task.Find(use.body);
    if (!isClean || !knowsAll) return false;
    for (const auto& [ref, body] : task.bodies) Leave(*body, ref, *step);
    task.made = std::move(step);
    return true;
  }

  static void Leave(Body& body, const UloRef<QNxBody>& ref, const QNxFeatureStep& step) {
    const auto use = std::ranges::find(step.Uses(), ref, &QNxFeatureStep::Use::body);
    const bool isChanged = use != step.Uses().end() && use->changed;
    if (!isChanged && !ref->IsChangedBy(step.Feature())) return;
    if (!isChanged && body.state == Body::kAsBefore) body.shape = ref->Before(step.Feature());  // it no longer does
    if (isChanged) {
      if (body.state == Body::kAsBefore && ref->Stays(step.Feature(), use->shape)) return;
      body.shape = use->shape;
    }
    body.state = Body::kChanged;
  }

  const QNxNodeSet& due_;
  QNxComputeContext& context_;
  std::unordered_map<UloRef<QNxBody>, Body> bodies_;
  std::unordered_map<const void*, Body*> owners_;  // of the parts of which the kernel makes bodies
  std::deque<Task> tasks_;                         // in the order of the features
  QNxNodeSet held_;
};
}  // namespace

QNxAhead::QNxAhead() = default;
QNxAhead::~QNxAhead() = default;

void QNxAhead::Run(const QNxNodeSet& due, uint32_t end, QNxComputeContext& context) {
  if (tbb::global_control::active_value(tbb::global_control::max_allowed_parallelism) < 2) return;
  SideBySide work(due, context);
  work.Collect(end);
  if (!work.Connect()) return;
  work.Hold();
  work.Settle();
  work.Compute();
  work.ForEachMade([&](const UloRef<QNxFeature>& feature, std::unique_ptr<QNxFeatureStep> step) {
    made_.emplace(feature, std::move(step));
  });
}

void QNxAhead::Clear() { made_.clear(); }

void QNxAhead::Drop(const UloRef<QNxFeature>& feature) { made_.erase(feature); }

std::unique_ptr<QNxFeatureStep> QNxAhead::Take(const UloRef<QNxFeature>& feature) {
  const auto made = made_.extract(feature);
  return made && made.mapped()->FindsTheSame() ? std::move(made.mapped()) : nullptr;
}
