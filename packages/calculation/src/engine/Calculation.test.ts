/*
 * Checks the results that the calculation engine leaves in small workbooks after edits.
 * `EditedWorkbook` applies the edits: `set` writes values and formulas by address, `edit` performs
 * sheet operations, and `values` returns the results as text, or `undefined` where there is none.
 * Steps within a test build on each other, so an expectation depends on the edits before it.
 * Sheets, rows and columns in operations and paths count from 0: [0, 2, 0] is A3 of the first
 * sheet. One test also drives `Calculation` directly, to edit the workbook before its formulas are
 * read.
 */
import {
  buildClipboardRange,
  deleteRows,
  deleteSheet,
  InstructionContext,
  insertColumns,
  insertRows,
  mergeSelections,
  removeDefinedName,
  renameSheet,
  setCellValues,
  writeCellText,
} from "@zorvy/sheet-operations";
import { testHost } from "@zorvy/sheet-operations/testing";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { EditedWorkbook } from "../testing/EditedWorkbook.ts";
import { Calculation } from "./Calculation.ts";

/**
 * The argument is the XML of the sheet, so a test can start with formulas and stored results as a
 * file would contain them.
 */
const openEmpty = async (sheet = "") => new EditedWorkbook(await openWorkbook({ sheets: { Sheet1: sheet } }));

it("a change recalculates only the formulas that depend on it, in whatever order they are", async () => {
  const book = await openEmpty();
  // A2 and A3 refer to cells further down, so they can't be calculated from top to bottom: A4 is
  // 1, then A3 is 2 and A2 is 3. C1 is an array that fills C1:C3, so C3 repeats A4.
  book.set({ A1: 1, A2: "=A3+1", A3: "=A4*2", A4: "=A1", B1: "=A2", C1: "=A2:A4*1" });
  expect(book.values("A2", "A3", "A4", "B1", "C3")).toEqual(["3", "2", "1", "3", "1"]);
  book.set({ A1: 5 });
  expect(book.values("A2", "A3", "A4", "B1")).toEqual(["11", "10", "5", "11"]);
  book.set({ A3: "=1/0" });
  expect(book.values("A2", "B1")).toEqual(["#DIV/0!", "#DIV/0!"]);
  // An empty A3 counts as 0, so A2 becomes 0+1 and the error disappears from B1 too.
  book.set({ A3: null });
  expect(book.values("A2", "B1")).toEqual(["1", "1"]);
});

// Only A1 contains the text `C1*2`; A2 and A3 just refer to it by `si`. The inserted column moves
// the values from C to D, so the one stored text must change for three cells.
it("all cells of a shared formula are recalculated if an insertion changes its text, which only the first cell has", async () => {
  const rows = [1, 2, 3].map((value) => {
    const f = value === 1 ? `<f t="shared" si="0" ref="A1:A3">C1*2</f>` : `<f t="shared" si="0"/>`;
    return `<row><c>${f}<v>${value * 2}</v></c><c/><c><v>${value}</v></c></row>`;
  });
  const book = await openEmpty(`<sheetData>${rows.join("")}</sheetData>`);
  const { rollback } = book.edit((context) => insertColumns(context, 0, 1))!;
  expect(book.values("A1", "A2", "A3")).toEqual(["2", "4", "6"]);
  book.set({ D3: 5 });
  expect(book.values("A3")).toEqual(["10"]);
  // D3 gets its old value back before the column is removed. The rollback then moves 3 to C3, and
  // A3 is 6 again.
  book.set({ D3: 3 }).apply(rollback);
  expect(book.values("A1", "A2", "A3")).toEqual(["2", "4", "6"]);
});

