/*
 * Checks what becomes of the XML of a table when a document is opened and saved again. Small
 * helpers build the markup as strings, `openAndSave` takes it through the model, optionally with
 * an edit in between, and the saved body is compared with the expected text. The first group
 * covers content that must come out unchanged. The tests after it cover what the writer changes on
 * purpose: stray markers, broken merges, column widths and merged cells.
 */
import { describe, expect, it, test } from "vitest";
import { openAndSave } from "../../testing/openAndSave.ts";
import { by, paragraph } from "../../testing/textXml.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import type { TableNode } from "./TableNode.ts";

/**
 * Without `properties` the cell gets no `w:tcPr` at all, because a saved cell without formatting
 * has none either.
 */
const cell = (text: string, properties = "") =>
  `<w:tc>${properties && `<w:tcPr>${properties}</w:tcPr>`}${paragraph(text)}</w:tc>`;
const row = (...cells: string[]) => `<w:tr>${cells.join("")}</w:tr>`;
/**
 * Widths are in twips. Unlike cells, a table has its `w:tblPr` and `w:tblGrid` even when they are
 * empty. The paragraph after the table is part of the result, so nested tables have to remove it
 * or account for it.
 */
const table = (widths: number[], content: string, properties = "") => {
  const grid = widths.map((width) => `<w:gridCol w:w="${width}"/>`).join("");
  const tblPr = properties ? `<w:tblPr>${properties}</w:tblPr>` : "<w:tblPr/>";
  return `<w:tbl>${tblPr}${grid ? `<w:tblGrid>${grid}</w:tblGrid>` : "<w:tblGrid/>"}${content}</w:tbl><w:p/>`;
};
/**
 * Only works for bodies that start with the table, as those made by `table` do.
 */
const firstTable = (document: DocumentNode) => document.sections[0]!.firstChild as TableNode;
const border = (side: string) => `<w:${side} w:val="single" w:color="auto" w:sz="4" w:space="0"/>`;

describe("a save preserves", () => {
  // The bodies are compared as strings, so each has to be written with the order of elements and
  // attributes that a save produces. Revisions need ids that count up from 0 in the order in which
  // they are written.
  it.each([
    [
      "the formatting of a table, its rows and cells",
      table(
        [1000],
        `<w:tr w:rsidR="001"><w:tblPrEx><w:tblCellMar><w:top w:w="0" w:type="dxa"/></w:tblCellMar></w:tblPrEx><w:trPr><w:cantSplit/><w:trHeight w:val="600" w:hRule="exact"/><w:tblHeader/></w:trPr>${cell("a", `<w:cnfStyle w:val="001000000000"/><w:tcW w:w="990" w:type="dxa"/><w:tcBorders>${border("left")}${border("tr2bl")}</w:tcBorders><w:shd w:val="clear" w:color="auto" w:fill="EEEEEE"/><w:vAlign w:val="center"/>`)}</w:tr>`,
        `<w:tblStyle w:val="Grid"/><w:tblpPr w:leftFromText="180" w:tblpY="100"/><w:bidiVisual/><w:tblW w:w="5000" w:type="pct"/><w:tblBorders>${border("top")}${border("insideV")}</w:tblBorders><w:tblLayout w:type="fixed"/><w:tblCellMar><w:left w:w="100" w:type="dxa"/></w:tblCellMar><w:tblLook w:val="04A0"/><w:tblDescription w:val="d"/>`,
      ),
    ],
    [
      "borders and widths without a size",
      table(
        [100],
        `<w:tr><w:trPr><w:wBefore w:type="nil"/></w:trPr>${cell("a", `<w:tcBorders><w:top w:val="nil"/><w:left w:val="none" w:sz="0"/></w:tcBorders>`)}</w:tr>`,
        `<w:tblW w:type="auto"/><w:tblInd w:w="0" w:type="dxa"/><w:tblLook w:firstRow="1"/>`,
      ),
    ],
    [
      "cells that span several columns and rows",
      table(
        [100, 200, 300],
        row(cell("a", `<w:gridSpan w:val="2"/><w:vMerge w:val="restart"/>`), cell("b")) +
          row(cell("", `<w:gridSpan w:val="2"/><w:vMerge w:val="continue"/>`), cell("c")) +
          row(cell("d"), cell("e", `<w:tcW w:w="9" w:type="dxa"/><w:gridSpan w:val="2"/>`)),
      ),
    ],
    [
      "rows that start and end within the grid, and a column without cells",
      table(
        [100, 200, 300, 400, 500],
        `<w:tr><w:trPr><w:gridBefore w:val="2"/><w:wBefore w:w="100" w:type="dxa"/></w:trPr>${cell("a", `<w:vMerge w:val="restart"/>`)}${cell("b")}</w:tr><w:tr><w:trPr><w:gridAfter w:val="2"/></w:trPr>${cell("c")}${cell("d")}${cell("", `<w:vMerge w:val="continue"/>`)}</w:tr>`,
      ),
    ],
    [
      "text in covered cells",
      table([100, 200], row(cell("a", `<w:hMerge w:val="restart"/>`), cell("b", `<w:hMerge w:val="continue"/>`))),
    ],
    ["a nested table", table([100], row(`<w:tc>${table([50], row(cell("a"))).replace("<w:p/>", "")}<w:p/></w:tc>`))],
    [
      "an inserted row and a deleted cell",
      table(
        [100],
        `<w:tr><w:trPr><w:ins w:id="0" ${by("A")}/></w:trPr>${cell("a")}</w:tr>${row(cell("b", `<w:cellDel w:id="1" ${by("A")}/>`))}`,
      ),
    ],
    [
      "an inserted table",
      table([100], `<w:tr><w:trPr><w:trHeight w:val="300"/><w:ins w:id="0" ${by("A")}/></w:trPr>${cell("a")}</w:tr>`),
    ],
    [
      "revisions of formatting",
      table(
        [100],
        `<w:tr><w:trPr><w:cantSplit/><w:trPrChange w:id="0" ${by("A")}><w:trPr/></w:trPrChange></w:trPr>${cell("a", `<w:tcW w:w="90" w:type="dxa"/><w:tcPrChange w:id="1" ${by("A")}><w:tcPr><w:tcW w:w="80" w:type="dxa"/></w:tcPr></w:tcPrChange>`)}</w:tr>`,
        `<w:jc w:val="center"/><w:tblPrChange w:id="2" ${by("A")}><w:tblPr/></w:tblPrChange>`,
      ).replace("</w:tblGrid>", `<w:tblGridChange w:id="3"><w:tblGrid/></w:tblGridChange></w:tblGrid>`),
    ],
    [
      "content controls around rows and cells",
      table(
        [100, 200],
        `<w:sdt><w:sdtPr><w:id w:val="5"/></w:sdtPr><w:sdtContent>${row(cell("a"), cell("b"))}<w:sdt><w:sdtPr/><w:sdtContent>${row(cell("c"))}</w:sdtContent></w:sdt></w:sdtContent></w:sdt><w:sdt><w:sdtPr/><w:sdtContent>${row(`<w:sdt><w:sdtPr/><w:sdtContent>${cell("d")}</w:sdtContent></w:sdt>`)}</w:sdtContent></w:sdt>`,
      ),
    ],
  ])("%s", async (_, body) => {
    expect((await openAndSave(body)).body).toBe(body);
    // Cloning creates the nodes for formatting, as layout does. This must not change the result.
    expect((await openAndSave(body, { change: (document) => document.clone() })).body).toBe(body);
  });
});

