import { tableStyleFlags as flags } from "../properties/TableStyleMask.ts";
import { CellEdge } from "./CellEdge.ts";

/** How the stripes of a table run. */
export interface TableStripes {
  /** How many rows and columns make a stripe. */
  readonly rowBandSize: number;
  readonly colBandSize: number;
  /** Whether the first row and the first column have a look of their own. The stripes begin after them. */
  readonly hasHeaderRow: boolean;
  readonly hasHeaderColumn: boolean;
}

/** Whether a row or column belongs to the second of two alternating stripes. */
function isSecondBand(index: number, bandSize: number, hasHeader: boolean): boolean {
  return Math.abs(Math.floor((hasHeader ? index - 1 : index) / bandSize) % 2) === 1;
}

/** The parts of a table style that apply to a row: see `TableStyleMask`. */
export function rowConditionalMask(rowIndex: number, isLastRow: boolean, stripes: TableStripes): number {
  const isSecond = isSecondBand(rowIndex, stripes.rowBandSize, stripes.hasHeaderRow);
  return (
    (isSecond ? flags.band2Horz : flags.band1Horz) |
    (rowIndex === 0 ? flags.firstRow : 0) |
    (isLastRow ? flags.lastRow : 0)
  );
}

/** The parts of a table style that apply to a cell, beside those of its row. */
export function cellConditionalMask(colIndex: number, edgeMask: number, stripes: TableStripes): number {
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
