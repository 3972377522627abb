/*
 * Checks that cells held in `KeptCells` can still be pasted after the workbook has changed, or
 * into a different workbook. Most tests paste twice: once from the kept cells, and once directly
 * while the originals still exist. Both results must show the same. `describe` makes them
 * comparable by resolving indexes of styles and persons, since these may differ between the two
 * models. For another workbook, `pasteElsewhere` adds a round trip through the packed form.
 */
import { rangeOf, toA1Text } from "@zorvy/ranges";
import { runToEnd } from "@zorvy/utils";
import { packModel, type SpreadsheetModel, unpackWorkbook } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { readComments } from "../comments/commentsInRange.ts";
import { setNote } from "../comments/setNote.ts";
import { addCommentFromAuthor } from "../comments/threadedComments.ts";
import { addConditionalFormatting } from "../conditionalFormats/conditionalFormats.ts";
import { InstructionContext } from "../context/InstructionContext.ts";
import { setFont } from "../formats/setFont.ts";
import { setHyperlink } from "../links/hyperlinks.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { deleteSheet } from "../sheets/sheets.ts";
import { deleteRows } from "../shifts/shiftCells.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { at, cellAt, edit, openSheet } from "../testing/sheetFixtures.ts";
import { saveValidation } from "../validations/saveValidation.ts";
import { validationsOf } from "../validations/validationIndexOf.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";
import { detachCells } from "./detachCells.ts";
import { KeptCells } from "./KeptCells.ts";

type Operation = (context: InstructionContext) => unknown;

const write =
  (value: string): Operation =>
  (context) =>
    setCellValues(context, [{ path: cellAt("A2"), value }]);
/**
 * The formula is written for B2, the first cell of the range. Its relative reference has to move
 * along when the rule is pasted, while $D$1 has to stay.
 */
const addRule =
  (font: object): Operation =>
  (context) =>
    addConditionalFormatting(context, 0, {
      ranges: [rangeOf(at("B2:B3"))],
      rule: { type: "expression", formulaList: [{ v_: "B2>$D$1" }], dxf: { font } },
    });

/**
 * Gives A2:B3 one example of each thing that `describe` reads back: a value, a font, a merge, a
 * note, a threaded comment, a link, a validation and a conditional format.
 */
const BELONGINGS: readonly Operation[] = [
  write("own"),
  (context) => setFont(context, [at("A2")], { b: true }),
  (context) => mergeSelections(context, 0, [rangeOf(at("A2:A3"))]),
  (context) => setNote(context, cellAt("B2"), "Why?"),
  (context) => addCommentFromAuthor(context, cellAt("B3"), "So."),
  (context) => setHyperlink(context, at("A2"), { location: "B!A1", tooltip: "There" }),
  (context) => saveValidation(context, { id: "", sheetIndex: 0, paths: [at("B2")], type: "list", value: ["1", "2"] }),
  addRule({ b: true }),
];

/** Returns everything that a sheet shows in A5:B6, with resolved formats and names in place of indexes. */
function describe(model: SpreadsheetModel, sheet: number) {
  const worksheet = model.worksheet[sheet]!;
  const { hyperlinks, conditionalFormatting } = worksheet;
  // Rows and columns count from 0, so rows 4 to 5 and columns 0 to 1 are A5:B6, where the tests
  // paste A2:B3.
  const comments = readComments(new InstructionContext(model, testHost), [sheet, 4, 0, 5, 1]);
  return {
    cells: [4, 5].flatMap((row) => [0, 1].map((col) => testHost.displayedText(model, [sheet, row, col]))),
    isBold: cellFormatAt(model, [sheet, 4, 0]).font.b,
    merges: mergeIndexOf(worksheet)
      .search([4, 0, 5, 1])
      .map(({ range }) => toA1Text(range)),
    comments: comments.map(({ cell, note, thread }) => [
      cell.slice(1),
      note?.node.text?.t?.v_,
      thread?.root.text?.v_,
      model.persons.person.find(({ id }) => id === thread?.root.personId)?.displayName,
    ]),
    links: hyperlinks.hyperlink.map(({ ref, location, tooltip }) => [ref, location, tooltip]),
    validations: validationsOf(worksheet).map(({ ranges, node }) => [ranges, node.formula1]),
    rules: conditionalFormatting.map(({ sqref, ruleList: [rule] }) => [
      sqref,
      rule!.formulaList[0]!.v_,
      model.styleSheet.dxfs.dxf[rule!.dxfId!]?.font?.b,
    ]),
  };
}

