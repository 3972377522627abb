import { tableStyleFlags as flags } from "../properties/TableStyleMask.ts";
import { CellEdge } from "./CellEdge.ts";

export interface TableBanding {
  /** The number of rows and columns in each band. */
  readonly rowBandSize: number;
  readonly colBandSize: number;
  /** Whether the first row and column are formatted separately. The bands start after them. */
  readonly hasHeaderRow: boolean;
  readonly hasHeaderColumn: boolean;
}

/** Whether a row or column is in the second of two alternating bands. */
function isSecondBand(index: number, bandSize: number, hasHeader: boolean): boolean {
  return Math.abs(Math.floor((hasHeader ? index - 1 : index) / bandSize) % 2) === 1;
}

/** Returns the parts of a table style that apply to a row: see `TableStyleMask`. */
export function rowConditionalMask(rowIndex: number, isLastRow: boolean, stripes: TableBanding): number {
  const isSecond = isSecondBand(rowIndex, stripes.rowBandSize, stripes.hasHeaderRow);
  return (
    (isSecond ? flags.band2Horz : flags.band1Horz) |
    (rowIndex === 0 ? flags.firstRow : 0) |
    (isLastRow ? flags.lastRow : 0)
  );
}

/** Returns the parts of a table style that apply to a cell, without those of its row. */
export function cellConditionalMask(colIndex: number, edgeMask: number, stripes: TableBanding): number {
  let mask: number = isSecondBand(colIndex, stripes.colBandSize, stripes.hasHeaderColumn)
    ? flags.band2Vert
    : flags.band1Vert;
  const isFirstRow = edgeMask & CellEdge.Top;
  const isLastRow = edgeMask & CellEdge.Bottom;
  if (edgeMask & CellEdge.Left) {
    mask |= flags.firstCol | (isFirstRow ? flags.nwCell : 0) | (isLastRow ? flags.swCell : 0);
  }
  if (edgeMask & CellEdge.Right) {
    mask |= flags.lastCol | (isFirstRow ? flags.neCell : 0) | (isLastRow ? flags.seCell : 0);
  }
  return mask;
}
