/*
 * Runs the font, fill, number format and alignment setters on small sheets and checks the
 * resulting formats, style records and shared strings. The tests cover what a change must leave
 * alone: other properties of the format, cells outside the paths, and the whole workbook if
 * nothing differs.
 */
import { savedPartTexts } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { runOperation } from "../testing/runOperation.ts";
import { at, cellAt, edit, openSheet } from "../testing/sheetFixtures.ts";
import { type AlignmentChange, setAlignment } from "./setAlignment.ts";
import { setFill } from "./setFill.ts";
import { setFont } from "./setFont.ts";
import { setNumberFormat } from "./setNumberFormat.ts";

/**
 * Style 0 is plain. Style 1 is italic, unlocked, indented and wrapped, and its number format 9 is
 * the built-in `0%`.
 */
const styles = `<fonts><font><sz val="11"/><name val="Body"/><family val="2"/><scheme val="minor"/></font><font><i/></font></fonts>
  <cellXfs><xf/><xf fontId="1" numFmtId="9"><alignment indent="2" wrapText="1"/><protection locked="0"/></xf></cellXfs>`;
const ROW = `<row><c t="s"><v>0</v></c><c s="1"><v>1</v></c></row>`;

test("a change keeps the rest of a cell's format, and adds a single record for all cells that share it", async () => {
  const paths = [at("A1:J100")];
  const model = edit(
    await openSheet(ROW, { styles, strings: ["a"] }),
    (context) => setFont(context, paths, { b: true, name: "Tinos" }),
    (context) => setFill(context, paths, { rgb: "FFFF0000" }),
    (context) => setNumberFormat(context, [at("A:A")], "0.000"),
  );
  const [plain, own] = [cellFormatAt(model, cellAt("A1")), cellFormatAt(model, cellAt("B1"))];
  expect([plain.font, own.font]).toEqual([
    { b: true, sz: 11, name: "Tinos" },
    { b: true, i: true, name: "Tinos" },
  ]);
  // Only column A gets the new number format, so B1 keeps its percentage along with its indent.
  expect([plain.formatCode, own.formatCode, own.alignment.indent]).toEqual(["0.000", "0%", 2]);
  expect(own.fill.patternFill).toMatchObject({ patternType: "solid", fgColor: { rgb: "FFFF0000" } });
  // Replaced records stay in the list: 2 at the start, 2 more for the font, 2 for the fill, and 2
  // for the number format, as column A has filled cells down to row 100 and plain ones below.
  expect(model.styleSheet.cellXfs.xf).toHaveLength(8);
  expect(savedPartTexts(model)["xl/styles.xml"]).toMatch(
    /applyFill="(1|true)"[^>]*><alignment[^>]*\/><protection locked=/,
  );
});

test("applying the existing format isn't an edit", async () => {
  const model = await openSheet(ROW, { styles, strings: ["a"] });
  const applied = runOperation(model, (context) => {
    // Neither font is bold, and removing a property that isn't there leaves the node as it was.
    setFont(context, [at("A:C")], { b: false });
    setAlignment(context, [at("1:2")], { horizontal: false });
    setNumberFormat(context, [at("B1")], "0%");
  });
  expect(applied).toBeUndefined();
});

test("changing the font also changes rich text, but only in the given cells", async () => {
  // The first run has no properties of its own, so a font change must not give it any.
  const runs = `<r><t>a</t></r><r><rPr><i/><rFont val="Old"/></rPr><t>b</t></r>`;
  const before = await openSheet(
    `<row><c t="s"><v>0</v></c><c t="inlineStr"><is>${runs}</is></c><c t="s"><v>0</v></c></row>`,
    {
      strings: [`<si>${runs}</si>`],
    },
  );
  const { sst, worksheet } = edit(before, (context) => setFont(context, [at("A1:B1")], { i: false, name: "New" }));
  // A1 and the inline text of B1 end up equal and share the one added string 1. C1 is outside the
  // range and still points to string 0.
  expect([0, 1, 2].map((col) => worksheet[0]!.sheetData.numberAt(0, col))).toEqual([1, 1, 0]);
  const text = sst.si.at(1);
  expect(text).toMatchObject({ r: [{ t: { v_: "a" } }, { t: { v_: "b" } }] });
  // The name of a run's font is stored as `rFont`, not as `name` like that of a cell.
  expect(typeof text === "object" && text.r.map(({ rPr }) => rPr)).toEqual([undefined, { rFont: "New" }]);
});

test.each<[AlignmentChange, object]>([
  [{ horizontal: "center" }, { horizontal: "center", wrapText: true }],
  [{ clipText: true }, { indent: 2, clipText: true }],
  [
    { indent: 0, vertical: "top" },
    { vertical: "top", wrapText: true },
  ],
])("%j on indented and wrapped text results in %j", async (change, alignment) => {
  const model = edit(await openSheet(ROW, { styles }), (context) => setAlignment(context, [at("B1")], change));
  expect(cellFormatAt(model, cellAt("B1")).alignment).toEqual(alignment);
});
