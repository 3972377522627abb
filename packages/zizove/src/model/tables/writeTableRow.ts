/*
 * Turns a row of the model into its `w:tr` element. `writeTableRow` collects what the row depends
 * on from outside, namely the column widths, the revisions of the table and the merges of the row
 * below, and hands it to `context.writeOnce` along with the task that writes the row. `writeRow`
 * then walks through the cells and keeps count of the grid column, which decides the width of each
 * cell and whether it continues below. Empty cells that are covered by a merge are folded into the
 * cell before them.
 */
import { sum, type Task } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import { TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import { type TaggedElement, wrapInStructuredTags } from "../../elements/structuredTags.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { exportTableRowProperties } from "../properties/tableProperties.ts";
import {
  type Revisions,
  revisionsToWrite,
  writePropertyChange,
  writeRevisionMark,
} from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { limitColumnSpan } from "./columnLimits.ts";
import { firstGridColumnOf } from "./firstGridColumnOf.ts";
import type { TableCellNode } from "./TableCellNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";
import { writeTableCell } from "./writeTableCell.ts";

/**
 * The widths of a table's columns. If they haven't changed since reading the file, cells keep their preferred widths.
 */
interface Columns {
  readonly grid: readonly number[] | undefined;
  readonly isGridAsRead: boolean;
}

/** All data from outside the row that its element depends on. */
interface RowPosition extends Columns {
  /** The columns in which the row below continues cells of this one. */
  readonly continued: ReadonlySet<number> | undefined;
  readonly ofTable: Revisions;
}

export function* writeTableRow(row: TableRowNode, columns: Columns, context: ExportContext): Task<TypedElement> {
  const continued = continuedColumns(row.nextSibling);
  const ofTable = revisionsToWrite(row.table);
  const isRevised = Boolean(ofTable.ins ?? ofTable.del);
  // Everything from outside that affects the element has to be part of this text, so a new
  // dependency of `writeRow` belongs here too. An unrevised table with an unchanged grid of 10 and
  // 20, whose next row continues column 1, gives "false,true,10,20,1".
  const surroundings = [isRevised, columns.isGridAsRead, columns.grid, ...(continued ?? [])].join();
  const [element] = yield* context.writeOnce(row, surroundings, function* () {
    return [yield* writeRow(row, { ...columns, continued, ofTable }, context)];
  });
  return element!;
}

function* writeRow(
  row: TableRowNode,
  { grid, isGridAsRead, continued, ofTable }: RowPosition,
  context: ExportContext,
): Task<TypedElement> {
  const { __tags, ...unsupported } = row.unsupported;
  const trPr = writeProperties(row, ofTable, context);
  const cells: TaggedElement[] = [];
  let column = firstGridColumnOf(row);
  for (let cell = row.firstChild; cell; cell = cell.nextSibling) {
    if (!TableCellIdentity.is(cell)) continue;
    if (context.stopCounter.incStopCounter()) yield;
    const columnCount = countColumns(cell);
    // The preferred width only stays valid if neither the grid nor the span has changed.
    const keepsWidth =
      isGridAsRead && columnCount === limitColumnSpan(peekOwnStyles(cell)?.tcPr?.unsupported?.gridSpan);
    // With the grid [20, 10, 10], a cell at column 1 that covers two columns gets 10 + 10 = 20.
    const widths = keepsWidth ? undefined : grid?.slice(column, column + columnCount);
    const width = widths && sum(widths);
    const place = { columnCount, width, continuesBelow: continued?.has(column) ?? false };
    cells.push({ element: yield* writeTableCell(cell, place, context), tags: cell.unsupported.__tags });
    // Steps over the covered cells, which `countColumns` has found to be direct siblings. The loop
    // itself then moves on to the next cell to write.
    for (let covered = 1; covered < columnCount; covered++) cell = cell.nextSibling!;
    column += columnCount;
  }
  return {
    ...unsupported,
    __type: "w:CT_Row",
    __tag: "tr",
    _id: savedIdOf(row),
    trPr,
    children: wrapInStructuredTags(cells, context.boundData),
  };
}

/** Returns the columns in which a row continues cells of the row above, or `undefined` if there are none. */
function continuedColumns(row: ModelTreeNode | undefined): Set<number> | undefined {
  if (!TableRowIdentity.is(row)) return undefined;
  let columns: Set<number> | undefined;
  let column = firstGridColumnOf(row);
  for (let cell = row.firstChild; cell; cell = cell.nextSibling) {
    if (!TableCellIdentity.is(cell)) continue;
    if (cell.continuesAbove) (columns ??= new Set()).add(column);
    // Covered cells are counted one by one here, whereas `writeRow` adds the whole span at once.
    // Both arrive at the same column numbers.
    column++;
  }
  return columns;
}

/**
 * Returns the number of columns that a cell covers, including those of empty merged cells after it, which aren't
 * written separately.
 */
function countColumns(cell: TableCellNode): number {
  let count = 1;
  for (let next = cell.nextSibling; TableCellIdentity.is(next) && next.continuesLeft; next = next.nextSibling) {
    // A merge is only folded if all the cells it covers are empty, since their text would be lost
    // otherwise. If "a" covers an empty cell and one with text, the result is 1, and the cells
    // after "a" are written on their own.
    if (next.hasContent) return 1;
    count++;
  }
  return count;
}

function writeProperties(row: TableRowNode, ofTable: Revisions, context: ExportContext): TypedElement | undefined {
  const ownStyles = peekOwnStyles(row);
  const { change } = revisionsToWrite(ownStyles);
  const own = ownStyles?.trPr;
  const current = change ? change.result.trPr : own;
  // The row's own marks win, and those of the table fill in where the row has none. This is how an
  // inserted table is stored: as a mark in its rows.
  const { ins = ofTable.ins, del = ofTable.del } = revisionsToWrite(row, tableRevisionsEnabled);
  // Without formatting or revisions the row gets no `trPr`.
  if (!current && !change && !ins && !del) return undefined;
  const element = exportTableRowProperties(current ?? {}, "w:CT_TrPr");
  if (ins) element.ins = writeRevisionMark(ins, context);
  if (del) element.del = writeRevisionMark(del, context);
  if (change) {
    const previous = exportTableRowProperties(own ?? {}, "w:CT_TrPrBase");
    element.trPrChange = writePropertyChange(change, "trPr", previous, context);
  }
  return element;
}