it("the cells of a cycle are reported, and recalculated when the cycle is broken", async () => {
  const book = await openEmpty();
  // While D1 is true, A1 needs B1, B1 needs C1, and C1 needs A1. E1 reads the cycle without
  // belonging to it, so `IFERROR` can turn the error into 0.
  book.set({ A1: "=B1", B1: "=C1+1", C1: "=IF(D1,A1,7)", D1: true, E1: "=IFERROR(A1,0)" });
  expect(book.values("A1", "B1", "C1", "E1")).toEqual(["#REF!", "#REF!", "#REF!", "0"]);
  // The error type distinguishes a cycle from an ordinary invalid reference, which has the same
  // text.
  expect(book.model.worksheet[0]!.sheetData.cell(0, 0)!.errorType).toBe("has-cycle-ref");
  // `IF` now takes the other branch and doesn't read A1: C1 is 7, B1 is 8, and A1 and E1 follow.
  book.set({ D1: false });
  expect(book.values("A1", "B1", "C1", "E1")).toEqual(["8", "8", "7", "8"]);
});

it("arrays grow and shrink, and spill when the cells that block them are cleared", async () => {
  const book = await openEmpty();
  book.set({
    A1: 2,
    B1: "=MAKEARRAY(A1,1,LAMBDA(r,c,r*10))",
    C1: "=B3",
    D1: "=REDUCE(0,B1:B9,LAMBDA(a,b,a+b))",
    E1: "=B1#",
  });
  // Two rows are filled, 10 and 20, so their sum is 30. C1 reads the empty B3 as 0, and `B1#`
  // repeats the array in E1:E2.
  expect(book.values("B1", "B2", "B3", "C1", "D1", "E2")).toEqual(["10", "20", undefined, "0", "30", "20"]);
  // The array now reaches B3 and B4. C1 and D1 must notice this although nobody has written to
  // these cells.
  book.set({ A1: 4 });
  expect(book.values("B4", "C1", "D1", "E4")).toEqual(["40", "30", "100", "40"]);
  book.set({ A1: 1 });
  expect(book.values("B2", "C1", "D1", "E2")).toEqual([undefined, "0", "10", undefined]);
  // B3 blocks the range B1:B3. The array then fills nothing beyond B1, so B2 is empty, and C1
  // reads the typed "x".
  book.set({ A1: 3, B3: "x" });
  expect(book.values("B1", "B2", "B3", "C1")).toEqual(["#SPILL!", undefined, "x", "x"]);
  // The blocked formula follows the range that it wants to fill, so clearing B3 is enough to
  // calculate it again.
  book.set({ B3: null });
  expect(book.values("B1", "B2", "B3", "C1")).toEqual(["10", "20", "30", "30"]);
  // Plain values replace the formula and its array. Changing A1 afterwards must not clear B2 and
  // B3, which no longer belong to an array.
  book.set({ B1: 10, B2: 20, B3: 30 }).set({ A1: 1 });
  expect(book.values("B1", "B2", "B3", "C1")).toEqual(["10", "20", "30", "30"]);
  // A1 is still 1 here, so the restored formula fills just its own cell and the merge below it
  // meets no array.
  book.set({ B1: "=MAKEARRAY(A1,1,LAMBDA(r,c,r*10))", B2: null, B3: null });
  // Merges B2:C2. Both cells are empty, but a merged area within B1:B3 prevents spilling as well.
  book.edit((context) => mergeSelections(context, 0, [[1, 1, 1, 2]]));
  book.set({ A1: 3 });
  expect(book.values("B1", "B3")).toEqual(["#SPILL!", undefined]);
});

// The flag depends on the form of the formula and not on the size of its result: `SWITCH` returns
// the single value 7 but contains a range as a possible result, so it is stored as an array.
// `SUMPRODUCT` calculates with arrays by itself and doesn't need this.
it.each([
  ["=ROW(A1:A3)", "1", true],
  ["=SUM(COLUMN(A1:E1))", "15", true],
  ['=SUM(MID("12345",ROW(1:5),1)*1)', "15", true],
  ["=REDUCE(0,F1:F2,LAMBDA(a,b,a+b))", "0", true],
  ["=IF(F1,2,F1:F2)", "0", true],
  ["=SWITCH(F1,1,F1:F2,7)", "7", true],
  ["=SUMPRODUCT(ROW(1:5)*1)", "15", false],
  ["=ROW(A1)+COLUMN()", "2", false],
  ["=IF(SUM(F1:F2),1,2)", "2", false],
])(
  "the typed formula %s, which returns %s, is stored as an array formula if other programs would calculate it differently: %s",
  async (formula, value, isArray) => {
    const book = await openEmpty();
    book.set({ A1: formula });
    expect(book.values("A1")).toEqual([value]);
    expect(book.model.worksheet[0]!.sheetData.formulaAt(0, 0)?.t === "array").toBe(isArray);
  },
);

