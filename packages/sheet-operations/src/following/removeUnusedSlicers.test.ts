/*
 * Checks that slicers disappear from the saved file together with the table or sheet that they
 * belong to. The fixture links each slicer through several parts: a table, a slicer cache with
 * that table's id, a slicer that names the cache, a drawing anchor and a defined name. Each case
 * opens a new workbook, runs one operation on it and searches the saved parts for traces of the
 * removed slicers and for those that have to remain.
 */
import { openWorkbook, savedPartTexts } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { deleteSheet } from "../sheets/sheets.ts";
import { deleteRows } from "../shifts/shiftCells.ts";
import { edit } from "../testing/sheetFixtures.ts";

const BOOK = "xl/workbook.xml";
const SHEET = "xl/worksheets/sheet1.xml";
/**
 * The position in this list links the parts: "Year" at index 1 gets table 2 in A11:A13,
 * `slicerCache2.xml` and the relationship id `t2`.
 */
const slicers = ["City", "Year"];

/**
 * The slicer element is nested in the `Choice` branch of alternate content, so its anchor is only
 * found by a search through the raw XML.
 */
const anchor = (
  name: string,
) => `<xdr:twoCellAnchor><xdr:from><xdr:col>5</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>1</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from>
  <xdr:to><xdr:col>7</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>9</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:to>
  <mc:AlternateContent><mc:Choice xmlns:sle15="http://schemas.microsoft.com/office/drawing/2012/slicer" Requires="sle15"><xdr:graphicFrame><a:graphic><a:graphicData>
  <sle:slicer xmlns:sle="http://schemas.microsoft.com/office/drawing/2010/slicer" name="${name}"/></a:graphicData></a:graphic></xdr:graphicFrame></mc:Choice>
  <mc:Fallback><xdr:sp/></mc:Fallback></mc:AlternateContent><xdr:clientData/></xdr:twoCellAnchor>`;

/** Opens a workbook with two tables on a sheet, each with a slicer, and another sheet. */
const open = () =>
  openWorkbook({
    sheets: {
      Data: `<drawing r:id="drawing"/><tableParts><tablePart r:id="t1"/><tablePart r:id="t2"/></tableParts>
        <extLst><ext uri="{3A4CF648-6AED-40F4-86FF-DC5316D8AED3}"><x14:slicerList><x14:slicer r:id="slicers"/></x14:slicerList></ext></extLst>`,
      Other: "",
    },
    workbook: `<definedNames>${slicers.map((name) => `<definedName name="Slicer_${name}">#N/A</definedName>`).join("")}</definedNames>
      <extLst><ext uri="{46BE6895-7355-4A93-B00E-2C351335B9C9}"><x15:slicerCaches>${slicers.map((name) => `<x14:slicerCache r:id="${name}"/>`).join("")}</x15:slicerCaches></ext></extLst>`,
    parts: Object.fromEntries([
      ...slicers.flatMap((name, at) => [
        [
          `xl/tables/table${at + 1}.xml`,
          {
            content: `<table id="${at + 1}" displayName="T${at + 1}" ref="A${at * 10 + 1}:A${at * 10 + 3}" headerRowCount="0"><tableColumns><tableColumn id="1" name="${name}"/></tableColumns></table>`,
            type: "table",
            from: SHEET,
            id: `t${at + 1}`,
          },
        ],
        [
          `xl/slicerCaches/slicerCache${at + 1}.xml`,
          {
            content: `<x14:slicerCacheDefinition name="Slicer_${name}" sourceName="${name}"><x14:extLst><s:ext uri="{2F2917AC-EB37-4324-AD4E-5DD8C200BD13}"><x15:tableSlicerCache tableId="${at + 1}" column="1"/></s:ext></x14:extLst></x14:slicerCacheDefinition>`,
            type: "slicerCache",
            from: BOOK,
            id: name,
          },
        ],
      ]),
      [
        "xl/slicers/slicer1.xml",
        {
          content: `<x14:slicers>${slicers.map((name) => `<x14:slicer name="${name}" cache="Slicer_${name}" rowHeight="9"/>`).join("")}</x14:slicers>`,
          type: "slicer",
          from: SHEET,
          id: "slicers",
        },
      ],
      [
        "xl/drawings/drawing1.xml",
        {
          content: `<xdr:wsDr>${slicers.map(anchor).join("")}</xdr:wsDr>`,
          type: "drawing",
          from: SHEET,
          id: "drawing",
        },
      ],
    ]),
  });

// Rows 10 to 12 are counted from zero and are exactly A11:A13, the whole second table. The first
// table in A1:A3 stays, and so does its slicer "City".
test.each<[string, (context: InstructionContext) => unknown, RegExp, number]>([
  ["a table", (context) => deleteRows(context, 0, 10, 12), /Year|slicerCache2/, 1],
  ["a sheet", (context) => deleteSheet(context, 0), /City|Year|licer/, 0],
])("deleting %s also deletes its slicers", async (_, operate, gone, left) => {
  // Each entry is a part's name and its text. Both are joined, so the pattern also finds a part
  // that is left over, such as `slicerCache2.xml`.
  const parts = Object.entries(savedPartTexts(edit(await open(), operate)));
  const text = parts.flat().join("\n");
  expect(text).not.toMatch(gone);
  // A remaining slicer occurs twice, in the slicers part and in the drawing, so one slicer gives
  // two matches. Without a match the result is null, which counts as an empty list.
  expect(text.match(/<\w+:slicer [^>]*name="City"/g) ?? []).toHaveLength(left * 2);
});
