/*
 * Writes bodies into one checksummed block and reads them back when they are needed. Copies of a
 * BodyShape share a Cell, which holds either the finished topology or the means to restore it: a
 * place in a StoredBodies block or a resting entry of its own. ReadBodies checks the block and
 * hands out unread cells; the first Get has the block parsed and Restore link the shape and give
 * it its names and marks. WriteBodies goes the other way and reuses stored bytes or entries where
 * it can. BodyPool numbers bodies on top of this.
 */
#include "zo/stored/BodyShape.h"

#include <BRep_Builder.hxx>
#include <BinTools.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <atomic>
#include <cstring>
#include <limits>
#include <locale>
#include <mutex>
#include <optional>
#include <sstream>

#include "hwx/HWxStream.h"
#include "ulo/UloException.h"
#include "ulo/UloStream.h"
#include "zo/body/Kernel.h"
#include "zo/body/LinkShape.h"
#include "zo/names/Names.h"
#include "zo/stored/ExactPlaces.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\BodyShape"};

// A block: head, number of bodies, the shapes in the kernel's form, then the names of each body. The shape of a body
// whose faces have parts is followed by their outlines.
// The first version has no such parts, the second no outlines, the third not what free edges are copied from,
// the fourth not the exact places at its end.
constexpr std::uint32_t kMark = 0x59444F42, kFirst = 1, kWithoutOutlines = 2, kWithoutBeyond = 3, kWithoutPlaces = 4,
                        kVersion = 5;
// Copied to and from the block byte for byte, so its layout of 4 + 4 + 8 + 8 = 24 bytes is part of
// the format.
struct Head {
  std::uint32_t mark, version;
  std::uint64_t checksum, size;  // checksum of what follows, size of all
};
constexpr std::size_t kHead = sizeof(Head);

struct NoReferences final : UloRefWriter, UloRefReader {
  void Write(UloBaseStream&, const UloRefBase&) override {}
  UloRefBase Read(UloStream&) override { return {}; }
};

// Covers the version, too, where the version has that.
std::uint64_t Checksum(std::span<const std::byte> block, std::uint32_t version) {
  // The block must be at least as long as the head, or the size wraps round; ReadBodies tests this
  // first.
  const std::byte* data = block.data() + kHead;
  std::size_t size = block.size() - kHead;
  // Blocks up to version 4 start from the size alone and must go on doing so, or their stored sums
  // would no longer match.
  std::uint64_t sum = version > kWithoutPlaces ? Mix(size, version) : size;
  for (; size >= 8; data += 8, size -= 8) {
    std::uint64_t word;
    std::memcpy(&word, data, 8);
    sum = Mix(sum, word);
  }
  std::uint64_t rest = 0;
  // The last 0 to 7 bytes, filled up with zeros. Of 20 bytes, two words go through the loop and 4
  // bytes come here. Zeros at the end still make a difference, as the size is mixed in at the
  // start.
  std::memcpy(&rest, data, size);
  return Mix(sum, rest);
}

// The names and marks of a body, of which the kernel knows nothing
struct FirstNames {
  std::vector<EntityName> faces;
  std::vector<EntityName> edges;  // the names of those of wires, then the numbers above 0 of others, each with its edge
  std::vector<std::pair<EntityName, EntityName>> origins;
  std::vector<MarkRecord> marks;

  template <class Visit>
  void Members(Visit visit) {
    // The order of these visits is that of the stored data. The derived structs visit their base
    // first and append their own, and Read picks the struct that fits the version, so a new member
    // needs a new struct and version.
    visit(faces);
    visit(edges);
    visit(origins);
    visit(marks);
  }
};
struct NamesWithParts : FirstNames {
  std::vector<std::pair<EntityName, EntityName>> joined;

  template <class Visit>
  void Members(Visit visit) {
    FirstNames::Members(visit);
    visit(joined);
  }
};
struct StoredNames : NamesWithParts {
  decltype(KernelBody::beyond) beyond;

  template <class Visit>
  void Members(Visit visit) {
    NamesWithParts::Members(visit);
    visit(beyond);
  }
};