it("formulas follow moved cells, including those that they determine only during calculation", async () => {
  const book = await openEmpty();
  book.set({ A1: 1, A2: 2, A3: "=OFFSET(A1,1,0)", A4: '=INDIRECT("A"&2)', A5: "=A2" });
  book.set({ A2: 9 });
  expect(book.values("A3", "A4", "A5")).toEqual(["9", "9", "9"]);
  // Inserts an empty row 2, so the 9 moves to A3 and the formulas to A4:A6. `OFFSET` from A1 and
  // the text "A2" still lead to row 2 and give 0, while the direct reference becomes A3 and keeps
  // 9.
  book.edit((context) => insertRows(context, 0, 1, 1));
  expect(book.values("A3", "A4", "A5", "A6")).toEqual(["9", "0", "0", "9"]);
  // The formulas in A4 and A5 must react to A2, which they found by calculating and not by a
  // written reference.
  book.set({ A2: 4 });
  expect(book.values("A4", "A5", "A6")).toEqual(["4", "4", "9"]);
  // Deletes row 3 with the 9. The direct reference loses its cell, but the other two still find
  // the 4 in A2.
  book.edit((context) => deleteRows(context, 0, 2, 2));
  expect(book.values("A3", "A4", "A5")).toEqual(["4", "4", "#REF!"]);
});

it("a formula includes rows that are typed at the end of a table, and above the total of a data region", async () => {
  const content = `<table id="1" displayName="Costs" ref="A1:A2"><tableColumns><tableColumn id="1" name="Sum"/></tableColumns></table>`;
  const book = new EditedWorkbook(
    await openWorkbook({
      strings: ["Sum"],
      sheets: {
        Sheet1: `<sheetData><row><c t="s"><v>0</v></c></row></sheetData><tableParts><tablePart r:id="rId1"/></tableParts>`,
      },
      workbook: "<definedNames><definedName name='Total'>SUM(Costs[Sum])</definedName></definedNames>",
      parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
    }),
  );
  book.set({ A2: 1, B1: "=Total", C1: 1, C2: 2, C3: "=SUM(C1:C2)", D1: "=C3" });
  // A3 is directly below the table, so the table grows and "Total" becomes 1+5.
  book.edit((context) => writeCellText(context, [0, 2, 0], "5"));
  // The new row 3 pushes the sum down to C4. The 4 typed into C3 is then directly above it and is
  // included: 1+2+4 is 7.
  book.edit((context) => insertRows(context, 0, 2));
  book.set({ C3: 4 });
  expect(book.values("B1", "C4", "D1")).toEqual(["6", "7", "7"]);
});

it("the name of a table alone refers to its data, unless a defined name has the same name", async () => {
  const content = `<table id="1" displayName="Costs" ref="A1:B3"><tableColumns><tableColumn id="1" name="a"/><tableColumn id="2" name="b"/>
    </tableColumns></table>`;
  const book = new EditedWorkbook(
    await openWorkbook({
      sheets: { Sheet1: "", Data: "<tableParts><tablePart r:id='rId1'/></tableParts>" },
      workbook: "<definedNames><definedName name='Both'>costs</definedName></definedNames>",
      parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet2.xml", id: "rId1" } },
    }),
  );
  // Writes to A2 of the sheet "Data". The first row of the table is its header, so its data is
  // A2:B3 and `ROWS` returns 2.
  book.edit((context) => writeCellText(context, [1, 1, 0], "5"));
  book.set({ A1: "=SUM(Costs)", A2: "=ROWS(COSTS)", A3: "=COUNTA(Both)", A4: '=SUM(INDIRECT("costs"))' });
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["5", "2", "1", "5"]);
  // B4 is directly below the table and extends its data to A2:B4: the sum is 5+7, with three rows
  // and two filled cells.
  book.edit((context) => writeCellText(context, [1, 3, 1], "7"));
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["12", "3", "2", "12"]);
  // The new name hides the table of the same name, also for "Both" and `INDIRECT`, so the formulas
  // see the single cell A2.
  book.edit((context) =>
    context.append(["workbook", "definedNames", "definedName"], { name: "costs", v_: "Data!$A$2" }),
  );
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["5", "1", "1", "5"]);
  book.edit((context) => removeDefinedName(context, { name: "costs" }));
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["12", "3", "2", "12"]);
  book.edit((context) => deleteSheet(context, 1));
  // `COUNTA` counts an error as a value, so A3 returns 1 while the others fail.
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["#REF!", "#REF!", "1", "#REF!"]);
});

