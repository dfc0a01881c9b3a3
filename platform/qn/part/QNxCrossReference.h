/*
 * Holds, as an attribute of a node, a text and a list of items that name its origin. The cache is
 * a plain value: it is compared member by member and replaced as a whole through SetCache, which
 * also raises the event.
 */
#pragma once

#include <string>
#include <vector>

#include "qn/node/QNxAttributes.h"

// Tells where a node comes from in other documents.
struct QNxCrossReference {
  struct Item {
    uint32_t value = 0;
    std::vector<uint32_t> occurrence;  // instance ids from the top
    std::vector<std::wstring> names;
    bool operator==(const Item&) const = default;

    // Hands over the members in a fixed order; a visitor that works by position depends on it.
    template <class Visit>
    void Members(Visit visit) {
      visit(value);
      visit(occurrence);
      visit(names);
    }
  };

  struct Cache {
    std::wstring text;
    std::vector<Item> items;

    bool IsEmpty() const { return text.empty() && items.empty(); }
    // Assigns a fresh value, so members added later are reset too.
    void Clear() { *this = {}; }
    bool operator==(const Cache&) const = default;

    template <class Visit>
    void Members(Visit visit) {
      visit(text);
      visit(items);
    }
  };
};

class QNxCrossReferenceAttr : public QNxValueAttribute<QNxCrossReference::Cache> {
  QNX_VALUES(QNxCrossReferenceAttr)
  explicit QNxCrossReferenceAttr(const UloRef<QNxObject>& node) : QNxValueAttribute(node, QNxCrossReference::Cache()) {}
  static constexpr uint32_t kChanged = 12;                                                         // event of the node
  // The flag has no effect: a missing attribute is not created.
  static UloRef<QNxCrossReferenceAttr> GetAttribute(const UloRef<QNxObject>& node, bool = false);  // null for none

  const QNxCrossReference::Cache& GetCache() const { return Get(); }
  void SetCache(QNxCrossReference::Cache cache);
};
