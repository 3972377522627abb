/*
 * Tests list numbering on whole documents: which number a paragraph gets, how its label and
 * indentation are formatted, and how lists are found by id or through a style. Most tests build a
 * document with `listOf`, change paragraphs, lists or definitions, and compare the joined labels.
 * Because the labels are read again from the same document after a change, the tests also cover
 * whether earlier results are updated.
 */
import { autorun } from "@zorvy/signals";
import { expect, it, test } from "vitest";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { DocumentParagraphs } from "../document/DocumentParagraphs.ts";
import { ParagraphStyleClass } from "../documentStyles/styleClasses.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { TableCellNode } from "../tables/TableCellNode.ts";
import { TableNode } from "../tables/TableNode.ts";
import { TableRowNode } from "../tables/TableRowNode.ts";
import { AbstractNumbering } from "./AbstractNumbering.ts";
import { Numbering } from "./Numbering.ts";

/**
 * `more` is spread last, so it can replace the decimal format as well as add properties.
 */
const level = (ilvl: number, val: string, more = {}) => ({
  ilvl,
  lvlText: { val },
  numFmt: { val: "decimal" },
  ...more,
});

/** Creates a document with a list whose paragraphs have these levels. */
function listOf(...levels: number[]) {
  // The three levels differ on purpose: the first is bold, the second uses letters, and the third
  // has legal numbering and starts at 5. A paragraph with the counters 2, 1 and 1 is thus labelled
  // "2.1.5.", where the letter of the second level becomes a decimal.
  const document = new DocumentNode();
  const lvlCollection = {
    0: level(0, "%1.", { rPr: { b: true } }),
    1: level(1, "%1.%2.", { numFmt: { val: "lowerLetter" } }),
    2: level(2, "%1.%2.%3.", { isLgl: true, start: 5 }),
  };
  document.numbering.addAbstractNumbering(AbstractNumbering.new({ abstractNumId: 0, lvlCollection }));
  document.numbering.addNumbering(Numbering.new({ numId: 1, abstractNumId: 0 }));
  const section = new SectionNode();
  for (const ilvl of levels) section.append(item(ilvl));
  document.append(section);
  return { document, section, labels: () => labelsOf(section) };
}
/**
 * Without `ilvl`, the paragraph belongs to the first level. A `numId` of 0 means that it is in no
 * list.
 */
const item = (ilvl?: number, numId = 1) =>
  ParagraphNode.new({ styles: { ownStyles: { pPr: { numPr: { numId, ilvl } } } } });
/**
 * A paragraph without a label adds an empty string, which shows up in the expected texts as an
 * extra space.
 */
const labelsOf = (section: SectionNode) =>
  [...section.stableChildren].map((node) => (node as ParagraphNode).numberingNode?.value).join(" ");

test("labels depend on the preceding paragraphs", () => {
  const { section, labels } = listOf(0, 1, 1, 0, 1, 2);
  expect(labels()).toBe("1. 1.a. 1.b. 2. 2.a. 2.1.5.");
  const [first, second] = section.stableChildren;
  // The list now begins with a paragraph of the second level. The missing counter above it is
  // taken as 1, so the labels after it stay the same.
  first!.removeSelf();
  expect(labels()).toBe("1.a. 1.b. 2. 2.a. 2.1.5.");
  section.prepend(item(undefined)).append(item(0, 0));
  // Raising this paragraph to the first level makes it "2.", and the following numbers of that
  // level move up by one.
  (second as ParagraphNode).styles.ownStyles.pPr!.numPr!.ilvl = 0;
  expect(labels()).toBe("1. 2. 2.a. 3. 3.a. 3.1.5. ");
});

test("a paragraph is removed from its list together with its formatting", () => {
  const { document, section, labels } = listOf(0, 0);
  expect(labels()).toBe("1. 2.");
  // The list membership is part of the styles, so removing them also has to take the paragraph out
  // of `oneLevelList`.
  (section.lastChild as ParagraphNode).update({ styles: undefined });
  expect(labels()).toBe("1. ");
  expect(document.numbering.getNumById(1)!.oneLevelList).toEqual([section.firstChild]);
});

test("an observer of a label is notified of its changes", () => {
  const { section } = listOf(0, 0);
  const displayed: (string | undefined)[] = [];
  // The callback runs once immediately, which records "2.", and again when the prepended paragraph
  // turns the label into "3.".
  const stop = autorun(() => displayed.push((section.lastChild as ParagraphNode).numberingNode?.value));
  section.prepend(item(0));
  stop();
  expect(displayed).toEqual(["2.", "3."]);
});

