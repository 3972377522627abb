/*
 * Checks GETPIVOTDATA against a small pivot table written as raw XML. The table's layout points
 * into its cache by index, and each cell holds a number that reveals its own place, so an expected
 * value tells which cell was found. One workbook serves all six formulas: four find a total, and
 * two give #REF!.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { EditedWorkbook } from "../testing/EditedWorkbook.ts";

/**
 * Each x is an index into the shared items of the cache field at the same position. The closing
 * default item has no x, so a search by value passes over it.
 */
const items = (count: number) =>
  `<items>${Array.from({ length: count }, (_, at) => `<item x="${at}"/>`).join("")}<item t="default"/></items>`;

/** Sales by region and city in rows, and by year in columns. The totals of regions are above their cities. */
const PIVOT_TABLE = `<pivotTableDefinition cacheId="7">
  <location ref="A1:D8" firstHeaderRow="1" firstDataRow="2" firstDataCol="1"/>
  <pivotFields>
    <pivotField axis="axisRow">${items(2)}</pivotField><pivotField axis="axisRow">${items(3)}</pivotField>
    <pivotField axis="axisCol">${items(2)}</pivotField><pivotField dataField="1"/>
  </pivotFields>
  <rowFields><field x="0"/><field x="1"/></rowFields>
  <rowItems><i><x/></i><i r="1"><x/></i><i r="1"><x v="1"/></i><i><x v="1"/></i><i r="1"><x v="2"/></i><i t="grand"><x/></i></rowItems>
  <colFields><field x="2"/></colFields><colItems><i><x/></i><i><x v="1"/></i><i t="grand"><x/></i></colItems>
  <dataFields><dataField name="Sum of Sales" fld="3"/></dataFields>
</pivotTableDefinition>`;

/**
 * Year holds 2023 as a number and 2024 as a date, which covers both ways of matching: 2023 by its
 * text, and DATE(2024,1,1) by its serial number 45292.
 */
const CACHE = `<pivotCacheDefinition><cacheSource type="worksheet"/><cacheFields>
  <cacheField name="Region"><sharedItems><s v="North"/><s v="South"/></sharedItems></cacheField>
  <cacheField name="City"><sharedItems><s v="Omsk"/><s v="Tver"/><s v="Sochi"/></sharedItems></cacheField>
  <cacheField name="Year"><sharedItems><n v="2023"/><d v="2024-01-01T00:00:00"/></sharedItems></cacheField>
  <cacheField name="Sales"><sharedItems/></cacheField>
</cacheFields></pivotCacheDefinition>`;

it("the totals of a pivot table are found", async () => {
  // C8, for example, holds 8 * 10 + 1 = 81.
  const cellsOf = (row: number) =>
    ["B", "C", "D"].map((column, at) => `<c r="${column}${row}"><v>${row * 10 + at}</v></c>`);
  const rows = [3, 4, 5, 6, 7, 8].map((row) => `<row r="${row}">${cellsOf(row).join("")}</row>`);
  const model = await openWorkbook({
    sheets: { Sheet1: `<sheetData>${rows.join("")}</sheetData>` },
    workbook: '<pivotCaches><pivotCache cacheId="7" r:id="cache"/></pivotCaches>',
    parts: {
      "xl/pivotCache/pivotCacheDefinition1.xml": { content: CACHE, type: "pivotCacheDefinition", id: "cache" },
      "xl/pivotTables/pivotTable1.xml": {
        content: PIVOT_TABLE,
        type: "pivotTable",
        from: "xl/worksheets/sheet1.xml",
      },
    },
  });
  const book = new EditedWorkbook(model);
  book.set({
    F1: '=GETPIVOTDATA("Sales",A1)',
    F2: '=GETPIVOTDATA("sum of sales",$A$3,"region","north")',
    F3: '=GETPIVOTDATA("Sales",A1,"Region","North","City","Tver","Year",2023)',
    F4: '=GETPIVOTDATA("Sales",A1,"Year",DATE(2024,1,1))',
    F5: '=GETPIVOTDATA("Sales",A1,"City","Paris")',
    F6: '=GETPIVOTDATA("Sales",H9)',
  });
  // F3 needs the third row item, North with Tver, in row 5, and the first year, in column B, hence
  // 50. F1 has no filters, so only the grand lines fit, which meet in D8.
  expect(book.values("F1", "F2", "F3", "F4", "F5", "F6")).toEqual(["82", "32", "50", "81", "#REF!", "#REF!"]);
});