test.each([
  ["their own", 0],
  ["another", 1],
])(
  "pasted on %s sheet, formulas read the same cells as if they had been moved before their row was deleted",
  async (_, to) => {
    // The references cover cells below the deleted row, the moved cells themselves, whole rows and
    // columns, another sheet, a defined name and a range that spans the deleted row.
    const texts = ["SUM(D6:D9)+E4", "A3*$B$3+$C$1", "SUM(D:D,1:2)", "B!A3+Data!E9+Rate", "SUM(A1:E9)"];
    const cells = texts.map((text) => `<c><f>${text}</f></c>`).join("");
    const fixture = {
      sheets: { B: "<sheetData/>" },
      workbook: `<definedNames><definedName name="Rate">B!$A$1</definedName></definedNames>`,
    };
    const start = await openSheet(`<row r="3">${cells}</row><row r="9"><c><v>1</v></c></row>`, fixture);
    const [from, place] = [at("A3:E3"), [to, 19, 0, 19, 0]] as const;
    const cut = (context: InstructionContext) => buildClipboardRange(context, from, place, { cut: true });
    const remove = (context: InstructionContext) => deleteRows(context, 0, 2);
    // Has to be created from the workbook as it was before the deletion, because row 3 no longer
    // exists afterwards.
    const kept = new KeptCells(start, [from], "here");
    const { cmd, model } = runOperation(start, remove)!;
    // Gets the model from before the command, in which the positions named by its steps are still
    // valid.
    kept.note(start, cmd);
    // The expected result moves the cells to row index 19 and then deletes row index 2. On the
    // same sheet this shifts them up to 18. On the other sheet they stay at 19.
    const down = to === 0 ? 18 : 19;
    const pasted = edit(model, (context) =>
      kept.paste(context, (context, [path], adjustFormula) =>
        buildClipboardRange(context, path!, [to, down, 0, down, 0], {}, adjustFormula),
      ),
    );
    const formulasIn = ({ worksheet }: SpreadsheetModel) =>
      texts.map((_, col) => worksheet[to]!.sheetData.formulaAt(down, col)?.v_);
    // Here the cells are cut and pasted first and the row is deleted afterwards, so ordinary
    // reference updates produce the expected formulas.
    expect(formulasIn(pasted)).toEqual(formulasIn(edit(start, cut, remove)));
  },
);

// In the last case the belongings were never added to the current workbook. Another text, font and
// rule were added instead, so an index taken over unchanged from the former workbook could point
// to the wrong entry.
test.each<[string, readonly Operation[], readonly Operation[]]>([
  ["their rows are deleted", BELONGINGS, [(context) => deleteRows(context, 0, 1, 2)]],
  ["their sheet is deleted", BELONGINGS, [(context) => deleteSheet(context, 0)]],
  [
    "everything is undone and other entries have their indexes",
    [],
    [write("other"), (context) => setFont(context, [at("A2")], { i: true }), addRule({ i: true })],
  ],
])("kept cells are pasted with everything that belongs to them after %s", async (_, kept, since) => {
  const start = await openSheet(`<row r="2"><c r="B2"><v>1</v></c></row><row r="3"><c r="B3"><v>2</v></c></row>`, {
    sheets: { B: "<sheetData/>" },
  });
  const former = edit(start, ...BELONGINGS);
  // The expected result: an ordinary paste from A2:B3 to A5 of the second sheet while the source
  // cells still exist.
  const whole = edit(former, (context) => buildClipboardRange(context, at("A2:B3"), [1, 4, 0, 4, 0]));
  const now = edit(edit(start, ...kept), ...since);
  // The last sheet is the target. Its index is normally 1, but 0 once the first sheet is deleted.
  const sheet = now.worksheet.length - 1;
  const cells = new KeptCells(former, [at("A2:B3")]);
  const pasted = runOperation(now, (context) =>
    cells.paste(context, (context, [path]) => buildClipboardRange(context, path!, [sheet, 4, 0, 4, 0])),
  )!;
  expect(describe(pasted.model, sheet)).toEqual(describe(whole, 1));
  // Pasting must not leave an additional sheet behind.
  expect(pasted.model.worksheet).toHaveLength(now.worksheet.length);
});

