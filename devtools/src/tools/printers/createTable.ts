import { ParagraphNode, type Snapshot, TableCellNode, TableNode, TableRowNode, TextNode } from "@zorvy/zizove";
import { applyProps } from "./applyProps.ts";

/** The text of a cell, or its text and properties. */
type Cell = string | { props?: Snapshot; text?: string };

interface TableDescription {
  /** The properties in the model, and three shortcuts: `grid`, a list of widths; `width`; `indent`. */
  props?: Snapshot & { grid?: readonly number[]; width?: number; indent?: number };
  rows: readonly (readonly Cell[])[];
}

const LINE = { val: "single", sz: 1, color: "#000000" };
const BORDERS = { top: LINE, bottom: LINE, left: LINE, right: LINE, insideH: LINE, insideV: LINE };

/** Creates a table that isn't part of a document yet. */
export function createTable({ props, rows }: TableDescription, { withDefaultBorders = false } = {}): TableNode {
  const { grid, width, indent, ...tblPr } = props ?? {};
  const table = new TableNode();
  if (grid) table.grid = grid;
  if (width !== undefined) tblPr.tblW = { w: width, type: "dxa" };
  if (indent !== undefined) tblPr.tblInd = { w: indent, type: "dxa" };
  if (withDefaultBorders) tblPr.tblBorders = BORDERS;
  applyProps(table, tblPr);
  for (const cells of rows) {
    const row = new TableRowNode().appendTo(table);
    for (const cell of cells) row.append(createCell(cell));
  }
  return table;
}

function createCell(description: Cell): TableCellNode {
  const { props, text } = typeof description === "string" ? { text: description } : description;
  const paragraph = new ParagraphNode();
  if (text) paragraph.append(TextNode.new({ value: text }));
  const cell = new TableCellNode().append(paragraph);
  applyProps(cell, props);
  return cell;
}
