#pragma once

#include "lh/KVxEntryBase.h"

class KVxEntryManager;

// Decides where rows stand. Whoever lists an entry below another one asks here.
class KVxRowPlaces {
 public:
  explicit KVxRowPlaces(KVxEntryManager& manager) : manager_(manager) {}

  // Below the entries of the node's browser parents, in the order of the part, and no longer below those of former
  // ones. The links of an entry to bodies and to groups of entries are its own.
  void Follow(const UloRef<KVxEntryBase>& entry, const UloRef<QNxNode>& node);
  // The entry whose child a new one becomes; null for a node that the browser does not list.
  UloRef<KVxEntryBase> Above(const UloRef<QNxNode>& node);
  // The first row below an entry that comes after that of the node; null for none.
  UloRef<LHxEntry> Next(const UloRef<LHxEntry>& above, const UloRef<QNxNode>& node) const;

  // Below a body stands what makes or changes it, by its place in time.
  static void PutBelowBody(const UloRef<LHxEntry>& body, const UloRef<LHxEntry>& entry, uint32_t chronoId);
  // Groups that a row has below it, such as the occurrences of a pattern, share what they list: it stands in one of
  // them.
  static void PutInGroup(const UloRef<LHxEntry>& group, const UloRef<LHxEntry>& entry);
  // A folder has its bodies in the order of the part. One with anything else in it stays as it is.
  static void SortBodies(const UloRef<LHxEntry>& folder);
  static void KeepInOrder(const UloRef<LHxEntry>& folder, const UloRef<LHxEntry>& moved);  // the others are in order

 private:
  // An entry that may have the one of a node below it, and what it shows.
  struct Place {
    UloRef<KVxEntryBase> above;
    UloRef<QNxNode> parent;
  };
  std::vector<Place> PlacesOf(const UloRef<QNxNode>& node);
  UloRef<LHxEntry> Sibling(const Place& place, const UloRef<QNxNode>& node, bool next) const;

  KVxEntryManager& manager_;
};