it("all formulas that an insertion has moved are recalculated, however many they are", async () => {
  const rows = Array.from({ length: 50_001 }, (_, row) => {
    // The stored results are correct before the insertion: row 1 has 0+1, and the value grows by 2
    // per row.
    return `<row><c><v>${row}</v></c><c><f>A${row + 1}+ROW()</f><v>${2 * row + 1}</v></c></row>`;
  });
  const book = await openEmpty(`<sheetData>${rows.join("")}</sheetData>`);
  book.set({ C1: "=SUM(B9:B10)" });
  book.edit((context) => insertRows(context, 0, 0, 0));
  // Inserting a row at the top changes `ROW()` in the moved formulas though their inputs keep
  // their values: B10 is now 8+10, B11 is 9+11, and C2 adds them up to 38.
  expect(book.values("B1", "B2", "B10", "B50002", "C2")).toEqual([undefined, "2", "18", "100002", "38"]);
  book.set({ A10: 0 });
  expect(book.values("B10", "C2")).toEqual(["10", "30"]);
});

it("a formula with unsupported functions keeps its result as long as the cells that it reads are unchanged", async () => {
  // The stored results 7, 4 and 5 can't be derived here, because `MACRO` isn't supported. C1 is an
  // ordinary formula that depends on one of them.
  const row = `<row r="1"><c r="A1"><f>MACRO(B1:B2)</f><v>7</v></c><c r="B1"><v>1</v></c><c r="C1"><f>A1+1</f><v>8</v></c>
    <c r="D1"><f t="array" ref="D1:D2">MACRO(B1)</f><v>4</v></c></row><row r="2"><c r="D2"><v>5</v></c></row>`;
  const book = await openEmpty(`<sheetData>${row}</sheetData>`);
  // The insertion moves the formulas and their inputs but changes no input value, so the stored
  // results remain valid and the file needs no complete recalculation.
  book.edit((context) => insertRows(context, 0, 0, 0));
  expect(book.values("A2", "C2", "D2", "D3")).toEqual(["7", "8", "4", "5"]);
  expect(book.model.workbook.calcPr?.fullCalcOnLoad).toBeUndefined();
  book.set({ B2: 2 });
  expect(book.values("A2", "C2", "D2", "D3")).toEqual(["#NAME?", "#NAME?", "#NAME?", "#NAME?"]);
  const { workbook, worksheet } = book.model;
  // The formula is marked, and so is the workbook, so that a program that knows the function
  // calculates it when it opens the file.
  expect([workbook.calcPr, worksheet[0]!.sheetData.formulaAt(1, 0)]).toMatchObject([
    { fullCalcOnLoad: true },
    { v_: "MACRO(B2:B3)", ca: true },
  ]);
  // B2 has its former value again, so the remembered results for these inputs return, including
  // both cells of the array.
  book.set({ B2: 1 });
  expect(book.values("A2", "C2", "D2", "D3")).toEqual(["7", "8", "4", "5"]);
  // B3 belongs to the range that A2 reads but not to that of D2, so D2 keeps its 4. E1 is new and
  // has no former result to keep.
  book.set({ B3: 1, E1: "=MACRO(B3)" });
  expect(book.values("A2", "D2", "E1")).toEqual(["#NAME?", "4", "#NAME?"]);
});

