#pragma once

#include <unordered_map>
#include <vector>

#include "tq/TQxSceneNode.h"

class TQxSceneManager;

// Finds the scene nodes of data-model objects, whatever their place in the tree. Nodes enter and leave with their
// life in the store, so that undo needs no care. The objects themselves are never read for it.
class TQxSceneTagMap {
 public:
  // The node that was made for exactly this object and is of the class.
  template <class Node>
  UloRef<Node> GetScene(const UloRefBase& object) const {
    return UloRef<Node>::Trusted(GetScene(object, Node::Meta()));
  }
  UloRef<TQxSceneNode> GetScene(const UloRefBase& object, const UloMetaType* type) const;

  void Add(const UloRefBase& object, const TQxSceneNode* node);
  void Remove(const UloRefBase& object, const TQxSceneNode* node);
  void DeleteNodesOf(const UloRefBase& object);  // what shows it ends with it

 private:
  std::unordered_multimap<UloRefBase, UloRef<TQxSceneNode>> nodes_;
};

namespace TQxDataUtil {
TQxSceneTagMap* GetSceneTagMap();
TQxSceneManager* GetSceneManager();
}  // namespace TQxDataUtil
