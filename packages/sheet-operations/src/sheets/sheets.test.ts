/*
 * Runs the sheet operations on small workbooks built from XML and checks what becomes of formulas,
 * names, tables, views and parts. Most tests pass a callback to `runOperation` and inspect the
 * resulting model, often after saving and reopening it, so that the written file is tested too.
 * The last test keeps its own context, because it needs the result of each refused call.
 */
import { formulaTextAt } from "@zorvy/instructions";
import { openWorkbook, saveAndReopen, savedPartTexts } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { copySheet } from "./copySheet.ts";
import {
  addSheet,
  deleteSheet,
  moveSheet,
  renameSheet,
  setActiveSheet,
  setSheetColor,
  setSheetHidden,
} from "./sheets.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * The sheets have the indexes 0 to 3 in the order written. B1 only joins the shared formula of A1,
 * so its text is derived from there with A1 shifted to B1. The formula mixes a name in other case,
 * a span of sheets from Jan to Sheet3, and a sheet of another workbook that is also called Jan and
 * must never change.
 */
const workbook = () =>
  openWorkbook({
    sheets: {
      Sheet1: `<sheetData><row><c><f t="shared" si="0" ref="A1:B1">'JAN'!A1+SUM(Jan:Sheet3!A1)+[1]Jan!A1</f></c><c><f t="shared" si="0"/></c></row></sheetData>`,
      Jan: '<sheetViews><sheetView tabSelected="1" workbookViewId="0"/></sheetViews>',
      Sheet4: "",
      Sheet3: "",
    },
    workbook: '<bookViews><workbookView activeTab="1"/></bookViews>',
  });

// A name with a space needs quotes, which enclose the whole span of sheets. Changing only the case
// isn't refused as a duplicate, since the name belongs to the same sheet. Deleting Jan breaks the
// direct reference, but the span moves its start to Sheet4. Deleting Sheet3 and then Sheet4
// shrinks the span to Jan alone.
test.each<[Operation, string]>([
  [(context) => renameSheet(context, 1, "Q 1"), "'Q 1'!B1+SUM('Q 1:Sheet3'!B1)+[1]Jan!B1"],
  [(context) => renameSheet(context, 1, "jan"), "jan!B1+SUM(jan:Sheet3!B1)+[1]Jan!B1"],
  [(context) => deleteSheet(context, 1), "#REF!+SUM(Sheet4:Sheet3!B1)+[1]Jan!B1"],
  [(context) => deleteSheet(context, 3).ok && deleteSheet(context, 2), "'JAN'!B1+SUM(Jan!B1)+[1]Jan!B1"],
])("formulas follow renamed and deleted sheets, and stay shared (%#)", async (operate, formula) => {
  const { sheetData } = runOperation(await workbook(), operate)!.model.worksheet[0]!;
  expect([formulaTextAt(sheetData, 0, 1), sheetData.formulaAt(0, 1)!.t]).toEqual([formula, "shared"]);
});

test("sheets are added, copied, moved, coloured and hidden", async () => {
  const { model } = runOperation(await workbook(), (context) => {
    addSheet(context);
    addSheet(context, 0);
    // Each index counts the sheets as the calls before have left them. With Sheet5 now in front,
    // index 2 is Jan, and its copy lands at 3. Copying that one gives Jan (3) at 4. Once Sheet5
    // has moved to the end, indexes 1 and 2 are Jan and Jan (2).
    copySheet(context, 2);
    copySheet(context, 3);
    moveSheet(context, 0, 7);
    setSheetColor(context, 1, { rgb: "FFFF0000" });
    setSheetHidden(context, 2, true);
    setSheetHidden(context, 1, true);
  })!;
  const { workbook: book, worksheet } = await saveAndReopen(model);
  expect(book.sheets.sheet.map(({ name, state }) => (state === "hidden" ? `[${name}]` : name)).join()).toBe(
    "Sheet1,[Jan],[Jan (2)],Jan (3),Sheet4,Sheet3,Sheet2,Sheet5",
  );
  // Jan and Jan (2) are hidden, so the workbook opens on Jan (3), the next visible sheet.
  expect(book.bookViews!.workbookView[0]!.activeTab).toBe(3);
  expect(worksheet[1]).toMatchObject({ sheetPr: { tabColor: { rgb: "FFFF0000" } } });
  expect(worksheet[1]!.sheetViews.sheetView[0]!.tabSelected).toBeUndefined();
});

