#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ulo/UloField.h"
#include "ulo/UloRef.h"

class QNxFragment;

// Other documents know the nodes of a part by their ids. A node that was undone, or closed with its document unsaved,
// has lost its id: the next one gets it. What the others note of the ids tells them later.
class QNxLostIds {
 public:
  // Ids from which on they were given again, each with the moment.
  using Lost = std::vector<std::pair<uint64_t, uint32_t>>;

  explicit QNxLostIds(const UloRef<QNxFragment>& fragment);
  QNxLostIds(const QNxLostIds&) = delete;
  QNxLostIds& operator=(const QNxLostIds&) = delete;
  ~QNxLostIds();

  static QNxLostIds& Of(const UloRef<QNxFragment>& fragment);  // which owns it

  static Lost All(const UloRef<QNxFragment>& fragment);     // also while it was open before
  static uint64_t LastGiven(const Lost& all, uint32_t id);  // the moment when the id was given again; 0 for never
  uint64_t Note();
  bool Has(uint32_t id, uint64_t noted) const;  // another node has had it since
  void Given(uint32_t id);                      // to a new node
  void Store() const;                           // with the document that is being saved

 private:
  UloRef<QNxFragment> fragment_;
  bool isRead_;          // what others noted before that is not known
  UloField<Lost> lost_;  // since then
  uint32_t notedBelow_ = 0;
  uint64_t lastNoted_ = 0;
};
