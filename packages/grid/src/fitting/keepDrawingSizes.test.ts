/*
 * Edits a sheet under five drawings and reads from the saved parts where they end up. The drawings
 * start at the same place but are anchored differently: the three values of `editAs`, one more
 * anchor inside alternate content, and a note in VML. The edit comes first, then
 * `keepDrawingSizes` runs for the resized sheets, and the workbook is saved last.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import {
  findResizedSheets,
  InstructionContext,
  setColumnWidth,
  setRowHeight,
  setRowsColumnsVisibility,
  writeCellText,
} from "@zorvy/sheet-operations";
import { testHost } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import { openWorkbook, savedPartTexts } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, expect, test } from "vitest";
import { keepDrawingSizes } from "./keepDrawingSizes.ts";

beforeAll(() => void service.override(fontRuler, FileRuler));
afterAll(() => service.destroy());

/** Columns of 75 pixels, and rows of 20 pixels. */
const SIZES = `<sheetFormatPr defaultColWidth="10.7109375" defaultRowHeight="15"/>`;
/**
 * The offset of 95250 EMU is 10 pixels, at 9525 EMU per pixel.
 */
const marker = (tag: string, col: number, row: number) =>
  `<xdr:${tag}><xdr:col>${col}</xdr:col><xdr:colOff>95250</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${tag}>`;
const anchor = (editAs: string) =>
  `<xdr:twoCellAnchor editAs="${editAs}">${marker("from", 1, 1)}${marker("to", 3, 4)}<xdr:sp/><xdr:clientData/></xdr:twoCellAnchor>`;
const KINDS = ["twoCell", "oneCell", "absolute"];

const openSheet = () =>
  openWorkbook({
    sheets: { A: `${SIZES}<sheetData/><drawing r:id="rId1"/><legacyDrawing r:id="rId2"/>` },
    parts: {
      "xl/drawings/drawing1.xml": {
        content: `<xdr:wsDr>${KINDS.map(anchor).join("")}<mc:AlternateContent><mc:Choice Requires="a14">${anchor("oneCell")}</mc:Choice><mc:Fallback/></mc:AlternateContent></xdr:wsDr>`,
        type: "drawing",
        from: "xl/worksheets/sheet1.xml",
        id: "rId1",
      },
      "xl/drawings/vmlDrawing1.vml": {
        content: `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:x="urn:schemas-microsoft-com:office:excel"><v:shape>
          <x:ClientData ObjectType="Note"><x:SizeWithCells/><x:Anchor>1, 10, 1, 0, 3, 10, 4, 0</x:Anchor></x:ClientData>
          </v:shape></xml>`,
        type: "vmlDrawing",
        from: "xl/worksheets/sheet1.xml",
        id: "rId2",
      },
    },
  });

/**
 * From 10 pixels into column 1 to 10 pixels into column 3, and from row 1 to row 4. That is 85 to
 * 235 pixels across and 20 to 80 down.
 */
const SAME = "1+10 1, 3+10 4";

// Once column 2 is 150 pixels wide, the right edge at 235 lies 85 past the column's start at 150,
// hence `2+85`. Once column 0 has no width, the absolute drawing still starts at 85, which is now
// 10 pixels into column 2.
test.each<[string, (context: InstructionContext) => unknown, string, string]>([
  ["a wider column below it", (c) => setColumnWidth(c, 0, [2, 2], 21.42578125), "1+10 1, 2+85 4", "1+10 1, 2+85 4"],
  ["a narrower column before it", (c) => setColumnWidth(c, 0, [0, 0], 0), SAME, "2+10 1, 4+10 4"],
  ["hidden rows", (c) => setRowsColumnsVisibility(c, 0, "rows", [2, 3], true), "1+10 1, 3+10 6", "1+10 1, 3+10 6"],
  ["a higher row before it", (c) => setRowHeight(c, 0, [0, 0], 30), SAME, "1+10 0+20, 3+10 3"],
  ["a text", (c) => writeCellText(c, [0, 2, 2], "text"), SAME, SAME],
])(
  "a drawing that doesn't resize with cells keeps its size after this change: %s",
  async (_, edit, moving, absolute) => {
    const context = new InstructionContext(await openSheet(), testHost);
    edit(context);
    for (const sheet of findResizedSheets(context.steps)) keepDrawingSizes(context, sheet);
    const parts = await savedPartTexts(context.finish()!.model);
    const partOf = (name: RegExp) => Object.entries(parts).find(([path]) => name.test(path))![1];
    /** `unit` is 1 for pixels, or the number of EMU in a pixel. */
    const tell = (numbers: readonly number[], unit: number) =>
      [numbers.slice(0, 4), numbers.slice(4)]
        .map(([col, left, row, top]) => `${col}+${left! / unit} ${row}${top ? `+${top / unit}` : ""}`)
        .join(", ");
    // Closing tags have no `editAs`, so the text is split at opening tags, and the part before the
    // first one is dropped.
    const anchors = partOf(/drawing\d+\.xml$/)
      .split("twoCellAnchor editAs")
      .slice(1);
    const descriptions = anchors.map((text) => tell(text.match(/(?<=>)\d+(?=<)/g)!.map(Number), 9525));
    const note = /Anchor>(.*)<\/x:Anchor/.exec(partOf(/\.vml$/))![1]!;
    // The `twoCell` drawing resizes with its cells, so its markers stay the same. The wrapped
    // anchor and the note must end up where the plain `oneCell` drawing does.
    expect([...descriptions, tell(note.split(",").map(Number), 1)]).toEqual([SAME, moving, absolute, moving, moving]);
  },
);