// Visits edges whose coedge lies in no loop. Their names are stored without an index, so writing
// and reading both rely on this order.
template <class Visit>
void ForEachWireEdge(TopologyLinks& links, Visit visit) {
  for (Edge& edge : links.edges) {
    if (links.coedges[edge.coedge].loop == kNoIndex) visit(edge.name);
  }
}

StoredNames NamesOf(const Topology& body) {
  StoredNames names;
  for (const Face& face : body.Faces()) names.faces.push_back(face.name);
  if (!body.Wires().empty()) {
    // A copy, because ForEachWireEdge hands out names that can be changed; it is spared for bodies
    // without wires.
    TopologyLinks links = *body.Links();
    ForEachWireEdge(links, [&](EntityName name) { names.edges.push_back(name); });
  }
  const std::vector<std::uint32_t> numbers = NumbersOf(*body.Links());
  for (std::uint64_t i = 0; i < numbers.size(); ++i) {
    // The index of the edge goes into the upper 32 bits, its number into the lower: edge 3 with
    // number 7 becomes 12884901895. Edges without a number are left out.
    if (numbers[i] && numbers[i] != kNoIndex) names.edges.push_back(i << 32 | numbers[i]);
  }
  names.origins = body.Links()->origins;
  names.joined = body.Links()->joined;
  names.beyond = body.Kernel().beyond;
  names.marks = body.GetMarks().Records();
  return names;
}

// Whether the way up from each piece ends: one that comes round to itself would never do so.
bool LeadUp(const std::vector<std::pair<EntityName, EntityName>>& origins) {
  // The binary search below needs this order.
  if (!std::ranges::is_sorted(origins)) return false;
  for (auto [piece, origin] : origins) {
    std::size_t steps = 0;
    while (origin) {
      // A way without repeats has no more steps than there are entries. With two entries that lead
      // to each other, the third step shows the circle.
      if (++steps > origins.size()) return false;
      const auto up = std::ranges::lower_bound(origins, origin, {}, &std::pair<EntityName, EntityName>::first);
      // An origin that has no entry of its own is the top, and 0 ends the way.
      origin = up != origins.end() && up->first == origin ? up->second : 0;
    }
  }
  return true;
}

bool HaveSameParts(const TopoDS_Shape& a, const TopoDS_Shape& b) {
  TopoDS_Iterator inA(a), inB(b);
  for (; inA.More() && inB.More(); inA.Next(), inB.Next()) {
    if (!inA.Value().IsEqual(inB.Value())) return false;
  }
  return !inA.More() && !inB.More();
}

// Outlines as one shape, for storing; null for none
TopoDS_Shape Together(const std::vector<TopoDS_Face>& outlines) {
  if (outlines.empty()) return {};
  BRep_Builder builder;
  TopoDS_Compound all;
  builder.MakeCompound(all);
  for (const TopoDS_Face& outline : outlines) builder.Add(all, outline);
  return all;
}

// A whole that has no outlines yet gives its own to each part, the first of which it is itself.
void AddOutlines(TopologyLinks& links, KernelBody& kernel) {
  std::vector<std::pair<EntityName, EntityName>> parts;
  const auto add = [&](EntityName part, EntityName whole) {
    for (std::size_t i = 0; i < links.faces.size(); ++i) {
      const std::pair piece(links.faces[i].name, whole);
      // A face belongs to the whole if it bears its name or is entered as coming directly from it.
      if (piece.first != whole && std::ranges::find(links.origins, piece) == links.origins.end()) continue;
      parts.emplace_back(part, whole);
      // Grows in step with `parts`: the outline at a position belongs to the pair at the same
      // position.
      kernel.parts.push_back(kernel.faces[i]);
    }
  };
  std::vector<EntityName> wholes;
  for (const auto& [part, whole] : links.joined) wholes.push_back(whole);
  std::ranges::sort(wholes);
  wholes.erase(std::ranges::unique(wholes).begin(), wholes.end());
  for (const EntityName whole : wholes) add(whole, whole);
  for (const auto& [part, whole] : links.joined) add(part, whole);
  // Replaced at the end, since the loops above still read the old pairs. With two parts of a whole
  // that has two faces, two pairs become six: two each for the whole and both parts.
  links.joined = std::move(parts);
}

