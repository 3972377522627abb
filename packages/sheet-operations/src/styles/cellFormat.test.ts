/*
 * Tests how the style of a cell is found and how a style is resolved into fonts, fills, borders
 * and number formats. The sheets are written as short pieces of XML, in which the position of an
 * entry is its index.
 */
import { expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import { testHost } from "../testing/runOperation.ts";
import { mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { cellFormatOf, completeCellXf, defaultCellFont, styleAt } from "./cellFormat.ts";

/**
 * The names tell which entry was used: index 0 is `First` and index 1 is `Default`.
 */
const fonts = `<fonts><font><name val="First"/></font><font><name val="Default"/></font></fonts>`;

test("a cell without an entry has the style of its row, or else of its column", async () => {
  // B1 has an entry without a style, so it gets 0 and not the 1 of its column. Row 3 lacks
  // `customFormat`, so its style 2 is ignored.
  const rows = `<row r="1"><c r="B1"/><c r="C1" s="3"/></row><row r="2" s="2" customFormat="1"/><row r="3" s="2"/>`;
  const { worksheet } = await openSheet(rows, {
    before: `<cols><col min="2" max="4" style="1"/></cols>`,
    styles: "<cellXfs><xf/><xf/><xf/><xf/></cellXfs>",
  });
  const styles = mapCells("A1:E3", ([, row, col]) => styleAt(worksheet[0]!, row, col));
  // A dot stands for style 0.
  expect(styles).toEqual([". . 3 1 .", "2 2 2 2 2", ". 1 1 1 ."]);
});

test("a part of a format applies unless its flag is false, which is ignored for number formats", async () => {
  const ids = `numFmtId="14" fontId="1" fillId="1" borderId="1"`;
  const styles = `${fonts}<fills><fill/><fill/></fills><borders><border/><border/></borders><cellXfs><xf/><xf ${ids}/><xf ${ids} applyNumberFormat="0" applyFont="0" applyFill="0" applyBorder="0"/></cellXfs>`;
  const model = await openSheet("", { styles });
  const { styleSheet } = model;
  // Style 2 turns its parts off, and there are no named styles here, so fill and border become 0.
  // Its font index stays 1, because that is read without looking at the flag. Style 99 doesn't
  // exist and resolves like style 0.
  expect([1, 2, 99].map((style) => cellFormatOf(styleSheet, style))).toMatchObject([
    { formatCode: "mm-dd-yy", fontId: 1, fillId: 1, borderId: 1 },
    { formatCode: "mm-dd-yy", fontId: 1, fillId: 0, borderId: 0 },
    { formatCode: "General", font: { name: "First" } },
  ]);
  const context = new InstructionContext(model, testHost);
  const complete = completeCellXf(context, 2);
  // The new entry states the resolved fill 0 itself, with the flag on.
  expect(context.model.styleSheet.cellXfs.xf[complete]).toMatchObject({ fillId: 0, applyFill: true, applyFont: true });
});

// `builtinId` 0 wins over the name `Normal`. With neither, the first font is used.
test.each([
  [`<cellStyle name="Normal" xfId="0"/><cellStyle name="Обычный" xfId="1" builtinId="0"/>`, "Default"],
  [`<cellStyle name="Normal" xfId="1"/>`, "Default"],
  [`<cellStyle name="Other" xfId="1"/>`, "First"],
])("with %s, the default font is %s", async (named, name) => {
  const styles = `${fonts}<cellStyleXfs><xf fontId="0"/><xf fontId="1"/></cellStyleXfs><cellStyles>${named}</cellStyles>`;
  // The fonts above have no size, so 10 comes from the fallback font.
  expect(defaultCellFont((await openSheet("", { styles })).styleSheet)).toEqual({ name, sz: 10 });
});
