/*
 * Checks nodes by comparing snapshots and object identity. The first group uses two small classes
 * to follow data into nested nodes, out through `snap` and back in through `update`. The second
 * group builds trees from the schema classes, moves, replaces and removes children, and looks them
 * up in `egTreeNodeStore`. That store is shared by all trees, so it is destroyed before each test.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { EgBasedNode } from "./EgBasedNode.ts";
import { EgModelNode } from "./EgModelNode.ts";
import { EgTreeNode } from "./EgTreeNode.ts";
import { egTreeNodeStore } from "./EgTreeNodeStore.ts";
import { egNodeType } from "./egNodeTypes.ts";
import { egFrozen, serializeField } from "./fields.ts";
import { type DocumentNode, ParagraphNode, ParagraphTailNode, SectionNode, TextNode } from "./nodeSchema.ts";
import { egPlainSetter } from "./setters.ts";

@egNodeType("Style")
class Style extends EgBasedNode {
  @serializeField("_s") accessor size = 1;
  @serializeField accessor border: Record<string, unknown> = { left: 1 };
}

@egNodeType("Styled")
class Styled extends EgModelNode {
  /**
   * With a fixed class, data needs no type name: `{ style: {} }` is enough to create a `Style`.
   */
  @serializeField @egPlainSetter(Style) accessor style: Style | undefined;
  /**
   * Without a fixed class, plain data must name its own type.
   */
  @serializeField @egPlainSetter accessor other: EgModelNode | undefined;
  /**
   * The initial `undefined` doesn't count as the first value, so "a" can still be assigned, and a
   * later "b" is ignored.
   */
  @serializeField @egFrozen accessor name: string | undefined;
}

beforeEach(() => egTreeNodeStore.destroy());

describe("a node", () => {
  it("is read from long and short member names, and written with shared nodes only once", () => {
    const styled = EgModelNode.from({ _typeName: "Styled", style: { _tp: "Style", _s: 2 }, name: "a" }) as Styled;
    // The 2 came in as `_s`. Assigning the plain data also made `styled` the base of the new node.
    expect([styled.style!.size, styled.style!.base]).toEqual([2, styled]);
    const style = { _tp: "Style", _s: 2, border: { left: 1 } };
    expect(styled.snap()).toEqual({ _tp: "Styled", style, name: "a" });
    styled.other = styled.style;
    // `_ref` is a position in the `_refs` of the outermost snapshot. A node that occurs twice is
    // written there once, and each place holds a stub.
    const stub = { _ref: 0, _tp: "Style" };
    const shared = { _tp: "Styled", style: stub, other: stub, name: "a", _refs: [style] };
    expect([styled.snap(), styled.snap({ withRefs: false })]).toEqual([
      shared,
      { _tp: "Styled", style, other: style, name: "a" },
    ]);
    // The copy has its own style, but still uses that one node in both places.
    const copy = styled.clone();
    expect([copy.snap(), copy.style === copy.other, copy.style === styled.style]).toEqual([shared, true, false]);
  });

  it("merges data member by member", () => {
    const styled = Styled.from({ style: {}, name: "a" });
    const { style } = styled;
    const { border } = style!;
    // The nested node and its border object are kept and filled in, so `left` survives. The keys
    // `unknown` and `destroy` leave no trace in the snapshot.
    styled.update({ style: { _s: 3, border: { right: 2 } }, name: "b", unknown: 1, destroy: 1 }, true);
    expect([styled.style === style, style!.border === border, border]).toEqual([true, true, { left: 1, right: 2 }]);
    expect(styled.snap()).toEqual({ _tp: "Styled", style: { _tp: "Style", _s: 3, border }, name: "a" });
    // Without `true`, a new `Style` replaces the old one, so its border starts again from the
    // default.
    styled.update({ style: { _s: 4 } });
    expect([styled.style === style, styled.style!.border]).toEqual([false, { left: 1 }]);
    expect(() => styled.update({ style: { _tp: "Styled" } })).toThrow("Not matched typeNames");
    expect(() => EgModelNode.from({ name: "a" })).toThrow('Expected string _typeName value {"name":"a"}');
    expect(() => EgModelNode.from({ _tp: "None" })).toThrow("{message} {value}");
  });
});

describe("a tree", () => {
  it("keeps its nodes between a fixed head and tail", () => {
    const document = EgModelNode.from({ _tp: "DN", _id: "d" }) as DocumentNode;
    const ids = () => Array.from(document.children, ({ _id }) => _id);
    const [first, last] = [new SectionNode("a"), new SectionNode("b")];
    document.append(last).prepend(first);
    expect(ids()).toEqual(["head/d", "a", "b", "tail/d"]);
    // Places `first` directly behind `last`, which turns the order a, b into b, a.
    last.appendTarget(first);
    expect([ids(), document.children.get("a"), first.prev]).toEqual([["head/d", "b", "a", "tail/d"], first, last]);
    // Must be read before `remove`, which takes the node out of the store.
    const inside = egTreeNodeStore.hasInModel("a");
    first.remove();
    expect([inside, egTreeNodeStore.has("a"), egTreeNodeStore.root, first.root]).toEqual([
      true,
      false,
      document,
      undefined,
    ]);
    // The first and last entries stand for the head and tail, so only the middle one creates a
    // child. Section "b" isn't listed and disappears.
    document.setChildren([{}, { _tp: "PN", _id: "p" }, {}]);
    expect([ids(), egTreeNodeStore.get("p")]).toEqual([["head/d", "p", "tail/d"], expect.any(ParagraphNode)]);
    expect((egTreeNodeStore.get("p") as ParagraphNode).tail).toBeInstanceOf(ParagraphTailNode);
    document.setChildren([{}, {}]);
    expect(ids()).toEqual(["head/d", "tail/d"]);
  });

  it("refuses to change its head and tail, and ignores the text in the hashes of text nodes", () => {
    const [section, text] = [new SectionNode(), new TextNode()];
    expect([section._id, text._id]).toEqual([".1", ".2"]);
    expect(() => section.tail!.appendTarget(text)).toThrow("Cannot append to a tail node");
    expect(() => section.head!.prependTarget(text)).toThrow("Cannot prepend to a head node");
    expect(() => section.head!.unchain()).toThrow("can not unchan fixed node");
    // A text node is a leaf and has no tail before which a child could be placed.
    expect(() => text.append(section)).toThrow("Cannot append to node without tail node");
    // The id already belongs to a section, which can't be read as a text node.
    expect(() => TextNode.from({ _id: section._id })).toThrow("is not instance of TextNode");
    expect(text.setText("a").hash()).toBe(new TextNode().setText("b").hash());
    const copy = text.clone({ id: "t" });
    expect([copy.snap(), EgTreeNode.is(copy)]).toEqual([{ _tp: "TN", _id: "t", _txt: "a" }, true]);
  });
});