HWxResult Restore(const TopoDS_Shape& shape, const TopoDS_Shape& outlines, StoredNames names, TopologyPtr& body) {
  auto links = std::make_shared<TopologyLinks>();
  auto kernel = std::make_shared<KernelBody>();
  LinkShape(shape, *links, *kernel);
  // Moved copies share the compound that a body of several pieces had. With a new one they would be stored apart.
  if (shape.ShapeType() == TopAbs_COMPOUND && HaveSameParts(shape, kernel->shape)) kernel->shape = shape;
  // Names are matched to faces by position, so a differing count means that they can't belong to
  // this shape.
  if (names.faces.size() != links->faces.size()) return Fail(E_Damaged, 97);
  if (!LeadUp(names.origins)) return Fail(E_Damaged, 98);
  for (std::size_t i = 0; i < names.faces.size(); ++i) links->faces[i].name = names.faces[i];
  auto edge = names.edges.begin();
  // Takes the names of wire edges off the front of the list; what is left are the packed numbers
  // of other edges.
  ForEachWireEdge(*links, [&](EntityName& name) { name = edge != names.edges.end() ? *edge++ : 0; });
  // Where all are 0, edges are numbered in their order, as those of earlier releases are.
  EdgeNumbers numbers;
  if (edge != names.edges.end()) numbers.known.assign(links->edges.size(), 0);
  for (; edge != names.edges.end(); ++edge) {
    // Checked before the index is used to write into `known`.
    if (*edge >> 32 >= links->edges.size()) return Fail(E_Damaged, 101);
    numbers.known[*edge >> 32] = static_cast<std::uint32_t>(*edge);
  }
  links->origins = std::move(names.origins);
  links->joined = std::move(names.joined);
  kernel->beyond = std::move(names.beyond);
  const auto isMissing = [&](const auto& known) { return known.first >= links->edges.size(); };
  if (std::ranges::any_of(kernel->beyond, isMissing)) return Fail(E_Damaged, 102);
  if (outlines.IsNull()) AddOutlines(*links, *kernel);
  for (TopoDS_Iterator one(outlines); !outlines.IsNull() && one.More(); one.Next()) {
    if (one.Value().ShapeType() == TopAbs_FACE) kernel->parts.push_back(TopoDS::Face(one.Value()));
  }
  // Pairs and outlines are matched by position, so neither may have one more.
  if (kernel->parts.size() != links->joined.size()) return Fail(E_Damaged, 99);
  DeriveNames(*links, numbers);
  // A body without marks, made just to look up whether the entity of each mark exists. It shares
  // links and kernel with the final one.
  const Topology linked(links, kernel, nullptr);
  for (const MarkRecord& record : names.marks) {
    if (record.kind != EntityKind::Body && !linked.Name(record.kind, record.index)) return Fail(E_Damaged, 107);
  }
  auto marks = names.marks.empty() ? nullptr : std::make_shared<const Marks>(std::move(names.marks));
  body = std::make_shared<const Topology>(std::move(links), std::move(kernel), std::move(marks));
  return {};
}

}  // namespace

// The kernel writes its counts as text, each on the end of a line. Earlier releases grouped their digits as the
// language of the process does: "1,000", "1.000" or "1 000".
struct GroupedCounts : std::num_get<char> {
  // Streams read an int through the version of do_get for long, so this one catches the counts. It
  // passes over whatever isn't a digit up to the end of the line: "1,000" gives 1000. A line
  // without digits, or a count above the range of a 32-bit int, sets failbit.
  iter_type do_get(iter_type at, iter_type end, std::ios_base&, std::ios_base::iostate& state,
                   long& count) const override {
    constexpr long kMost = std::numeric_limits<std::int32_t>::max();
    bool isNumber = false;
    for (count = 0; at != end && *at != '\n' && count <= kMost; ++at) {
      if (*at < '0' || *at > '9') continue;
      count = count * 10 + (*at - '0');
      isNumber = true;
    }
    if (!isNumber || count > kMost) state |= std::ios_base::failbit;
    if (at == end) state |= std::ios_base::eofbit;
    return at;
  }
};