it("lists with the same definition are numbered together, unless one overrides the start", () => {
  const { document, section, labels } = listOf(0, 1);
  const { numbering } = document;
  // List 3 restarts the first level at 1. It also replaces the second level by one that shows its
  // own number alone, from 4.
  const lvlOverridesCollection = { 0: { ilvl: 0, start: 1 }, 1: level(1, "%2)", { start: 4 }) };
  numbering.update({
    numsCollection: { 2: { numId: 2, abstractNumId: 0 }, 3: { numId: 3, abstractNumId: 0, lvlOverridesCollection } },
  });
  for (const [ilvl, numId] of [
    [0, 2],
    [0, 1],
    [0, 3],
    [1, 3],
    [0, 3],
    [1, 3],
    [0, 2],
  ])
    section.append(item(ilvl, numId));
  // Lists 1 and 2 share their counters, hence "2." and "3.". List 3 starts again at "1.", and its
  // second level returns to "4)" below each new first level. The last paragraph belongs to list 2
  // but continues after the "2." of list 3, not after its own list's earlier number.
  expect(labels()).toBe("1. 1.a. 2. 3. 1. 4) 2. 4) 3.");
});

it("a level restarts according to `lvlRestart`, and invalid levels have no label", () => {
  const { document, labels } = listOf(0, 1, 2, 1, 2, 0, 1, 2, 1e9, -1);
  const definition = document.numbering.getAbstractNumsById(0)!;
  // With 0, the second level never restarts, so it reaches "2.c." below the second chapter. With
  // 1, the third level restarts after a paragraph of the first level but not after one of the
  // second: "1.1.5." is followed by "1.2.6.", and "2." brings back 5. The last two paragraphs have
  // impossible levels and add just a space each.
  definition.update({ lvlCollection: { 1: { lvlRestart: 0 }, 2: { lvlRestart: 1 } } }, true);
  expect(labels()).toBe("1. 1.a. 1.1.5. 1.b. 1.2.6. 2. 2.c. 2.3.5.  ");
});

// Each number identifies the source of the indentation: 10 is the list level, 20 the base style
// and 30 the style derived from the listed one. The order of precedence is the paragraph's own
// list, then the nearest style that sets either an indentation or a list, then the styles below
// it.
it.each([
  ["its own list", { numPr: { numId: 1 } }, 10],
  ["its own list rather than its style", { styleId: "Indented", numPr: { numId: 1, ilvl: 0 } }, 10],
  ["the list of its style rather than the base style", { styleId: "Listed" }, 10],
  ["its style rather than the list of the style", { styleId: "Indented" }, 30],
  ["its style only after it was removed from the list", { styleId: "Listed", numPr: { numId: 0 } }, 20],
])("the indentation of a paragraph is set by %s", (_, pPr, start) => {
  const { document, section } = listOf();
  document.numbering
    .getAbstractNumsById(0)!
    .getNumberingLevel(0)!
    .update({ pPr: { ind: { start: 10 } } });
  for (const [styleId, basedOn, pPr] of [
    ["Base", undefined, { ind: { start: 20 } }],
    ["Listed", "Base", { numPr: { numId: 1, ilvl: 0 } }],
    ["Indented", "Listed", { ind: { start: 30 } }],
  ] as const) {
    document.styles.addClass(ParagraphStyleClass.new({ styleId, basedOn, ownStyles: { pPr } }));
  }
  expect(ParagraphNode.new({ styles: { ownStyles: { pPr } } }).appendTo(section).ind.start).toBe(start);
});

it("paragraphs in merged cells aren't numbered", () => {
  const { section } = listOf(0);
  const table = new TableNode();
  // A `rowSpan` of 0 marks a cell that is covered by the one above. Its paragraph is skipped, so
  // the paragraph after the table is "3." rather than "4.".
  for (const rowSpan of [1, 0]) {
    table.append(new TableRowNode().append(TableCellNode.new({ rowSpan }).append(item(0))));
  }
  section.append(table).append(item(0));
  expect((section.lastChild as ParagraphNode).numberingNode?.value).toBe("3.");
});

it("reusing the paragraphs of unchanged table rows doesn't change the numbering", () => {
  const { document, section } = listOf(0);
  const fill = <Parent extends ModelTreeNode>(parent: Parent, ...children: ModelTreeNode[]) => {
    for (const child of children) parent.append(child);
    return parent;
  };
  // Every row has two numbered paragraphs and one outside the list, which must not be counted.
  const rows = Array.from({ length: 6 }, () =>
    fill(
      new TableRowNode(),
      fill(new TableCellNode(), item(0)),
      fill(new TableCellNode(), item(0), new ParagraphNode()),
    ),
  );
  fill(section, fill(new TableNode(), ...rows), item(0));
  // Looks rows up in the array rather than in the table, so that the indexes stay valid after a
  // row was removed.
  const cellAt = (row: number, cell: number) => [...rows[row]!.stableChildren][cell] as TableCellNode;
  const paragraphIn = (cell: TableCellNode) => cell.firstChild as ParagraphNode;
  const pathsIn = (paragraphs: DocumentParagraphs) =>
    paragraphs
      .paragraphsOf(document.numbering.getNumById(1)!)
      .map((node) => paragraphs.numberingPathOf(node)?.join("."));
  // The changes build on each other in this order. One of them undoes the merging of the previous
  // one, for example.
  const changes: Record<string, () => unknown> = {
    nothing: () => {},
    "another level": () => (paragraphIn(cellAt(1, 0)).styles.ownStyles.pPr!.numPr!.ilvl = 1),
    "a paragraph less": () => paragraphIn(cellAt(2, 1)).removeSelf(),
    "cells that are merged": () => cellAt(4, 0).update({ rowSpan: 0 }),
    "cells that are merged no longer": () => cellAt(4, 0).update({ rowSpan: 1 }),
    "a row less": () => rows[3]!.removeSelf(),
    "a new paragraph": () => cellAt(0, 1).append(item(0)),
    "a paragraph that moves to another row": () => cellAt(5, 0).append(paragraphIn(cellAt(0, 0))),
    "text alone": () => paragraphIn(cellAt(5, 1)).append(TextNode.new({ value: "text" })),
  };
  for (const [name, change] of Object.entries(changes)) {
    change();
    // The document's own numbering, which was updated through all changes so far, must equal one
    // that is calculated from scratch.
    expect(pathsIn(document.paragraphs), name).toEqual(pathsIn(new DocumentParagraphs(document)));
  }
});

