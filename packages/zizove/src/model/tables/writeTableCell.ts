/*
 * Turns a cell of the model into its `w:tc` element. `writeTableCell` writes the content, and
 * `writeProperties` combines the cell's own formatting with the position that the row has worked
 * out: the columns covered, the width and whether the area goes on below. Spans and merges are
 * derived from the model again on each save, so edits to the table show up in them.
 */
import type { Task } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import { TableCellIdentity } from "../../common/identities.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import { unsimplify } from "../../elements/simplify.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { exportTableCellProperties } from "../properties/tableProperties.ts";
import {
  renumberRevision,
  revisionsToWrite,
  writeCellRevisionMark,
  writePropertyChange,
} from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { limitColumnSpan } from "./columnLimits.ts";
import type { TableCellNode } from "./TableCellNode.ts";

/** The properties of a cell that depend on the grid of the table. */
interface CellPosition {
  /** The number of columns that the element covers. */
  readonly columnCount: number;
  /** The total width of the columns, or `undefined` if the cell keeps its preferred width. */
  readonly width: number | undefined;
  /** Whether the cell below is merged with this one. */
  readonly continuesBelow: boolean;
}

export function* writeTableCell(cell: TableCellNode, place: CellPosition, context: ExportContext): Task<TypedElement> {
  // The tags are left out here because the row uses them to wrap its cells in content controls.
  const { __tags, ...unsupported } = cell.unsupported;
  return {
    ...unsupported,
    __type: "w:CT_Tc",
    __tag: "tc",
    _id: savedIdOf(cell),
    tcPr: writeProperties(cell, place, context),
    children: yield* context.writeBlocks(cell),
  };
}

function writeProperties(
  cell: TableCellNode,
  { columnCount, width, continuesBelow }: CellPosition,
  context: ExportContext,
): TypedElement | undefined {
  const ownStyles = peekOwnStyles(cell);
  const { change } = revisionsToWrite(ownStyles);
  const own = ownStyles?.tcPr;
  const current = change ? change.result.tcPr : own;
  const element = exportTableCellProperties(current ?? {}, "w:CT_TcPr");
  if (width !== undefined && !current?.tcW) {
    element.tcW = unsimplify({ w: width, type: "dxa" }, "w:CT_TblWidth", "tcW");
  }
  // The exported span is only replaced if it no longer matches. A cell that has shrunk from two
  // columns to one loses its `gridSpan`, as 1 is the default.
  if (columnCount !== limitColumnSpan(current?.unsupported?.gridSpan)) {
    element.gridSpan = unsimplify(columnCount > 1 ? columnCount : undefined, "w:CT_DecimalNumber", "gridSpan");
  }
  const { nextSibling: next } = cell;
  // Covered cells that have content are written separately, in which case `columnCount` is 1 and
  // `hMerge` has to link them. With a larger count, `gridSpan` already expresses the merge.
  const continuesRight = columnCount === 1 && TableCellIdentity.is(next) && next.continuesLeft;
  element.hMerge = unsimplify(mergeValue(cell.continuesLeft, continuesRight), "w:CT_HMerge", "hMerge");
  // The start of a merged area is also kept if no cell continues it.
  const beginsArea = continuesBelow || (element.vMerge as TypedElement | undefined)?.val === "restart";
  const vMerge = cell.continuesLeft ? undefined : mergeValue(cell.continuesAbove, beginsArea);
  element.vMerge = unsimplify(vMerge, "w:CT_VMerge", "vMerge");
  const { ins, del } = revisionsToWrite(cell, tableRevisionsEnabled);
  // An existing `cellMerge` takes precedence over both marks, and a deletion over an insertion.
  if (element.cellMerge) element.cellMerge = renumberRevision(element.cellMerge as TypedElement, context);
  // Files can only store one of the two.
  else if (del) element.cellDel = writeCellRevisionMark(del, context);
  else if (ins) element.cellIns = writeCellRevisionMark(ins, context);
  if (change) {
    const previous = exportTableCellProperties(own ?? {}, "w:CT_TcPrInner");
    element.tcPrChange = writePropertyChange(change, "tcPr", previous, context);
  }
  // A cell with formatting of its own keeps its `tcPr` even if that is empty. Otherwise the
  // element is only written if it has a child element.
  const saysSomething = own || Object.values(element).some((value) => typeof value === "object");
  return saysSomething ? element : undefined;
}

/**
 * Continuing comes first: the middle cell of three merged rows both continues an area and is
 * continued, and must be "continue".
 */
function mergeValue(continues: boolean, begins: boolean): string | undefined {
  return continues ? "continue" : begins ? "restart" : undefined;
}
