/*
 * Tests revisions from single diffs up to the lists kept by documents and tables. Small node
 * classes stand for real styles, so that a diff can be applied, displayed and accepted without a
 * file. The later tests attach real nodes to a document, change them and check which revisions
 * `revisions` or the table reports.
 */
import { autorun } from "@zorvy/signals";
import { nestedDifference } from "@zorvy/utils";
import { expect, it, test } from "vitest";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, nodeField } from "../../common/fields.ts";
import { findNodeType, registerNodeType } from "../../common/nodeTypes.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { TableCellNode } from "../tables/TableCellNode.ts";
import { TableNode } from "../tables/TableNode.ts";
import { TableRowNode } from "../tables/TableRowNode.ts";
import { cloneWithAppliedChangeRevision, valueWithAppliedChange } from "./appliedChange.ts";
import { ChangeRevisionNode } from "./ChangeRevisionNode.ts";
import { revisionableArray, revisionableNode } from "./revisionable.ts";
import { applyArrayDiff, toRevisionDiff } from "./revisionDiff.ts";
import { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";

@registerNodeType
class Props extends BasedNode {
  static override _typeName: string | undefined = "TestProps";
  @field accessor jc: string | undefined;
  @field accessor ind: object | undefined;
  /**
   * Declared as an array with separate entries, so `arrayPathsIn` finds `tabs` for the `pPr`
   * member of `Styles`. `jc` and `ind` are ordinary fields.
   */
  @revisionableArray accessor tabs: object[] | undefined;
}

@registerNodeType
class Styles extends BasedNode {
  static override _typeName: string | undefined = "TestStyles";
  @revisionableNode(() => Props) accessor pPr: Props | undefined;
  @nodeField(() => findNodeType("ChangeRevisionNode"), { destroysReplaced: true }) accessor change: any;
}

/**
 * Gives `Styles` an owner in the tree, from which its change can reach the document and its
 * display mode.
 */
@registerNodeType
class StyledParagraph extends ParagraphNode {
  static override _typeName: string | undefined = "TestStyledParagraph";
  @nodeField(() => Styles) accessor own: Styles | undefined;
}

function documentWith(paragraph: ParagraphNode): DocumentNode {
  return new DocumentNode().append(new SectionNode().append(paragraph));
}

const before = { jc: "start", ind: { start: 10, end: 5 }, tabs: [{ pos: 1 }, { pos: 2 }] };

// A case without a third item starts from `before`. The part of a record both changes `start` from
// 10 to 20 and removes `end`, and the last case removes `jc` while adding `tabs`.
it.each([
  ["a value", { ...before, jc: "center" }],
  ["a removed value", { ind: before.ind, tabs: before.tabs }],
  ["part of a record", { ...before, ind: { start: 20 } }],
  ["an entry of an array", { ...before, tabs: [{ pos: 1 }, { pos: 3, val: "end" }] }],
  ["a shorter array", { ...before, tabs: [{ pos: 2 }] }],
  ["an array without a previous value", { tabs: [{ pos: 1 }] }, { jc: "start" }],
])("a revision sets %s", (_, after, from: object = before) => {
  const diff = toRevisionDiff(nestedDifference({ pPr: from }, { pPr: after }));
  const styles = Styles.new({ pPr: from, change: { diff } });
  // Type names are left out and the data passes through JSON, so nodes can be compared with the
  // plain objects of the cases.
  const dataOf = (props: Props | undefined) => JSON.parse(JSON.stringify(props!.data({ withTypeName: false })));
  expect(dataOf(styles.change.result.pPr)).toEqual(after);
  // The change only describes the new state: the member itself keeps the old value until the
  // revision is applied to a clone.
  expect(dataOf(styles.pPr)).toEqual(from);
  const accepted = cloneWithAppliedChangeRevision(styles);
  expect([dataOf(accepted.pPr), accepted.change]).toEqual([after, undefined]);
});

// Deleting a value before adding it moves it to the end of the set, so the last entry is the one
// displayed now. Returning to "final" gives start, center, and the new diff then appends end.
test("a changed property is displayed with its new value, and in the original document with the old one", () => {
  const own = Styles.new({ pPr: { jc: "start" }, change: { diff: { pPr: { jc: "center" } } } });
  const paragraph = StyledParagraph.new({});
  paragraph.own = own;
  const { revisions } = documentWith(paragraph);
  const seen = new Set<unknown>();
  const stop = autorun(() => {
    const { jc } = valueWithAppliedChange(own, "pPr")!;
    seen.delete(jc);
    seen.add(jc);
  });
  expect([...seen]).toEqual(["center"]);
  revisions.mode = "original";
  expect([...seen]).toEqual(["center", "start"]);
  revisions.mode = "final";
  own.change.update({ diff: { pPr: { jc: "end" } } }, true);
  expect([...seen]).toEqual(["start", "center", "end"]);
  // An empty diff displays the stored "start" again. The effect runs between these two
  // assignments, as "start" is seen before "both".
  own.change.diff = {};
  own.pPr!.jc = "both";
  stop();
  expect([...seen]).toEqual(["center", "end", "start", "both"]);
  expect(own.change.getTreeNode()).toBe(paragraph);
});

test("a document lists its revisions until they are destroyed", () => {
  const text = TextNode.new({ value: "a", ins: { id: "one" } });
  const document = documentWith(new ParagraphNode().append(text));
  const { revisions } = document;
  const log: string[] = [];
  revisions.onAdd((revision) => log.push(`+${revision.id}`));
  revisions.onRemove((revision) => log.push(`-${revision.id}`));
  expect([revisions.insertionsCount, text.ins!.author, text.ins!.date]).toEqual([1, { name: "none" }, undefined]);

  // The replacement has the same id as the insertion it replaces, so removing the old one mustn't
  // remove the new entry from the lookup by id.
  const first = text.ins;
  text.ins = InsRevisionNode.new({ id: "one" });
  expect([revisions.getRevisionById("one"), first!.destroyed]).toEqual([text.ins, true]);
  text.ins!.id = "two";
  text.update({ del: {} });
  expect(text.del).toBeInstanceOf(DelRevisionNode);
  expect(text.del!.id).toMatch(/^revId-[0-9a-f-]{36}$/);
  // The id is generated, so it is read before the text is removed, for use in the expected log.
  const { id } = text.del!;
  text.removeSelf();
  expect([revisions.insertionsCount, revisions.deletionsCount, [...revisions.revisions]]).toEqual([0, 0, []]);
  // "one" is removed twice: once for the replaced insertion and once for the renaming, which is
  // logged as a removal with the old id and an addition with the new one. Removing the text then
  // removes both of its revisions.
  expect(log).toEqual(["+one", "-one", "-one", "+two", `+${id}`, "-two", `-${id}`]);
});

test("a table lists the revisions of its rows and cells while they are displayed", () => {
  const cell = TableCellNode.new({ styles: { ownStyles: { change: { diff: { tcPr: { vAlign: "top" } } } } } });
  const row = new TableRowNode().append(cell);
  const table = new TableNode().append(row);
  const { revisions } = new DocumentNode().append(new SectionNode().append(table));
  // The row is marked only after the table is in the document, so the table must notice revisions
  // added later. The insertion of a row is shown but isn't among the scoped revisions.
  row.update({ ins: {} });
  const { change } = cell.styles.ownStyles;
  expect([...table.shownTableRevisions!]).toEqual([change, row.ins]);
  expect([...table.shownTableScopedRevisions!]).toEqual([change]);
  // Without the change of the cell, the inserted row alone keeps the table's revisions visible.
  cell.styles.ownStyles.change = undefined;
  expect([table.hasChangedCellsStyles, table.hasVisibleTableRevisions]).toEqual([false, true]);
  revisions.mode = "final";
  expect(table.hasVisibleTableRevisions).toBe(false);
  // Revisions are displayed again before the last one is removed, so the final false comes from
  // the missing revision and not from the mode.
  revisions.mode = "ins_del";
  row.ins = undefined;
  expect(table.hasVisibleTableRevisions).toBe(false);
});

// `data` leaves the id out, while `snap` keeps it.
test("ids of revisions are only written together with the ids of nodes", () => {
  const change = ChangeRevisionNode.new({ id: "x", diff: { jc: "end" } });
  expect([change.data()!.id, change.snap()!.id]).toEqual([undefined, "x"]);
});

// An object replaces the entries at its indexes, so `{ 1: 7 }` changes only the second one, and
// "__reset__" at index 2 drops the third. An array replaces everything, whatever its length.
test("a diff of an array replaces single entries or the whole array", () => {
  expect(applyArrayDiff([1, 2, 3], { 1: 7 })).toEqual([1, 7, 3]);
  expect(applyArrayDiff([1, 2, 3], { 2: "__reset__" })).toEqual([1, 2]);
  expect(applyArrayDiff([1, 2, 3], [4])).toEqual([4]);
});