it("labels are formatted like their level, and otherwise like the paragraph mark", () => {
  const { document, section } = listOf(0, 1);
  const [first, second] = [...section.stableChildren] as ParagraphNode[];
  const withoutLevel = item();
  section.append(withoutLevel);
  // The missing level counts as the first one, so the paragraph continues after "1." and "1.a."
  // with "2.".
  expect([withoutLevel.numberingNode?.numFmt?.val, withoutLevel.numberingNode?.value]).toEqual(["decimal", "2."]);
  withoutLevel.removeSelf();
  first!.glyphNode.styles.update({ ownStyles: { rPr: { sz: 20 } } });
  // Bold comes from the list level, and the size from the paragraph mark because the level has
  // none.
  expect(first!.numberingNode?.markerStyle.fontString).toBe("bold 20pt Arimo");
  // The chapter number is the bare counter of that level, without the template "%1.%2.". Chapters
  // count from 1, and this paragraph has two levels, so 0 and 3 give nothing.
  expect(second!.numberingNode?.getChapterNumber(1)).toBe("1");
  expect([0, 3].map((chapter) => second!.numberingNode?.getChapterNumber(chapter))).toEqual(["", ""]);
  const list = document.numbering.getNumById(1)!;
  // The override sets the text alone, so the decimal format still comes from the definition.
  list.update({ lvlOverridesCollection: { 0: { ilvl: 0, lvlText: { val: "(%1)" } } } });
  expect(first!.numberingNode?.value).toBe("(1)");
  expect(list.oneLevelList).toEqual([first, second]);
});

it("a list is found through its list style, unless the styles refer to each other in a circle", () => {
  const { document, section, labels } = listOf(0);
  const { numbering } = document;
  document.styles.update({
    collection: {
      L: {
        _typeName: "NumberingStyleClass",
        styleId: "L",
        type: "numbering",
        ownStyles: { pPr: { numPr: { numId: 1 } } },
      },
      M: {
        _typeName: "NumberingStyleClass",
        styleId: "M",
        type: "numbering",
        ownStyles: { pPr: { numPr: { numId: 3 } } },
      },
    },
  });
  // Definition 1 leads through style L to list 1 and its levels. Definition 2 leads through style
  // M to list 3, which uses definition 2 again, and definition 3 enters the same circle from
  // outside. Looking up a level there must end with `undefined` instead of recursing forever.
  numbering.update({
    abstractNumsCollection: {
      1: { abstractNumId: 1, numStyleLink: "L" },
      2: { abstractNumId: 2, numStyleLink: "M" },
      3: { abstractNumId: 3, numStyleLink: "M" },
    },
    numsCollection: {
      2: { numId: 2, abstractNumId: 1 },
      3: { numId: 3, abstractNumId: 2 },
      4: { numId: 4, abstractNumId: 3 },
      5: { numId: 5, abstractNumId: 1, lvlOverridesCollection: { 0: { ilvl: 0, start: 7 } } },
    },
  });
  const templates = [2, 3, 4].map((id) => numbering.getNumById(id)!.getNumberingStyle("lvlText.val", 1));
  expect(templates).toEqual(["%1.%2.", undefined, undefined]);
  section.append(item(0, 2)).append(item(0, 5)).append(item(0, 2));
  // List 2 continues list 1 because both end at the same definition. List 5 restarts at 7, and
  // list 2 then goes on with 8.
  expect(labels()).toBe("1. 2. 7. 8.");
});

it("lists are found by their ids", () => {
  const { numbering } = new DocumentNode();
  expect([numbering.isEmpty, numbering.getNextNumId(), numbering.getNextAbstractNumId()]).toEqual([true, 1, 0]);
  for (const numId of [0, 1, 2, 10]) numbering.addNumbering(Numbering.new({ numId, abstractNumId: 0 }));
  // The keys are sorted as text, so 10 comes before 2, yet the next id is still 11.
  expect([...numbering.nums.keys()]).toEqual([0, 1, 10, 2]);
  // An argument raises the lower limit for the new id. List 0 is stored and written, but can't be
  // looked up, since that id stands for no list.
  expect([numbering.getNextNumId(), numbering.getNextNumId(20), numbering.getNumById(0)]).toEqual([11, 21, undefined]);
  expect(Object.keys(numbering.data()!.numsCollection)).toHaveLength(4);
});
