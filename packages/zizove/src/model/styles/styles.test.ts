import { expect, it } from "vitest";
import {
  DocumentNode,
  ParagraphNode,
  ParagraphStyleClass,
  SectionNode,
  TableStyleClass,
  TextStyleClass,
  tableStyleFlags,
} from "../../index.ts";

const { firstRow, firstCol, nwCell, band1Horz } = tableStyleFlags;

/** A document with one paragraph of one run, which have the given formatting. */
function documentWith({ pPr = {}, rPr = {} }: { pPr?: object; rPr?: object }) {
  const document = new DocumentNode();
  const section = new SectionNode().appendTo(document);
  const paragraph = ParagraphNode.from({
    styles: { ownStyles: { pPr } },
    children: [{ _typeName: "TextNode", value: "text", styles: { ownStyles: { rPr } } }],
  }).appendTo(section);
  return { document, styles: document.styles, paragraph: paragraph.styles, run: (paragraph.firstChild as any).styles };
}

it("takes a run's formatting from the nearest that has it", () => {
  const { styles, paragraph, run } = documentWith({ pPr: { styleId: "P" }, rPr: { styleId: "C", b: false } });
  styles.addClass(TextStyleClass.from({ styleId: "C", ownStyles: { rPr: { b: true, i: true } } }));
  styles.addClass(ParagraphStyleClass.from({ styleId: "P", basedOn: "Q", ownStyles: { rPr: { i: false, sz: 20 } } }));
  styles.addClass(ParagraphStyleClass.from({ styleId: "Q", ownStyles: { rPr: { sz: 10, caps: "small" } } }));
  styles.ownStyles.update({ rPr: { caps: "normal", lang: "ru-RU", rFonts: { ascii: "PT Serif" } } });
  const shown = (place: any) =>
    ["b", "i", "sz", "caps", "lang", "rFonts.value", "rFonts.hint.x"].map((path) => place.getCharStyle(path));
  expect(shown(run)).toEqual([false, true, 20, "small", "ru-RU", "PT Serif", undefined]);
  expect(shown(paragraph)).toEqual([undefined, false, 20, "small", "ru-RU", "PT Serif", undefined]);
});

it("gives the default style to what names none, even to say nothing else", () => {
  const { styles, run, paragraph } = documentWith({});
  expect([run.getCharStyle("sz"), paragraph.getParagraphStyle("spacing.after")]).toEqual([11, 0]);
  paragraph.ownStyles.update({ pPr: { styleId: "unheard of" } });
  expect([run.getCharStyle("sz"), paragraph.getParagraphStyle("spacing.after")]).toEqual([undefined, undefined]);
  styles.ownStyles.update({ rPr: { sz: 9 } });
  expect(run.getCharStyle("sz")).toBe(9);
});

it("merges the tab stops of a paragraph and its style", () => {
  const { styles, paragraph } = documentWith({ pPr: { styleId: "P", tabs: [{ val: "clear", pos: 48 }] } });
  const stops = [
    { val: "left", pos: 48 },
    { val: "left", pos: 96 },
  ];
  styles.addClass(ParagraphStyleClass.from({ styleId: "P", ownStyles: { pPr: { tabs: stops } } }));
  expect(paragraph.getParagraphStyle("tabs")).toEqual([{ val: "clear", pos: 48 }, stops[1]]);
});

it("answers for a place in a table from the part of the style that is most its own", () => {
  const table = TableStyleClass.from({
    styleId: "T",
    basedOn: "T",
    ownStyles: {
      rPr: { sz: 1, b: true, i: true },
      pPr: { tabs: [{ pos: 1, val: "own" }] },
      condStylesCollection: {
        nwCell: { rPr: { sz: 4 }, pPr: { tabs: [{ pos: 1, val: "nwCell" }] } },
        firstRow: { rPr: { sz: 3, b: false }, pPr: { tabs: [{ pos: 1, val: "firstRow" }] } },
        wholeTable: { rPr: { sz: 2, i: false } },
      },
    },
  });
  new DocumentNode().styles.addClass(table);
  const sizes = [firstRow | firstCol | nwCell, firstRow, band1Horz, undefined].map((mask) => [
    table.getCharStyle("sz", mask),
    table.getCharStyle("b", mask),
    table.getCharStyle("i", mask),
    table.getParagraphStyle("tabs", mask)[0].val,
  ]);
  expect(sizes).toEqual([
    [4, false, false, "nwCell"],
    [3, false, false, "firstRow"],
    [2, true, false, "own"],
    [2, true, false, "own"],
  ]);
  // A style that is based on itself has no more to say.
  for (const group of ["rPr", "pPr", "tblPr", "trPr", "tcPr"] as const)
    expect(table.lookUp(group, "x")).toBeUndefined();
});
