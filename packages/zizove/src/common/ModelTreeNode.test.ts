/*
 * Exercises tree nodes through small node types: a container with a nested style record, a leaf
 * with a text, and a container that acts as a document. The tests build trees with the insertion
 * methods, then read them back through sibling links, the registry, snapshots and change
 * timestamps. A node enters the registry when its id is supplied or first read, so a lookup needs
 * an earlier read of `_id`.
 */
import { autorun, runInReactivity } from "@zorvy/signals";
import { describe, expect, test } from "vitest";
import { BasedNode } from "./BasedNode.ts";
import { field, nodeField } from "./fields.ts";
import { ModelNode } from "./ModelNode.ts";
import { modelNodeRegistry } from "./ModelNodeRegistry.ts";
import type { ModelRoot } from "./ModelRoot.ts";
import { ModelLeafNode, ModelTreeNode } from "./ModelTreeNode.ts";
import { takeTimestamp } from "./modelClock.ts";
import { registerNodeType } from "./nodeTypes.ts";
import { compareNodes } from "./order.ts";

@registerNodeType
class Style extends BasedNode {
  static override _typeName: string | undefined = "TestStyle";
  @field accessor bold: boolean | undefined;
  /**
   * Being a link, it can point back to a style that already points here, which the test of
   * circular references relies on.
   */
  @nodeField(undefined, { isLink: true }) accessor shared: Style | undefined;
}

@registerNodeType
class Box extends ModelTreeNode {
  static override _typeName: string | undefined = "TestBox";
  @nodeField(() => Style) accessor styles = new Style();
}

@registerNodeType
class Leaf extends ModelLeafNode {
  static override _typeName: string | undefined = "TestLeaf";
  @field accessor value = "";
}

/**
 * Ends the upward walk of `hasRoot` and `root`. The inherited `root` asserts a parent, which a
 * document doesn't have.
 */
class Root extends Box {
  override get isRoot() {
    return true;
  }
  override get root() {
    return this as unknown as ModelRoot;
  }
}

const leaf = (value: string) => Leaf.new({ value });
/**
 * `stableChildren` leaves out plain sentinels, so a box without children gives an empty string.
 */
const values = (parent: ModelTreeNode) => [...parent.stableChildren].map((node) => (node as Leaf).value).join("");

test("a class recognises the children of its nodes, and the registry nodes that are to be inserted", () => {
  const box = new Box().append(leaf("a"));
  const inside = [...box.children];
  // Maps a head to 0, a child to 1 and a tail to 2. A node that matches none would give -1.
  expect(inside.map((node) => [Box.isHeadOf(node), Box.isChildOf(node), Box.isTailOf(node)].indexOf(true))).toEqual([
    0, 1, 2,
  ]);
  expect(() => Box.assertAreChildren([box.firstChild!, box])).toThrow("TestBox cannot be a TestBox child");

  const [known, other] = [true, false].map((extraKnown) =>
    modelNodeRegistry.create({ _typeName: "TestBox" }, extraKnown),
  );
  // The tail has no registry entry: its id leads to `known`, whose id was marked by `extraKnown`.
  // `other` is registered too, but has neither the mark nor a root.
  expect([known!, known!.tail!, other!].map(({ _id }) => modelNodeRegistry.hasInModel(_id))).toEqual([
    true,
    true,
    false,
  ]);
  known!.destroy();
  expect(modelNodeRegistry.hasInModel(known!._id)).toBe(false);
});

test("children are inserted, moved and removed in order", () => {
  const parent = new Box();
  const [a, b, c] = ["a", "b", "c"].map(leaf) as [Leaf, Leaf, Leaf];
  parent.append(b).prepend(a).append(c);
  expect([values(parent), parent.childrenCount]).toEqual(["abc", 3]);
  expect([compareNodes(a, c), compareNodes(c, b)]).toEqual([-1, 1]);
  // Moving within one parent unchains `c` first, and `setParent` then returns early, so the count
  // stays 3. Unchaining also drops the old order key, so the comparison uses a new one.
  c.prependToTarget(a);
  expect([values(parent), compareNodes(c, a), parent.childrenCount]).toEqual(["cab", -1, 3]);
  const other = new Box().append(a);
  expect([values(parent), values(other), parent.childrenCount]).toEqual(["cb", "a", 2]);
  // Reading the id registers `c`. Without this, the check after the removal would have no entry to
  // miss.
  const { _id } = c;
  expect(modelNodeRegistry.get(_id)).toBe(c);
  parent.remove(c);
  expect([values(parent), c.destroyed, modelNodeRegistry.has(_id)]).toEqual(["b", true, false]);
  // These calls throw before `appendTarget` unchains anything, so both lists keep their content.
  expect(() => parent.appendTarget(parent.tail!, a)).toThrow("Cannot append after tail");
  expect(() => parent.appendTarget(a, b)).toThrow("not part of current tree");
  expect(() => parent.append(other.head!)).toThrow("Cannot manipulate with head or tail");
  expect([values(parent), values(other)]).toEqual(["b", "a"]);
});

test("traversal at one depth crosses parents and skips sentinels", () => {
  const root = new Root();
  const [first, empty, last] = [new Box(), new Box(), new Box()];
  const [a, b] = [leaf("a"), leaf("b")];
  root.append(first.append(a)).append(last.append(b));
  // From `a`, the walk meets the tail of `first`, climbs to `first`, steps to `last` and enters
  // its first child, `b`. From `b` it climbs past the root and ends with `undefined`.
  expect([a.nextTraversal, b.prevTraversal, b.nextTraversal]).toEqual([b, a, undefined]);
  expect(empty.firstChild).toBeUndefined();
});