// A block whose shapes are read when the first of its bodies is needed
class StoredBodies {
 public:
  // What Restore needs for one body. It serves both bodies from a block and those that were put to
  // rest.
  struct Entry {
    TopoDS_Shape shape, outlines;
    StoredNames names;
  };

  StoredBodies(std::vector<std::byte> block, std::uint32_t count) : block_(std::move(block)), count_(count) {}

  const std::vector<std::byte>& Block() const { return block_; }
  std::uint32_t Count() const { return count_; }

  // Finds a body in the block. Only for use inside a KernelCall.
  HWxResult Find(std::uint32_t index, const Entry*& entry) {
    // Bodies of one block may be asked for from several threads, and the first parses it for the
    // others. `entries_` isn't changed after that, so the pointer given out stays valid without
    // the lock.
    const std::scoped_lock lock(lock_);
    if (entries_.empty()) HWX_TRY(Read());
    entry = &entries_[index];
    return {};
  }

 private:
  HWxResult Read() {
    NoReferences none;
    UloStream stream(none, block_.data() + kHead, block_.size() - kHead);
    // Passes over the number of bodies, which ReadBodies has taken already.
    stream.Get<std::uint32_t>();
    HWxStream<std::istringstream> shapes(stream.Get<std::string>());
    // The locale owns the facet and deletes it.
    shapes.imbue(std::locale(shapes.getloc(), new GroupedCounts));
    TopoDS_Shape all;
    BinTools::Read(all, shapes);
    if (all.IsNull()) return Fail(E_Damaged, 134);
    Head head;
    std::memcpy(&head, block_.data(), sizeof head);
    std::vector<Entry> entries;
    for (TopoDS_Iterator shape(all); shape.More(); shape.Next()) {
      Entry& entry = entries.emplace_back();
      entry.shape = shape.Value();
      if (head.version == kFirst) {
        // Members that the version doesn't have stay empty; Restore makes up for missing outlines.
        entry.names = {{stream.Get<FirstNames>(), {}}, {}};
      } else {
        entry.names =
            head.version <= kWithoutBeyond ? StoredNames{stream.Get<NamesWithParts>(), {}} : stream.Get<StoredNames>();
      }
      // The condition under which outlines follow has to agree with what was written, or the next
      // body would be taken for outlines.
      if (head.version <= kWithoutOutlines || entry.names.joined.empty()) continue;
      shape.Next();
      if (!shape.More()) return Fail(E_Damaged, 135);
      entry.outlines = shape.Value();
    }
    if (entries.size() != count_) return Fail(E_Damaged, 139);
    if (head.version > kWithoutPlaces) {
      const auto which = stream.Get<std::vector<std::uint32_t>>();
      // The entries share their geometry with `all`, so what is put in there reaches them, too.
      ExactPlaces{which, stream.Get<std::vector<double>>()}.PutInto(all);
    }
    // Set last, so that a block that fails halfway leaves no entries behind, and Find can't give
    // out an incomplete list.
    entries_ = std::move(entries);
    return {};
  }

  std::mutex lock_;
  const std::vector<std::byte> block_;
  const std::uint32_t count_;
  std::vector<Entry> entries_;
};

// While `isRead` holds, `body` is the body; otherwise it comes from `resting` or, without that,
// from `stored` at `index`. `stored` stays set after reading, so that WriteBodies can tell an
// unchanged body and Rest needs no copy.
struct BodyShape::Cell {
  TopologyPtr body;
  std::shared_ptr<StoredBodies> stored;
  std::uint32_t index = 0;
  std::optional<StoredBodies::Entry> resting;
  // Atomic, as Get looks at it without a lock. Read sets it after `body`, so whoever sees true
  // finds the body in place.
  std::atomic<bool> isRead = true;
  // A once_flag can't be reset, so Rest puts a new one into the optional for the next reading.
  std::optional<std::once_flag> reading{std::in_place};