test("a copied sheet has its own tables and names, and its formulas refer to them", async () => {
  const content = `<table id="3" name="Costs7" displayName="Costs7" ref="A1:A3" xr:uid="{1}" tableType="queryTable"><autoFilter ref="A1:A3"/><tableColumns>
    <tableColumn id="1" name="Sum"><calculatedColumnFormula>Costs7[[#This Row],[Sum]]</calculatedColumnFormula></tableColumn></tableColumns></table>`;
  // Half belongs to the workbook and the other names to the sheet Plan. Total refers to the table,
  // First to the sheet itself and Rate to another sheet, so each needs different treatment in the
  // copy.
  const names = { Total: "SUM(Costs7[Sum])", Half: "Total/2", First: "Plan!$A$2", Rate: "Rates!$A$1" };
  const definedNames = Object.entries(names).map(
    ([name, text]) => `<definedName name="${name}" ${name === "Half" ? "" : 'localSheetId="0"'}>${text}</definedName>`,
  );
  const original = await openWorkbook({
    strings: ["Sum"],
    sheets: {
      Plan: `<sheetData><row><c t="s"><v>0</v></c><c><f>Half+SUM(Costs7[Sum])+ROWS(costs7)*Rate</f></c></row></sheetData><tableParts><tablePart r:id="rId1"/></tableParts>`,
      Rates: "",
    },
    workbook: `<definedNames>${definedNames.join("")}</definedNames>`,
    parts: { "xl/tables/table1.xml": { content, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } },
  });
  const model = await saveAndReopen(runOperation(original, (context) => copySheet(context, 0))!.model);
  const [first, second] = model.worksheet.map((sheet) => sheet!.tableParts.tablePart[0]?.table);
  expect([first!.displayName, first!.tableType]).toEqual(["Costs7", "queryTable"]);
  // The copy gets an id and a name that are free in the workbook, and keeps the range, because it
  // lies on another sheet. It is no longer a query table, as the check of `tableType` below shows.
  expect(second).toMatchObject({
    id: 4,
    name: "Costs1",
    displayName: "Costs1",
    ref: "A1:A3",
    autoFilter: { ref: "A1:A3" },
  });
  expect([second!.tableType, second!.tableColumns!.tableColumn[0]!.calculatedColumnFormula!.v_]).toEqual([
    undefined,
    "Costs1[[#This Row],[Sum]]",
  ]);
  // Table names match regardless of case, so `costs7` is replaced too. Half and Rate keep their
  // names.
  expect(formulaTextAt(model.worksheet[1]!.sheetData, 0, 1)).toBe("Half+SUM(Costs1[Sum])+ROWS(Costs1)*Rate");
  const own = model.workbook.definedNames.definedName.filter(({ localSheetId }) => localSheetId === 1);
  expect(own.map(({ name, v_ }) => `${name} ${v_}`).sort()).toEqual([
    "First 'Plan (2)'!$A$2",
    "Rate Rates!$A$1",
    "Total SUM(Costs1[Sum])",
  ]);
});

test.each(["a", "no"])(
  "a workbook with %s view opens on the active sheet, and only this one is selected",
  async (view) => {
    const { model } = runOperation(await workbook(), (context) => {
      // Without a value, the update removes the views of the workbook, so the active tab has to be
      // stored without an existing entry.
      if (view === "no") context.update(["workbook"], "bookViews");
      context.update(["worksheet", 2], "sheetViews", { sheetView: [{ workbookViewId: 0 }] });
      setActiveSheet(context, 2);
    })!;
    const { workbook: book, worksheet } = await saveAndReopen(model);
    expect(book.bookViews!.workbookView[0]!.activeTab).toBe(2);
    // Jan was selected in the fixture, so its `false` shows that the old selection is cleared.
    // Sheets without a view count as not selected.
    expect(worksheet.map((sheet) => !!sheet!.sheetViews.sheetView[0]?.tabSelected)).toEqual([
      false,
      false,
      true,
      false,
    ]);
  },
);

test("a copied sheet has no slicers or mapped cells", async () => {
  const from = "xl/worksheets/sheet1.xml";
  const slicers = '<x14:slicerList><x14:slicer r:id="rId2"/></x14:slicerList>';
  // The shape is only the fallback for a graphic frame, so `isCopyableDrawing` leaves out the
  // whole anchor.
  const shapes = '<mc:Choice Requires="a14"><xdr:graphicFrame/></mc:Choice><mc:Fallback><xdr:sp/></mc:Fallback>';
  const drawing = `<xdr:wsDr><xdr:twoCellAnchor><mc:AlternateContent>${shapes}</mc:AlternateContent></xdr:twoCellAnchor></xdr:wsDr>`;
  const original = await openWorkbook({
    sheets: {
      A: `<drawing r:id="rId1"/><extLst><ext uri="{A8765BA9-456A-4dab-B4F3-ACF838C121DE}">${slicers}</ext></extLst>`,
    },
    parts: {
      "xl/drawings/drawing1.xml": { content: drawing, type: "drawing", from },
      "xl/slicer1.xml": { content: "<x14:slicers/>", type: "http://example.com/slicer", from },
      "xl/mapped1.xml": { content: "<singleXmlCells/>", type: "tableSingleCells", from },
    },
  });
  const parts = savedPartTexts(runOperation(original, (context) => copySheet(context, 0))!.model);
  // Only the sheet itself is new. A second drawing, slicer or mapped cells part would appear in
  // this list.
  expect(Object.keys(parts).filter((path) => !(path in savedPartTexts(original)))).toEqual([
    "xl/worksheets/sheet2.xml",
  ]);
});

test("changes that would make the file invalid are refused", async () => {
  const context = new InstructionContext(await workbook(), testHost);
  const reasons = [" ", "a/b", "'a", "a".repeat(32), "history", "SHEET3"].map((name) => renameSheet(context, 0, name));
  // Sheet1 is the only visible sheet after this, which is why hiding or deleting it is refused
  // below.
  for (const sheet of [1, 2, 3]) setSheetHidden(context, sheet, true);
  // A call that succeeds would put `false` in the list instead of a reason.
  expect(
    [...reasons, setSheetHidden(context, 0, true), deleteSheet(context, 0)].map((result) => !result.ok && result.error),
  ).toEqual([
    "no-name",
    "restricted-symbols",
    "restricted-symbols",
    "name-too-long",
    "reserved-name",
    "same-name",
    "last-visible-sheet",
    "last-visible-sheet",
  ]);
});
