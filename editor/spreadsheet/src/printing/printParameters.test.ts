/*
 * Checks the translation between the page setup in a workbook file and the print settings, in both
 * directions. The first test reads settings from XML and, where they match no item of the dialog,
 * checks that the page setup still gets the file's exact values. The second test stores choices,
 * saves and reopens the workbook, and reads the settings back.
 */
import { setPageSetup } from "@zorvy/sheet-operations";
import { runOperation } from "@zorvy/sheet-operations/testing";
import { openWorkbook, saveAndReopen } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { type PrintParameters, printParametersOf, toPageSetup, toPageSetupChange } from "./printParameters.ts";

/**
 * 0.25 inches are 6.35 mm, not quite the 6.4 mm of the "narrow" preset, so this also relies on the
 * tolerance of the comparison.
 */
const NARROW = '<pageMargins left="0.25" right="0.25" top="0.5" bottom="0.5" header="0.3" footer="0.3"/>';
/**
 * The left and right margins differ, so no preset can match: presets are symmetric.
 */
const OWN = '<pageMargins left="1" right="0.5" top="0.5" bottom="0.5" header="0.3" footer="0.3"/>';

it.each([
  ["nothing", "", "", ["a4", "landscape", "regular", "Regular", false]],
  [
    "paper, margins and lines",
    "",
    `<printOptions gridLines="1"/>${NARROW}<pageSetup paperSize="8"/>`,
    ["a3", "portrait", "narrow", "Regular", true],
  ],
  [
    "the width",
    '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>',
    '<pageSetup scale="40" fitToHeight="0" orientation="landscape"/>',
    ["a4", "landscape", "regular", "AllColsOnPage", false],
  ],
  [
    "settings that can't be chosen here",
    "",
    `${OWN}<pageSetup scale="70"/>`,
    ["a4", "portrait", "AsInFile", "AsInFile", false],
  ],
])("prints a sheet as its file specifies: %s", async (_, before, after, expected) => {
  // The file format prescribes the order of elements: sheetPr comes before sheetData, while the
  // print options, margins and page setup follow it.
  const { worksheet } = await openWorkbook({ sheets: { A: `${before}<sheetData/>${after}` } });
  const parameters = printParametersOf(worksheet[0]);
  const { paperSize, orientation, pageMargins, scale, isGridLinesVisible } = parameters;
  expect([paperSize, orientation, pageMargins, scale, isGridLinesVisible]).toEqual(expected);
  if (scale !== "AsInFile") return;
  const setup = toPageSetup(parameters, worksheet[0]);
  // At 96 pixels per inch, the left margin of 1 inch gives 96 and the right one of 0.5 inches
  // gives 48.
  expect([setup.scale, Math.round(setup.margins.left), Math.round(setup.margins.right)]).toEqual([
    { factor: 0.7 },
    96,
    48,
  ]);
});

/**
 * The switch for fitting to pages is in sheetPr, apart from the page counts, which are attributes
 * of pageSetup.
 */
const FITTED = '<sheetPr><tabColor rgb="FFFF0000"/><pageSetUpPr fitToPage="1"/></sheetPr>';

it.each<[string, string, string, Partial<PrintParameters>]>([
  ["nothing", "", "", { scale: "AllColsOnPage" }],
  ["nothing", "", "", { scale: "AllRowsOnPage", orientation: "portrait", paperSize: "a3", isGridLinesVisible: true }],
  ["other margins", "", `<printOptions gridLines="1"/>${OWN}`, { pageMargins: "wide", isGridLinesVisible: false }],
  ["a scale", "", '<pageSetup scale="70"/>', { scale: "Regular" }],
  ["a number of pages", FITTED, '<pageSetup fitToWidth="3" fitToHeight="0"/>', { scale: "WholeSheetOnPage" }],
  ["one page", FITTED, '<pageSetup orientation="landscape"/>', { scale: "Regular" }],
])("stores the user's choices in a sheet whose file specifies %s", async (_, before, after, choices) => {
  const model = await openWorkbook({ sheets: { A: `${before}<sheetData/>${after}` } });
  // Read before the change, so that the comparison below also shows that settings the user didn't
  // choose have survived.
  const own = printParametersOf(model.worksheet[0]);
  const change = toPageSetupChange(choices, model.worksheet[0]!)!;
  const saved = await saveAndReopen(runOperation(model, (context) => setPageSetup(context, 0, change))!.model);
  const [sheet] = saved.worksheet;
  expect(printParametersOf(sheet)).toEqual({ ...own, ...choices });
  // Without these attributes, other programs would use their own default paper in portrait orientation.
  expect(sheet!.pageSetup).toMatchObject({ paperSize: expect.any(Number), orientation: expect.any(String) });
  // Storing the same choices again must find nothing to change, even though margins were rounded
  // on the way to the file.
  expect(toPageSetupChange(choices, sheet!)).toBeUndefined();
});