it("copies of an ordinary formula in an old file use one cell of each range, like the original", async () => {
  const rows = [1, 2, 3, 4].map(
    (row) => `<row><c><v>${row}</v></c>${row > 1 ? "" : "<c><f>$A:$A*2</f><v>2</v></c>"}</row>`,
  );
  const book = await openEmpty(`<sheetData>${rows.join("")}</sheetData>`);
  // Copies B1 to B2:B3. The formula reads the whole column A but takes the cell of its own row, so
  // B3 is 3*2 and B4 stays empty.
  book.edit((context) => buildClipboardRange(context, [0, 0, 1, 0, 1], [0, 1, 1, 2, 1]));
  // A typed formula behaves differently: it is an array and fills D2 with 2*3.
  book.set({ D1: "=A1:A2*3" });
  expect(book.values("B1", "B2", "B3", "B4", "D2")).toEqual(["2", "4", "6", undefined, "6"]);
});

it("a data table is marked as outdated if its inputs have changed", async () => {
  const table = `<row r="1"><c r="A1"><v>3</v></c><c r="B1"><f>A1*2</f><v>6</v></c></row><row r="2"><c r="A2"><v>4</v></c>
    <c r="B2"><f t="dataTable" ref="B2:B3" dt2D="0" dtr="0" r1="A1"/><v>8</v></c></row><row r="3"><c r="B3"><v>0</v></c></row>`;
  const book = await openEmpty(`<sheetData>${table}</sheetData>`);
  // `ca` is the mark for an outdated formula. The value is read along with it, as it must stay the
  // same.
  const seen = () => [book.model.worksheet[0]!.sheetData.formulaAt(1, 1)!.ca, ...book.values("B2")];
  // C1 is no input of the data table, so no mark is set.
  book.set({ C1: 1 });
  expect(seen()).toEqual([undefined, "8"]);
  // A2 is an input value beside the table. The result can't be calculated here, so 8 stays and is
  // marked.
  book.set({ A2: 5 });
  expect(seen()).toEqual([true, "8"]);
});

it("stored responses of external functions are kept, and a new call without one returns the reason", async () => {
  const row = `<row><c t="str"><f>ELVANIPRO("Sum up",B1)</f><v>one</v></c><c><v>1</v></c>
    <c r="D1"><f>SUM(IMPORTRANGE("a","A1"),B1)</f><v>7</v></c></row>`;
  const book = await openEmpty(`<sheetData>${row}</sheetData>`);
  // Changing B1 affects the inputs of A1 and D1, but their stored responses stay. The formulas in
  // column C have no stored response, and column E shows that `#N/A` can be handled like an
  // ordinary error.
  book.set({
    B1: 2,
    C1: '=AI("Sum up",B1)',
    C2: '=IMPORTRANGE("a","A1")',
    C3: '=LEN(IMPORTRANGE("a","A1"))',
    E1: "=IFNA(C1,0)",
    E2: "=ISNA(C2)",
  });
  expect(book.values("A1", "D1", "C1", "C2", "C3")).toEqual(["one", "7", "#N/A", "#N/A", "#VALUE!"]);
  expect(book.values("E1", "E2")).toEqual(["0", "1"]);
  // The same `#N/A` has different reasons in C1 and C2. In C3 the call is nested in `LEN`, which
  // gives its own reason.
  const errors = [0, 1, 2].map((row) => book.model.worksheet[0]!.sheetData.cell(row, 2)!.errorType);
  expect(errors).toEqual(["ai-disabled", "error-while-fetching", "with-other-function"]);
});

it("renamed sheets are found only by their new names", async () => {
  const other = `<sheetData><row><c><v>5</v></c></row></sheetData>`;
  const book = new EditedWorkbook(await openWorkbook({ sheets: { One: "", Two: other } }));
  book.set({ A1: '=INDIRECT("Two!A1")', A2: "=Two!A1", A3: "=Three!A1", A4: '=SHEET("Three")' });
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["5", "5", "#REF!", "#N/A"]);
  // The reference in A2 is rewritten and keeps its 5, but the text in A1 still says "Two" and
  // fails. A3 and A4 named "Three" before it existed and must now find it.
  book.edit((context) => renameSheet(context, 1, "Three"));
  expect(book.values("A1", "A2", "A3", "A4")).toEqual(["#REF!", "5", "5", "2"]);
});

