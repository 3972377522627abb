/*
 * Checks which source wins when formatting is resolved for runs, paragraphs and table cells, and
 * that resolved values follow later changes. Most tests build a small document with
 * `documentWith`, add style classes to it or update its own formatting, and then read values by
 * path. Styles may be added after the nodes that name them, because references are looked up by
 * `styleId` when values are read. The expected arrays list values in the order in which the test's
 * own helper reads them.
 */
import { autorun } from "@zorvy/signals";
import { expect, it } from "vitest";
import { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphStyleClass, TableStyleClass, TextStyleClass } from "../documentStyles/styleClasses.ts";
import type { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { tableStyleFlags } from "../properties/TableStyleMask.ts";
import { RevisionDisplayMode } from "../revisions/RevisionDisplayMode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { TableNode } from "../tables/TableNode.ts";
// The module that registers all node types must be loaded before snapshots are read.
import "../../index.ts";

/**
 * Bits that say which parts of a table style apply; they are combined with `|` to describe one
 * cell.
 */
const { firstRow, firstCol, nwCell, band1Horz } = tableStyleFlags;

/** Creates a document with one paragraph and one run, which have the given formatting. */
function documentWith({ pPr = {}, rPr = {} }: { pPr?: object; rPr?: object }) {
  const document = new DocumentNode();
  const section = new SectionNode().appendTo(document);
  const paragraph = ParagraphNode.from({
    styles: { ownStyles: { pPr } },
    children: [{ _typeName: "TextNode", value: "text", styles: { ownStyles: { rPr } } }],
  }).appendTo(section);
  // `paragraph` and `run` are the style objects of the nodes, not the nodes themselves. A test
  // that needs the node goes through `base` or the document.
  return { document, styles: document.styles, paragraph: paragraph.styles, run: (paragraph.firstChild as any).styles };
}

it("formatting of a run is inherited from the nearest source", () => {
  // Each property is set at a different distance from the run: its own formatting, character style
  // "C", paragraph style "P", its base "Q", and the document.
  const { styles, paragraph, run } = documentWith({ pPr: { styleId: "P" }, rPr: { styleId: "C", b: false } });
  styles.addClass(TextStyleClass.from({ styleId: "C", ownStyles: { rPr: { b: true, i: true } } }));
  styles.addClass(ParagraphStyleClass.from({ styleId: "P", basedOn: "Q", ownStyles: { rPr: { i: false, sz: 20 } } }));
  styles.addClass(ParagraphStyleClass.from({ styleId: "Q", ownStyles: { rPr: { sz: 10, caps: "small" } } }));
  styles.ownStyles.update({ rPr: { caps: "normal", lang: "ru-RU", rFonts: { ascii: "PT Serif" } } });
  // "rFonts.hint.x" goes through a step that isn't set, which must give `undefined` and not throw.
  const displayed = (place: any) =>
    ["b", "i", "sz", "caps", "lang", "rFonts.value", "rFonts.hint.x"].map((path) => place.getCharStyle(path));
  // `b` is false from the run although "C" says true, `i` is true from "C" although "P" says
  // false, `sz` is 20 from "P" and not 10 from "Q", and `caps` is "small" from "Q" and not
  // "normal" from the document.
  expect(displayed(run)).toEqual([false, true, 20, "small", "ru-RU", "PT Serif", undefined]);
  // The character style belongs to the run, so the paragraph has no `b` and takes `i: false` from
  // "P".
  expect(displayed(paragraph)).toEqual([undefined, false, 20, "small", "ru-RU", "PT Serif", undefined]);
});

it("the default style only applies without a reference to another style, even a missing one", () => {
  const { styles, run, paragraph } = documentWith({});
  // Nothing names a style here, so 11 and 0 come from the default paragraph style.
  expect([run.getCharStyle("sz"), paragraph.getParagraphStyle("spacing.after")]).toEqual([11, 0]);
  // Any non-empty `styleId` switches the default style off, even if no class has that name, so
  // both values disappear.
  paragraph.ownStyles.update({ pPr: { styleId: "unheard of" } });
  expect([run.getCharStyle("sz"), paragraph.getParagraphStyle("spacing.after")]).toEqual([undefined, undefined]);
  // The formatting of the document itself doesn't depend on the default style and still reaches
  // the run.
  styles.ownStyles.update({ rPr: { sz: 9 } });
  expect(run.getCharStyle("sz")).toBe(9);
});

it("tab stops of a paragraph and its style are merged", () => {
  const { styles, paragraph } = documentWith({ pPr: { styleId: "P", tabs: [{ val: "clear", pos: 48 }] } });
  const stops = [
    { val: "left", pos: 48 },
    { val: "left", pos: 96 },
  ];
  styles.addClass(ParagraphStyleClass.from({ styleId: "P", ownStyles: { pPr: { tabs: stops } } }));
  // The paragraph's entry at 48 replaces the style's "left" at 48 and stays in the list as
  // "clear", while the stop at 96 comes through unchanged.
  expect(paragraph.getParagraphStyle("tabs")).toEqual([{ val: "clear", pos: 48 }, stops[1]]);
});

it("each border of a paragraph is inherited separately", () => {
  const { styles, document } = documentWith({ pPr: { styleId: "P", pBdr: { top: { val: "single" } } } });
  const pBdr = { top: { val: "double" }, bottom: { val: "double" } };
  styles.addClass(ParagraphStyleClass.from({ styleId: "P", ownStyles: { pPr: { pBdr } } }));
  // `top` is in both places and the paragraph's "single" wins. `bottom` comes from the style,
  // because setting one side must not hide the others.
  const { top, bottom, left } = (document.firstChild!.firstChild as ParagraphNode).pBdr!;
  expect([top?.val, bottom?.val, left]).toEqual(["single", "double", undefined]);
});

it("the most specific part of a table style takes precedence", () => {
  // The style names itself as its base, so each lookup also checks that following `basedOn` comes
  // to an end. All tab stops share position 1, so merging leaves one entry, whose `val` tells
  // which part won.
  const table = TableStyleClass.from({
    styleId: "T",
    basedOn: "T",
    ownStyles: {
      rPr: { sz: 1, b: true, i: true },
      pPr: { tabs: [{ pos: 1, val: "own" }] },
      condStylesCollection: {
        nwCell: { type: "nwCell", rPr: { sz: 4 }, pPr: { tabs: [{ pos: 1, val: "nwCell" }] } },
        firstRow: { type: "firstRow", rPr: { sz: 3, b: false }, pPr: { tabs: [{ pos: 1, val: "firstRow" }] } },
        wholeTable: { type: "wholeTable", rPr: { sz: 2, i: false } },
      },
    },
  });
  new DocumentNode().styles.addClass(table);
  // For the first mask, `sz` is 4 from `nwCell`, `b` is false from `firstRow` because `nwCell`
  // doesn't set it, and `i` is false from `wholeTable`. The style has no `band1Horz` part, so that
  // mask gives the same as no mask: 2 from `wholeTable`, and `b` and the tab stop from the style's
  // own formatting.
  const sizes = [firstRow | firstCol | nwCell, firstRow, band1Horz, undefined].map((mask) => [
    table.getCharStyle("sz", mask),
    table.getCharStyle("b", mask),
    table.getCharStyle("i", mask),
    table.getParagraphStyle("tabs", mask)?.[0]?.val,
  ]);
  expect(sizes).toEqual([
    [4, false, false, "nwCell"],
    [3, false, false, "firstRow"],
    [2, true, false, "own"],
    [2, true, false, "own"],
  ]);
  // A style that is based on itself inherits nothing more.
  for (const group of ["rPr", "pPr", "tblPr", "trPr", "tcPr"] as const)
    expect(table.lookUp(group, "x")).toBeUndefined();
});

it("text in a cell is formatted by the parts of the table style that apply to the cell", () => {
  const { document } = documentWith({});
  const byPlace = {
    firstRow: { type: "firstRow", rPr: { sz: 3, b: true } },
    nwCell: { type: "nwCell", rPr: { sz: 4 } },
    lastCol: { type: "lastCol", rPr: { i: true }, tcPr: { shd: { fill: "FF0000" } } },
  };
  // The size of 2 outside the parts is what remains for cells that neither `firstRow` nor `nwCell`
  // covers.
  const ownStyles = { rPr: { sz: 2 }, condStylesCollection: byPlace };
  document.styles.addClass(TableStyleClass.from({ styleId: "T", ownStyles }));
  // Paragraph styles take precedence over table styles, so the default style must not set any of these properties.
  document.styles.getDefault("paragraph")!.ownStyles.update({ rPr: undefined });
  const paragraph = () => ({ _typeName: "ParagraphNode", children: [{ _typeName: "TextNode", value: "text" }] });
  const cell = () => ({ _typeName: "TableCellNode", children: [paragraph()] });
  const table = TableNode.from({
    styles: { ownStyles: { tblPr: { styleId: "T" } } },
    children: [1, 2].map(() => ({ _typeName: "TableRowNode", children: [cell(), cell()] })),
  });
  document.firstChild!.append(table);
  // Gives one string per cell: font size, "b" for bold, "i" for italic, then the shading. `trim`
  // removes the space that is left if there is no shading.
  const displayed = () =>
    [...table.stableChildren].map((row) =>
      [...row.stableChildren].map((place: any) => {
        const { fontSize, bold, italic } = place.firstChild.firstChild;
        return `${fontSize}${bold ? "b" : ""}${italic ? "i" : ""} ${place.styles.tableCellShading?.value ?? ""}`.trim();
      }),
    );
  // Without `tblLook`, all parts of the style apply.
  expect(displayed()).toEqual([
    ["4b", "3bi #FF0000"],
    ["2", "2i #FF0000"],
  ]);
  // Naming `firstRow` alone turns `lastCol` off, so the italics and the shading go. The top left
  // cell keeps its size of 4 from `nwCell`, and the table still refers to "T" after the update.
  table.styles.ownStyles.update({ tblPr: { tblLook: { firstRow: true } } }, true);
  expect(displayed()).toEqual([
    ["4b", "3b"],
    ["2", "2"],
  ]);
});

it("a revision of properties is displayed, except in the original document", () => {
  const { document, paragraph } = documentWith({ pPr: { jc: "start" } });
  // The new value "center" is in the `diff` of the change, while `pPr` keeps the old "start".
  paragraph.ownStyles.update({ change: { diff: { pPr: { jc: "center" } } } });
  const { revisions } = document;
  // The second value tells whether the change is reported for display. In the final document the
  // new value applies but no change is reported, and in the original the old value applies.
  const displayed = () => [paragraph.getParagraphStyle("jc"), paragraph.effectiveChange !== undefined];
  expect(displayed()).toEqual(["center", true]);
  revisions.mode = RevisionDisplayMode.Final;
  expect(displayed()).toEqual(["center", false]);
  revisions.mode = RevisionDisplayMode.Original;
  expect(displayed()).toEqual(["start", false]);
});

it("resolved formatting is cached until something changes, and observers are notified then", () => {
  const { styles, paragraph } = documentWith({ rPr: { b: true } });
  const node = paragraph.base as ParagraphNode;
  // The clone has the same formatting as the text, but a record of its own, which the end of the
  // test relies on.
  const copy = (node.firstChild as TextNode).clone();
  const text = node.firstChild as TextNode;
  node.append(copy);
  // `toBe` compares identity: two texts that look the same must share one resolved object.
  expect(copy.renderStyle).toBe(text.renderStyle);

  const seen = new Set<string>();
  // The set drops repeated strings, so the test doesn't depend on how often the observer runs,
  // just on the states it sees and their order.
  const stop = autorun(() => seen.add(`${text.fontWeight} ${text.fontSize} ${paragraph.getParagraphStyle("jc")}`));
  // The three changes are made at different levels: the run itself, the default paragraph style,
  // and the paragraph. Each must reach the observer.
  text.styles.ownStyles.rPr!.b = false;
  styles.getDefault("paragraph")!.ownStyles.update({ rPr: { sz: 14 } }, true);
  paragraph.ownStyles.update({ pPr: { jc: "end" } });
  stop();
  expect([...seen]).toEqual(["bold 11 undefined", "normal 11 undefined", "normal 14 undefined", "normal 14 end"]);
  // The clone keeps its own `b: true`, but takes the new size from the default style that both
  // texts inherit.
  expect([copy.bold, copy.fontSize]).toEqual([true, 14]);
});