  HWxResult Find(const StoredBodies::Entry*& entry) {
    if (!resting) return stored->Find(index, entry);
    entry = &*resting;
    return {};
  }
  void Read() {
    const HWxResult read = KernelCall([this]() -> HWxResult {
      const StoredBodies::Entry* entry = nullptr;
      HWX_TRY(Find(entry));
      return Restore(entry->shape, entry->outlines, entry->names, body);
    });
    // After a failed read this stays false and the flag is used up: Get goes on giving null
    // without trying again. `resting` may go only now, as `entry` pointed into it.
    isRead = read.IsOk();
    if (isRead) resting.reset();
  }
};

BodyShape::BodyShape(TopologyPtr body) {
  if (!body) return;
  cell_ = std::make_shared<Cell>();
  cell_->body = std::move(body);
}

std::size_t UloBytes(const BodyShape& body) {
  // Asking for the size of an unread body doesn't cause it to be read.
  if (!body.cell_ || !body.cell_->isRead) return 0;
  constexpr std::size_t kFace = sizeof(EntityName) + sizeof(TopoDS_Shape) + 2 * sizeof(void*);  // its place in a shell
  return body.cell_->body ? body.cell_->body->Faces().size() * kFace : 0;
}

const TopologyPtr& BodyShape::Get() const {
  static const TopologyPtr none;
  if (!cell_) return none;
  // Threads that come at the same time wait here until one of them has restored the body.
  if (!cell_->isRead) std::call_once(*cell_->reading, [this] { cell_->Read(); });
  return cell_->body;
}

void BodyShape::Rest() const {
  // Resting pays when other handles keep the cell, and is possible when nobody else holds the
  // topology, which would stay in memory anyway.
  const bool isKept = cell_ && cell_.use_count() > 1, isSeen = isKept && cell_->body.use_count() > 1;
  if (!isKept || isSeen || !cell_->isRead) return;
  const KernelBody& kernel = cell_->body->Kernel();
  // The entry has to be made before the body is let go, as `kernel` belongs to it. A body from a
  // block needs none, since it can be restored from there.
  if (!cell_->stored) cell_->resting.emplace(kernel.shape, Together(kernel.parts), NamesOf(*cell_->body));
  // Renewed before `isRead` turns false, or Get would meet the used flag and return null.
  cell_->reading.emplace();
  cell_->isRead = false;
  cell_->body = nullptr;
}

const void* BodyShape::Identity() const {
  // Once read, cells that hold the same topology count as one body; before that, the cell itself
  // stands for it.
  return cell_ && cell_->isRead ? static_cast<const void*>(cell_->body.get()) : cell_.get();
}

