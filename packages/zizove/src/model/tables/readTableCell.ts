/*
 * Builds one cell, from its properties to its blocks. Formatting changes, insertion and deletion
 * are separated from the properties first, because they are recorded as revisions. The cell is
 * then put at the front of its row, and its content is read last. The number of columns it returns
 * adds to the width of the row.
 */
import type { Task } from "@zorvy/utils";
import type { Typed } from "@zorvy/xsd-types";
import type { TaggedElement } from "../../elements/structuredTags.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { ensureLastParagraph } from "../paragraphs/ensureLastParagraph.ts";
import { importTableCellProperties } from "../properties/tableProperties.ts";
import { separateRevision } from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { setInitialOwnStyles } from "../styles/setInitialOwnStyles.ts";
import { TableCellStyles } from "../styles/TableCellStyles.ts";
import { limitColumnSpan } from "./columnLimits.ts";
import { createContinuationCells } from "./createContinuationCells.ts";
import { TableCellNode } from "./TableCellNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/**
 * Reads a cell, and inserts it at the start of its row. Creates a cell for each column that it covers, and returns
 * their number.
 */
export function* readTableCell(
  { element, tags }: TaggedElement,
  row: TableRowNode,
  context: ImportContext,
): Task<number> {
  const { tcPr, children, _id, __type, __tag, __prefix, ...unsupported } = element as Typed<"w:CT_Tc">;
  const { revision: change, properties: withMarks } = separateRevision(
    tcPr ?? ({} as Typed<"w:CT_TcPr">),
    "tcPrChange",
  );
  // Each call works on what the previous one left over, so the order of these steps is a chain.
  const { revision: ins, properties: withDeletion } = separateRevision(withMarks, "cellIns", tableRevisionsEnabled);
  const { revision: del, properties } = separateRevision(withDeletion, "cellDel", tableRevisionsEnabled);
  const current = importTableCellProperties(properties);
  // A missing span or a span of 0 counts as 1. A span of 3 leads to two further columns below.
  const columnCount = limitColumnSpan(properties.gridSpan?.val);
  const cell = new TableCellNode(_id);
  const place = (node: TableCellNode) => context.revisionsBuilder.markWithRevisions(node.prependTo(row), { ins, del });
  // The further cells are prepended before the cell itself, which leaves the cell leftmost: a span
  // of 3 gives the cell, then two cells with `colSpan` 0.
  if (columnCount > 1) {
    const span = { template: current, count: columnCount - 1 };
    // The compact form is only a count and a template. A cell with a revision gets real nodes
    // instead, so that an insertion or deletion is marked on each of its columns.
    if (context.options.compactGridSpans && !change && !ins && !del) row.registerCompactGridSpan(cell, span);
    else createContinuationCells(span).forEach(place);
  }
  place(cell);
  cell.unsupported = tags ? { ...unsupported, __tags: tags } : unsupported;
  // A span of 0 means that a neighbour covers this cell. `repairOrphanMergeContinuations` sets it
  // back to 1 if there is no such neighbour.
  if (isContinuation(properties.hMerge)) cell.colSpan = 0;
  if (isContinuation(properties.vMerge)) cell.rowSpan = 0;
  if (change) {
    const previous = importTableCellProperties(change.tcPr ?? {});
    const styles = (cell.styles.ownStyles = TableCellStyles.new({ tcPr: previous }));
    const options = { equalValuesDiff: {} };
    context.revisionsBuilder.markWithChangeRevision(styles, change, { tcPr: previous }, { tcPr: current }, options);
  } else if (tcPr) setInitialOwnStyles(cell, { tcPr: current });

  // Has to finish before the row goes on to the preceding element: a marker there looks for its
  // text in this cell.
  yield* context.readBlocks(children, cell);
  ensureLastParagraph(cell);
  return columnCount;
}

/** Whether a cell continues a merged area. This is the default if the value is missing. */
function isContinuation(merge: { val?: string } | undefined): boolean {
  // No element gives false, an element without `val` gives true, and "restart" gives false.
  return merge !== undefined && (merge.val ?? "continue") === "continue";
}
