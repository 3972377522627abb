/*
 * Measures building a large table, locating its cells in the grid, resolving how they look, and
 * looking at some of them again after one merge. `build` creates the table node by node in a
 * document, and `readCells` goes through the grid and reads the resolved properties of each cell.
 * The `prepare` functions decide how much is resolved before the measured part starts.
 */
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TableStyleClass } from "../documentStyles/styleClasses.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { TableCellNode } from "./TableCellNode.ts";
import { TableNode } from "./TableNode.ts";
import { TableRowNode } from "./TableRowNode.ts";
// The module that registers all node types must be loaded before snapshots are read.
import "../../index.ts";

/** A styled table with 5,000 rows of ten text cells each. */
function build(): TableNode {
  const document = new DocumentNode();
  const border = { val: "single", sz: 1 };
  const tblBorders = { left: border, top: border, right: border, bottom: border, insideH: border, insideV: border };
  // The header and band parts make the look of a cell depend on its row, so it can't be the same
  // for the whole table.
  const condStylesCollection = {
    firstRow: { type: "firstRow", rPr: { b: true } },
    band1Horz: { type: "band1Horz", tcPr: { shd: { fill: "EEEEEE" } } },
  };
  document.styles.addClass(
    TableStyleClass.from({ styleId: "Grid", ownStyles: { tblPr: { tblBorders }, condStylesCollection } }),
  );
  const table = TableNode.from({ styles: { ownStyles: { tblPr: { styleId: "Grid" } } } });
  table.appendTo(new SectionNode().appendTo(document));
  // Each node is attached to its parent before its own children are added, so the table grows
  // inside the document: 5,000 rows times 10 cells gives 50,000.
  for (let r = 0; r < 5_000; r++) {
    const row = new TableRowNode().appendTo(table);
    for (let c = 0; c < 10; c++) {
      const cell = new TableCellNode().appendTo(row);
      TextNode.new({ value: "text" }).appendTo(new ParagraphNode().appendTo(cell));
    }
  }
  return table;
}

/** Reads the properties of every cell that layout needs. */
function readCells(table: TableNode): void {
  for (const row of table.effectiveMatrix) {
    // `positionNode` is the cell stored at a position, so a cell covered by a merged area would be
    // read too.
    for (const { positionNode: cell } of row) {
      const { effectiveColSpan, effectiveRowSpan, effectiveVisualBorders, shd, tcMar, vAlign } = cell;
      void [effectiveColSpan, effectiveRowSpan, effectiveVisualBorders, shd, tcMar, vAlign];
    }
  }
}

/**
 * Builds in a model with default options, unlike the plain build below, which turns `reactive`
 * off.
 */
const inPage = (fn: () => TableNode) => new ZizoveModel().run(fn);

export default [
  {
    name: "table: build 5,000 rows plain",
    limit: 1500,
    run: () => void new ZizoveModel({ reactive: false }).run(build),
  },
  {
    name: "table: find the places of 50,000 cells",
    limit: 100,
    prepare: () => inPage(build),
    // Reading `meta` is the whole work here, as nothing in `build` asks for it.
    run: (table: TableNode) => void table.meta,
  },
  {
    name: "table: how 50,000 cells look, asked for the first time",
    limit: 500,
    prepare: () => inPage(build),
    run: readCells,
  },
  {
    name: "table: merge one of 50,000 cells and look at a page of them",
    limit: 100,
    // All cells are read beforehand, so that `run` measures what a single change costs and not the
    // first resolution.
    prepare: () => {
      const table = inPage(build);
      readCells(table);
      return table;
    },
    run: (table: TableNode) => {
      // Taken before the change. The entries describe the old grid, but their `positionNode` cells
      // are still those of the table. The page has 40 rows, so 400 cells.
      const page = table.effectiveMatrix.slice(0, 40);
      // A row span of 0 marks the cell as a continuation of the one above, which merges it with
      // the cell in row 4 of the same column.
      page[5]![5]!.positionNode.rowSpan = 0;
      for (const row of page) for (const { positionNode } of row) void positionNode.effectiveVisualBorders;
    },
  },
] satisfies Benchmark<any>[];