HWxResult WriteBodies(std::span<const BodyShape> bodies, std::vector<std::byte>& block) {
  // Where no body has changed, the bytes don't either: those of an earlier version stay as they are.
  const StoredBodies* stored = bodies.empty() ? nullptr : bodies.front().cell_->stored.get();
  std::uint32_t index = 0;
  const auto isAsStored = [&](const BodyShape& body) {
    // The count goes up with each body, so the order matters, too: bodies 0, 1, 2 of a block of
    // three give the old bytes, but 1, 0, 2 are written anew.
    return body.cell_->stored.get() == stored && body.cell_->index == index++;
  };
  if (stored && stored->Count() == bodies.size() && std::ranges::all_of(bodies, isAsStored)) {
    block = stored->Block();
    return {};
  }
  return KernelCall([&]() -> HWxResult {
    BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    NoReferences none;
    UloBaseStream names(none);
    // Shapes and names are collected in the same order but apart, because the block has the shapes
    // of all bodies before the first names.
    const auto add = [&](const StoredBodies::Entry& entry) {
      builder.Add(all, entry.shape);
      if (!entry.outlines.IsNull()) builder.Add(all, entry.outlines);
      names.Put(entry.names);
    };
    for (const BodyShape& body : bodies) {
      const StoredBodies::Entry* entry = nullptr;
      if (!body.cell_->isRead) HWX_TRY(body.cell_->Find(entry));
      // An unread entry is passed on without being restored. If it has joined parts but no
      // outlines, as from an older version, it goes through Get, where Restore adds them.
      if (entry && (entry->names.joined.empty() || !entry->outlines.IsNull())) {
        add(*entry);  // goes over as it came
      } else {
        const KernelBody& kernel = body.Get()->Kernel();
        add({kernel.shape, Together(kernel.parts), NamesOf(*body.Get())});
      }
    }
    HWxStream<std::ostringstream> shapes;
    // The two flags leave out triangles and normals.
    BinTools::Write(all, shapes, false, false, BinTools_FormatVersion_VERSION_4);
    if (!shapes) return Fail(E_KernelFailed, 209);

    UloBaseStream stream(none);
    // Keeps room for the head, three times 8 bytes. It is filled in last, because checksum and
    // size depend on what follows.
    for (std::size_t i = 0; i < kHead; i += 8) stream.Put(std::uint64_t{0});
    stream.Put(static_cast<std::uint32_t>(bodies.size()));
    stream.Put(std::move(shapes).str());
    stream.PutBytes(names.Data(), names.Size());
    const ExactPlaces exact = ExactPlaces::Of(all);
    stream.Put(exact.which);
    stream.Put(exact.values);
    block.assign(stream.Data(), stream.Data() + stream.Size());
    const Head head{kMark, kVersion, Checksum(block, kVersion), block.size()};
    std::memcpy(block.data(), &head, sizeof head);
    return {};
  });
}

HWxResult ReadBodies(std::vector<std::byte> block, std::vector<BodyShape>& bodies) {
  Head head;
  // Comes first, since the head, the count and the checksum are read on the strength of it.
  if (block.size() < kHead + sizeof(std::uint32_t)) return Fail(E_Damaged, 225);
  std::memcpy(&head, block.data(), sizeof head);
  if (head.mark != kMark || head.version < 1 || head.version > kVersion || head.size != block.size())
    return Fail(E_Damaged, 227);
  if (head.checksum != Checksum(block, head.version)) return Fail(E_Damaged, 228);
  std::uint32_t count;
  std::memcpy(&count, block.data() + kHead, sizeof count);
  // Shapes aren't parsed yet, so damage within them shows when a body is first needed. The cells
  // share this one object and so its single parsing.
  const auto stored = std::make_shared<StoredBodies>(std::move(block), count);
  bodies.assign(count, {});
  for (std::uint32_t i = 0; i < count; ++i) {
    bodies[i].cell_ = std::make_shared<BodyShape::Cell>();
    bodies[i].cell_->stored = stored;
    bodies[i].cell_->index = i;
    bodies[i].cell_->isRead = false;
  }
  return {};
}

BodyPool::BodyPool(std::vector<std::byte> stored) {
  if (stored.empty()) return;
  const HWxResult read = ReadBodies(std::move(stored), bodies_);
  // Callers of the pool get failures as exceptions that carry the code and place of the result.
  if (!read.IsOk()) throw UloException(read.Code(), read.Source(), read.Line());
}

std::vector<std::byte> BodyPool::Save() {
  std::vector<std::byte> block;
  const HWxResult written = WriteBodies(bodies_, block);
  if (!written.IsOk()) throw UloException(written.Code(), written.Source(), written.Line());
  return block;
}

std::uint32_t BodyPool::Add(const BodyShape& body) {
  if (body.IsNull()) return 0;
  // Places start at 1, as 0 stands for no body. A body with a known identity gets its earlier
  // place and isn't stored twice.
  const auto [place, added] = places_.emplace(body.Identity(), bodies_.size() + 1);
  if (added) bodies_.push_back(body);
  return place->second;
}

BodyShape BodyPool::At(std::uint32_t place) const {
  // The place may come from damaged data, so it is checked before it serves as an index.
  if (place > bodies_.size()) UloStream::Damaged(262);
  return place ? bodies_[place - 1] : BodyShape();
}

}  // namespace zox