describe("snapshots", () => {
  test("are read back equal, with members, children and unknown data", () => {
    const source = Box.from({
      styles: { bold: true, glow: { size: 2 } },
      children: [{ _typeName: "TestLeaf", value: "x" }],
    });
    expect(source.styles.unsupported).toEqual({ glow: { size: 2 } });
    const copy = source.clone();
    expect(copy.serialize()).toEqual(source.serialize());
    expect(copy._id).not.toBe(source._id);
    expect(copy.data()!.styles).toEqual({ _typeName: "TestStyle", bold: true });
  });

  test("keep a single instance of nodes that occur several times, even in circular references", () => {
    const style = new Style();
    const box = Box.new({});
    box.styles.shared = style;
    style.shared = box.styles;
    // The JSON round trip loses object identity, so the cycle can only be restored from the
    // references in the snapshot.
    const snapshot = JSON.parse(JSON.stringify(box.serialize({ withRefs: true })));
    const copy = Box.from(snapshot);
    expect(copy.styles.shared!.shared).toBe(copy.styles);
    expect(() => ModelNode.from({ _typeName: "Nobody" })).toThrow("Not found class for typeName Nobody");
  });

  test("don't overwrite methods, links or prototypes", () => {
    const box = new Box();
    // `JSON.parse` makes `__proto__` an ordinary own key, whereas an object literal would set the
    // prototype.
    const hostile = JSON.parse('{"serialize": 1, "nextSibling": 2, "_parent": 3, "__proto__": {"polluted": 1}}');
    box.update(hostile);
    expect([typeof box.serialize, box.nextSibling, ({} as any).polluted]).toEqual(["function", undefined, undefined]);
    expect(box.unsupported).toEqual({ serialize: 1, nextSibling: 2, _parent: 3 });
  });

  test("update the existing node with the same id, unless `createFromPayload` takes the id over", () => {
    const live = leaf("old");
    expect(Leaf.from({ _id: live._id, value: "new" })).toBe(live);
    const id = live._id;
    // `live` is given a new id here, so destroying it later leaves the entry of `claimed` in
    // place.
    const claimed = Leaf.createFromPayload({ _id: id, value: "file" });
    live.destroy();
    expect([claimed._id, live.value, modelNodeRegistry.get(id)]).toEqual([id, "new", claimed]);
  });
});

test("merging keeps values that the data doesn't mention", () => {
  const box = Box.from({ styles: { bold: true, glow: { size: 2, color: "red" } } });
  const { styles } = box;
  box.update({ styles: { glow: { size: 3 } } }, true);
  expect(box.styles).toBe(styles);
  expect([styles.bold, styles.unsupported]).toEqual([true, { glow: { size: 3, color: "red" } }]);
  // Without merging, `glow` is dropped because the data doesn't mention it.
  box.update({ styles: { bold: false } });
  expect(box.styles.serialize()).toEqual({ _typeName: "TestStyle", bold: false });
});

test("a change updates `changedAt` of all owners, and of no other node", () => {
  const root = new Root();
  const [left, right] = [new Box(), new Box()];
  root.append(left).append(right);
  // Taken after the insertions, which mark the root as changed themselves.
  const seen = takeTimestamp();
  right.styles.bold = true;
  expect([root, left, right].map((node) => node.changedAt > seen)).toEqual([true, false, true]);
});

test("nodes are notified when they become part of a document, and observe its changes", () => {
  const box = new Box();
  const roots: unknown[] = [];
  box.styles.whenRoot((root) => roots.push(root));
  const root = new Root();
  // `parent` has no root yet, so the callback has to wait until the whole branch is inserted.
  const parent = new Box().append(box);
  expect(roots).toEqual([]);
  root.append(parent);
  expect(roots).toEqual([root]);

  const texts: string[] = [];
  autorun(() => texts.push(values(box)));
  // Insertion sets several links within one action, and the observer runs once for all of them.
  box.append(leaf("a"));
  expect(texts).toEqual(["", "a"]);
});

test("nodes that aren't reactive don't notify observers", () => {
  const box = runInReactivity({ reactive: false }, () => new Box());
  let runs = 0;
  autorun(() => {
    runs++;
    return box.styles;
  });
  box.update({ styles: { bold: true } });
  expect(runs).toBe(1);
});

test("creating a record by reading it doesn't count as a change", () => {
  @registerNodeType
  class Holder extends ModelLeafNode {
    static override _typeName: string | undefined = "TestHolder";
    @nodeField(() => Style, { keepsNode: true, madeOnUse: true }) accessor styles!: Style;
  }
  const node = new Holder();
  // Must precede the first read of `styles`, which creates the record.
  const seen = takeTimestamp();
  const { styles } = node;
  expect([styles.base, node.styles]).toEqual([node, styles]);
  expect([node.changedAt > seen, node.data()]).toEqual([false, { _typeName: "TestHolder" }]);
  node.update({ styles: { bold: true } });
  expect([node.styles, node.styles.bold, node.data()?.styles.bold]).toEqual([styles, true, true]);
  expect(Holder.from(node.data()!).styles.bold).toBe(true);
});
