/*
 * Pastes only values, formulas or styles within one sheet and checks what the target keeps. Each
 * test opens a sheet from XML fragments, edits it through the paste, then reads contents, styles
 * or shared strings from the resulting model.
 */
import { expect, test } from "vitest";
import { cellFormatAt, styleAt } from "../styles/cellFormat.ts";
import { at, cellAt, contentsOf, edit, mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { setCellValueWithType } from "../values/setCellValues.ts";
import { type PasteKind, pasteSpecial } from "./pasteSpecial.ts";

/**
 * Cells refer to these by position: style 0 has no number format, 1 and 2 do.
 */
const styles = `<cellXfs><xf/><xf numFmtId="9"/><xf numFmtId="14"/></cellXfs>`;
const rule = `<cfRule type="cellIs" operator="equal" priority="1"><formula>1</formula></cfRule>`;

test("the value of an invalid formula is pasted as its text", async () => {
  const model = edit(
    await openSheet(),
    (context) => setCellValueWithType(context, cellAt("A1"), { formula: "=1+" }),
    (context) => pasteSpecial(context, at("A1"), at("B1"), "values"),
  );
  expect(model.worksheet[0]!.sheetData.cell(0, 1)).toMatchObject({ t: "s", v: { v_: "0" } });
  expect([...model.sst.si]).toEqual(["=1+"]);
});

// The stored 7 isn't 3*2, so pasting 7 proves that the stored result is copied, not recalculated.
// C1 and D1 keep style 2, while the unformatted E1 takes style 1 from A1. Formulas shift with each
// copy: A1*2 from B1 becomes C1*2 in D1 and E1*2 in F1.
test.each<[PasteKind, string, string, string]>([
  ["values", "3 7 3 7", "2 2 1 .", "A1 C1"],
  ["formulas", "3 =C1*2 3 =E1*2", "2 2 1 .", "A1 C1"],
  ["styles", "0.5 5 6 .", "1 . 1 .", "A1 C1 E1"],
])("only the %s are pasted and repeated", async (kind, contents, formats, conditioned) => {
  const cells = [`s="1"><v>3</v>`, `><f>A1*2</f><v>7</v>`, `s="2"><v>0.5</v>`, `s="2"><v>5</v>`, `><v>6</v>`];
  const sheet = await openSheet(`<row>${cells.map((cell) => `<c ${cell}</c>`).join("")}</row>`, {
    styles,
    after: `<conditionalFormatting sqref="A1 C1">${rule}</conditionalFormatting>`,
  });
  const model = edit(sheet, (context) => pasteSpecial(context, at("A1:B1"), at("C1:F1"), kind));
  expect([
    ...contentsOf(model, "C1:F1"),
    ...mapCells("C1:F1", ([, row, col]) => styleAt(model.worksheet[0]!, row, col)),
    model.worksheet[0]!.conditionalFormatting[0]!.sqref?.join(" "),
  ]).toEqual([contents, formats, conditioned]);
});

// The line break ends the first rich text run, so it is only found if the runs are read as one
// text. The third cell has no break and stays unwrapped.
test("text with several lines is wrapped when its value is pasted, even if it is rich text", async () => {
  const rich = "<r><t>12\n</t></r><r><rPr><b/></rPr><t>13</t></r>";
  const texts = ["<t>12\n13</t>", rich, "<t>12</t>"].map((is) => `<c t="inlineStr"><is>${is}</is></c>`);
  const model = edit(await openSheet(`<row>${texts.join("")}</row>`), (context) =>
    pasteSpecial(context, at("A1:C1"), at("A2:C2"), "values"),
  );
  expect(mapCells("A2:C2", (cell) => cellFormatAt(model, cell).alignment.wrapText)).toEqual(["true true ."]);
});