it("formulas follow names whose sheet is deleted, restored or renamed", async () => {
  const sheets = { One: "", Data: `<sheetData><row><c><v>5</v></c><c><v>7</v></c></row></sheetData>`, Last: "" };
  const name = (name: string, text: string) => `<definedName name="${name}">${text}</definedName>`;
  const names = name("Rate", "Data!$A$1") + name("Double", "Rate*2") + name("Later", "New!$A$1");
  // "All" spans the sheets from "One" to "Last", so A6 finds the 7 in B1 of "Data" between them.
  // "Later" refers to a sheet that doesn't exist yet.
  const model = await openWorkbook({
    sheets,
    workbook: `<definedNames>${names}${name("All", "One:Last!$B$1")}</definedNames>`,
  });
  const book = new EditedWorkbook(model);
  book.set({ A1: "=Rate+1", A2: "=A1*2", A3: "=Double", A4: "=Later", A5: "=IFERROR(Rate,0)", A6: "=SUM(All)" });
  const seen = () => book.values("A1", "A2", "A3", "A4", "A5", "A6").join(" ");
  expect(seen()).toBe("6 12 10 #REF! 5 7");
  // The deletion is prepared in a separate context to get its instructions and their reversal,
  // which are then applied as ordinary edits.
  const context = new InstructionContext(book.model, testHost);
  deleteSheet(context, 1);
  const { cmd, rollback } = context.finish()!;
  const apply = ({ bundle }: typeof cmd) =>
    book.edit((next) => {
      for (const instruction of bundle) next.add(instruction);
    });
  apply(cmd);
  // A5 and A6 return 0 instead of an error: `IFERROR` replaces it, and the span of "All" continues
  // without the deleted sheet.
  expect(seen()).toBe("#REF! #REF! #REF! #REF! 0 0");
  apply(rollback);
  expect(seen()).toBe("6 12 10 #REF! 5 7");
  // "Rate" follows the sheet to its new name, and "Later" now finds a sheet called "New", so A4
  // becomes 5.
  book.edit((next) => renameSheet(next, 1, "New"));
  expect(seen()).toBe("6 12 10 5 5 7");
});

it("a restored sheet is recalculated, as the cells that it reads may have changed since", async () => {
  const data = `<sheetData><row><c><f>One!A1+B1</f><v>3</v></c><c><v>1</v></c></row></sheetData>`;
  const book = new EditedWorkbook(await openWorkbook({ sheets: { One: "", Data: data } }));
  book.set({ A1: 2, B1: "=Data!A1" });
  const context = new InstructionContext(book.model, testHost);
  deleteSheet(context, 1);
  const { cmd, rollback } = context.finish()!;
  book.edit((next) => next.add(...cmd.bundle));
  // Changes A1 while the sheet that reads it is deleted, so the result stored in the deletion's
  // rollback is out of date.
  book.set({ A1: 20 });
  book.edit((next) => {
    next.add(...rollback.bundle);
    // Writes B1 of the restored sheet in the same edit. The result must include both changes:
    // 20+100.
    setCellValues(next, [{ path: [1, 0, 1], value: 100 }]);
  });
  expect(book.values("B1")).toEqual(["120"]);
});