/** Pastes cells of the first sheet into A5 of another workbook. They are serialized in between. */
async function pasteElsewhere(former: SpreadsheetModel, range: string, isCut = false) {
  const { model, isIncomplete } = detachCells(former, [at(range)], testHost, { isCut });
  // Packing and unpacking shows that the detached model holds everything the paste needs, without
  // relying on objects shared with the former workbook.
  const detached = runToEnd(unpackWorkbook(runToEnd(packModel(model)))).model;
  // The target has its own default font and its own first shared string, so entries with the same
  // index mean different things in the two workbooks.
  const other = await openSheet("", {
    styles: `<fonts><font><sz val="8"/><name val="Other"/></font></fonts><cellXfs><xf/></cellXfs>`,
    strings: ["other"],
  });
  const pasted = runOperation(other, (context) =>
    new KeptCells(detached, [at(range)], isCut ? "elsewhere" : undefined).paste(
      context,
      (context, [path], adjustFormula) => buildClipboardRange(context, path!, at("A5"), {}, adjustFormula),
    ),
  )!;
  return { model: pasted.model, isIncomplete };
}

test("cells are pasted into another workbook with everything that belongs to them", async () => {
  const start = await openSheet(`<row r="2"><c r="B2"><v>1</v></c></row><row r="3"><c r="B3"><v>2</v></c></row>`, {
    sheets: { B: "<sheetData/>" },
  });
  const former = edit(start, ...BELONGINGS);
  const whole = edit(former, (context) => buildClipboardRange(context, at("A2:B3"), [1, 4, 0, 4, 0]));
  const { model, isIncomplete } = await pasteElsewhere(former, "A2:B3");
  expect(describe(model, 0)).toEqual(describe(whole, 1));
  // B2 was given no font of its own. It must still keep the font name of its former workbook
  // instead of taking on the target's default, "Other".
  expect(cellFormatAt(model, cellAt("B5")).font.name).toBe(cellFormatAt(former, cellAt("B2")).font.name);
  expect(isIncomplete).toBe(false);
});

test.each([
  ["its values if it reads them from cells that weren't copied", "B!$A$1:$A$2", `"1,2"`, false],
  ["no rule if these are too many", "B!$A$1:$A$300", undefined, true],
])("a drop-down list in another workbook has %s", async (_, source, formula, isLeftOut) => {
  // The source ending in "2" gets two rows, the other one 300. The cells count up from 1, so the
  // short list becomes "1,2", while the long one would need 1,091 characters with its commas.
  const rows = Array.from(
    { length: source.endsWith("2") ? 2 : 300 },
    (_, row) => `<row><c><v>${row + 1}</v></c></row>`,
  );
  const former = await openSheet("<row><c><v>1</v></c></row>", {
    after: `<dataValidations><dataValidation type="list" sqref="A1"><formula1>${source}</formula1></dataValidation></dataValidations>`,
    sheets: { B: `<sheetData>${rows.join("")}</sheetData>` },
  });
  const { model, isIncomplete } = await pasteElsewhere(former, "A1");
  // A rule that is left out must also be reported through `isIncomplete`, while a list turned into
  // its values counts as complete.
  expect([validationsOf(model.worksheet[0]!)[0]?.node.formula1?.v_, isIncomplete]).toEqual([formula, isLeftOut]);
});

test("cells that are moved to another workbook still refer to each other, and other references are replaced by their values", async () => {
  // The numbers are the stored results: 3*3 is 9 and 2+3 is 5. Sheet B is empty, so the 7 can only
  // come from the stored value and not from a new calculation.
  const formulas = [
    ["A2*$A$2", 9],
    ["SUM(A1:A2)", 5],
    ["B!A1", 7],
  ] as const;
  const cells = formulas.map(([text, value]) => `<c><f>${text}</f><v>${value}</v></c>`).join("");
  const former = await openSheet(`<row r="1"><c><v>2</v></c></row><row r="2"><c><v>3</v></c>${cells}</row>`, {
    sheets: { B: "<sheetData/>" },
  });
  // Only row 2 is moved. A2 goes along with the formulas, but A1 and sheet B stay behind.
  const { model } = await pasteElsewhere(former, "A2:D2", true);
  const { sheetData } = model.worksheet[0]!;
  // Both the relative and the absolute reference follow A2 to A5, since the cells are moved and
  // not copied.
  expect(sheetData.formulaAt(4, 1)?.v_).toBe("A5*$A$5");
  // C5 and D5 read cells that weren't moved, so they must hold plain numbers and no formula.
  expect([2, 3].map((col) => [sheetData.formulaAt(4, col), sheetData.numberAt(4, col)])).toEqual([
    [undefined, 5],
    [undefined, 7],
  ]);
});