// Bookmarks directly inside `w:tbl` have no place between the rows of the model. The start goes to
// the beginning of the text in the nearby cell and the end goes behind it, so the bookmark still
// encloses "a".
test("markers between rows and cells are moved into adjacent text", async () => {
  const start = `<w:bookmarkStart w:id="1" w:name="b"/>`;
  const end = `<w:bookmarkEnd w:id="1"/>`;
  const body = table([100], `${start}${row(cell("a"))}${end}`);
  const inText = row(`<w:tc><w:p>${start}<w:r><w:t>a</w:t></w:r>${end}</w:p></w:tc>`);
  expect((await openAndSave(body)).body).toBe(table([100], inText));
});

// The first cell has nothing to its left and the second has no row above, so neither has a cell to
// continue. The save must not repeat their merge elements.
test("cells that continue a missing cell become separate cells", async () => {
  const orphans = row(cell("a", `<w:hMerge/>`), cell("b", `<w:vMerge/>`));
  const { body } = await openAndSave(table([100, 100], orphans));
  expect(body).not.toMatch(/Merge/);
});

test.each([
  ["get the widths of the columns after these were edited", [20, 10, 10], [300, 150, 150, 300, 300]],
  ["keep their preferred widths if columns have lost theirs", [20], [15, 15, 15, 90]],
])("cells %s", async (_, grid, widths) => {
  // The model's widths are a fifteenth of those in the file, so 150 is read as 10. With the grid
  // [20, 10, 10] the columns are saved as 300, 150 and 150, cell "a" gets 300, and cell "b" gets
  // 10 + 10 = 20, which is 300 again. The grid [20] is too short for three columns, so each is
  // written with the placeholder 1, which is 15, and "a" keeps its 90.
  const cells = row(cell("a", `<w:tcW w:w="90" w:type="dxa"/>`), cell("b", `<w:gridSpan w:val="2"/>`));
  const { body } = await openAndSave(table([150, 150, 150], cells), {
    change: (document) => {
      firstTable(document).grid = grid;
    },
  });
  expect([...body.matchAll(/<w:(?:gridCol|tcW) w:w="(\d+)"/g)].map(([, width]) => Number(width))).toEqual(widths);
});

// The empty grid survives only while the table is unchanged. Adding a paragraph to a cell is
// enough to make the save write one `w:gridCol` for each of the two columns.
test("a table with an empty grid gets columns after an edit", async () => {
  const body = table([], row(cell("a"), cell("b")));
  expect((await openAndSave(body)).body).toBe(body);
  const change = (document: DocumentNode) =>
    void firstTable(document).firstChild!.firstChild!.append(new ParagraphNode());
  expect((await openAndSave(body, { change })).body.match(/<w:gridCol/g)).toHaveLength(2);
});

// The stored widths are 10 and 10, the displayed ones 14 and 6. Both the grid and the cells must
// use the latter: 14 × 15 = 210 and 6 × 15 = 90.
test("columns that have grown with their text are saved with their displayed widths", async () => {
  const { body } = await openAndSave(table([150, 150], row(cell("12,000.50 €"), cell("b"))), {
    exportOptions: { columnWidthsOf: () => [14, 6] },
  });
  const width = (twips: number) => `<w:tcW w:w="${twips}" w:type="dxa"/>`;
  expect(body).toBe(table([210, 90], row(cell("12,000.50 €", width(210)), cell("b", width(90)))));
});

test("merged cells are saved as a single cell", async () => {
  const { body } = await openAndSave(table([150, 150], row(cell("a"), cell(""))), {
    change: (document) => {
      // A `colSpan` of 0 makes the second cell a continuation of the first. As it is empty, it
      // isn't written, and the first cell gets the width of both columns, 150 + 150 = 300.
      firstTable(document).meta.matrix[0]![1]!.positionNode.colSpan = 0;
    },
  });
  expect(body).toContain(row(cell("a", `<w:tcW w:w="300" w:type="dxa"/><w:gridSpan w:val="2"/>`)));
});