it("stored results aren't trusted if the formulas don't match their names, or if the file is edited before they are read", async () => {
  const row = `<row><c><f>Gone+1</f><v>6</v></c><c><f>A1*2</f><v>12</v></c><c t="e"><f>Here</f><v>#REF!</v></c>
    <c t="e"><f>C1+1</f><v>#REF!</v></c><c><v>3</v></c><c><f>E1*2</f><v>7</v></c></row>`;
  const names = `<definedName name="Gone">#REF!</definedName><definedName name="Here">One!$E$1</definedName>`;
  const sheets = { One: `<sheetData>${row}</sheetData>` };
  const model = await openWorkbook({ sheets, workbook: `<definedNames>${names}</definedNames>` });
  // A1 and C1 contradict their names, so they and their readers B1 and D1 are recalculated. F1
  // keeps the stored 7, although 3*2 is 6, because nothing it reads has changed.
  expect(new EditedWorkbook(model).values("A1", "B1", "C1", "D1", "F1")).toEqual(["#REF!", "#REF!", "3", "4", "7"]);

  const calculation = new Calculation(model, { locale: "en", now: () => 46_000 });
  const context = new InstructionContext(model, testHost);
  setCellValues(context, [{ path: [0, 0, 4], value: 9 }]);
  // The new state arrives before `run` has read the formulas. F1 must then be calculated from the
  // new E1, 9*2, instead of keeping its stored 7.
  calculation.update(context.finish()!.model);
  calculation.run();
  expect(calculation.takeResults()).toContainEqual({ path: [0, 0, 5], value: "18" });
});

it("a chain of any length is calculated", async () => {
  const book = await openEmpty();
  // A1 needs A2, and so on down to A20001, which contains 1. Calculating A1 first would nest
  // 20,000 levels deep if it used recursion.
  const chain = Array.from({ length: 20_000 }, (_, row) => [`A${row + 1}`, `=A${row + 2}+1`]);
  book.set({ A20001: 1, ...Object.fromEntries(chain) });
  expect(book.values("A1")).toEqual(["20001"]);
});

it("stored values of another file are used, and a result that needs missing ones is kept until something changes", async () => {
  const rows = `<row r="1"><cell r="A1"><v>10</v></cell><cell r="B1" t="str"><v>x</v></cell></row><row r="2"><cell r="A2"><v>5</v></cell></row>`;
  const from = "xl/workbook.xml";
  const formulas = [
    "[1]Prices!A1*$A$9",
    "SUM([1]Prices!A1:A3)*A9",
    "[1]Prices!C1*A9",
    "SUMIF([1]Prices!A:A,5)*A9",
    "[1]Other!A1*A9",
  ];
  // The stored results are simply 0 to 4, which differ from what the formulas would give, so a
  // kept result can be told from a calculated one.
  const cells = formulas.map((formula, at) => `<c><f>${formula}</f><v>${at}</v></c>`).join("");
  const book = new EditedWorkbook(
    await openWorkbook({
      sheets: { Sheet1: `<sheetData><row>${cells}</row><row r="9"><c><v>1</v></c></row></sheetData>` },
      workbook: '<externalReferences><externalReference r:id="prices"/></externalReferences>',
      parts: {
        "xl/externalLinks/externalLink1.xml": {
          content: `<externalLink><externalBook><sheetNames><sheetName val="Prices"/></sheetNames>
            <sheetDataSet><sheetData sheetId="0">${rows}</sheetData></sheetDataSet></externalBook></externalLink>`,
          type: "externalLink",
          from,
          id: "prices",
        },
      },
    }),
  );
  expect(book.values("A1", "B1", "C1", "D1", "E1")).toEqual(["0", "1", "2", "3", "4"]);
  // A1 is 10*2 and B1 is (10+5)*2. C1, D1 and E1 can't be calculated from the stored cells. The
  // new F1 finds its cell, 5+2, but the new G1 reads a range with missing cells and has no former
  // result, so it returns an error.
  book.set({ A9: 2, F1: "=[1]Prices!A2+A9", G1: "=SUM([1]Prices!A1:A9)" });
  expect(book.values("A1", "B1", "C1", "D1", "E1", "F1", "G1")).toEqual([
    "20",
    "30",
    "#REF!",
    "#VALUE!",
    "#REF!",
    "7",
    "#REF!",
  ]);
  // With the old A9, the results of C1, D1 and E1 that can't be calculated return. A1 is
  // calculated as 10*1, so its stored 0 doesn't come back.
  book.set({ A9: 1 });
  expect(book.values("A1", "C1", "D1", "E1")).toEqual(["10", "2", "3", "4"]);
});
