import type { Task } from "@zorvy/utils";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { type TaggedElement, unwrapStructuredTags } from "../../elements/structuredTags.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { importTableProperties, importTableRowProperties } from "../properties/tableProperties.ts";
import type { RevisionElements } from "../revisions/RevisionsBuilder.ts";
import { splitRevision } from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { giveOwnStyles } from "../styles/giveOwnStyles.ts";
import { TableRowStyles } from "../styles/TableRowStyles.ts";
import { moveMarksIntoText, readMark } from "./marksBetweenCells.ts";
import { readTableCell } from "./readTableCell.ts";
import { soundGap } from "./soundColumns.ts";
import type { TableNode } from "./TableNode.ts";
import { TableRowNode } from "./TableRowNode.ts";

/**
 * Reads a row, and inserts it at the start of its table. Returns the number of grid columns that it covers.
 * `tableRevisions` has the revisions of the whole table, which aren't added to the row again.
 */
export function* readTableRow(
  { element, tags }: TaggedElement,
  table: TableNode,
  tableRevisions: RevisionElements,
  context: ImportContext,
): Task<number> {
  const { trPr, children, _id, __type, __tag, __prefix, ...unsupported } = element as Typed<"w:CT_Row">;
  const row = new TableRowNode(_id);
  table.prepend(row);
  const { gridBefore, gridAfter } = trPr ? readProperties(trPr, row, context) : {};
  if (unsupported.tblPrEx) row.tblPrEx = importTableProperties(unsupported.tblPrEx) as any;
  const ins = tableRevisions.ins ? undefined : trPr?.ins;
  const del = tableRevisions.del ? undefined : trPr?.del;
  if (tableRevisionsEnabled) context.revisionsBuilder.markWithRevisions(row, { ins, del });
  row.unsupported = tags ? { ...unsupported, __tags: tags } : unsupported;

  let columnCount = soundGap(gridBefore) + soundGap(gridAfter);
  for (const cell of unwrapStructuredTags(children).reverse()) {
    if (context.stopCounter.incStopCounter()) yield;
    if (cell.element.__type !== "w:CT_Tc") readMark(cell.element, row, context);
    else columnCount += yield* readTableCell(cell, row, context);
  }
  moveMarksIntoText(row);
  return columnCount;
}

function readProperties(trPr: Typed<"w:CT_TrPr">, row: TableRowNode, context: ImportContext) {
  const { revision: change, properties } = splitRevision(trPr, "trPrChange");
  const current = importTableRowProperties(properties as TypedElement);
  if (change) {
    const previous = importTableRowProperties(change.trPr ?? {});
    const styles = (row.styles.ownStyles = TableRowStyles.new({ trPr: previous }));
    const options = { equalValuesDiff: {} };
    context.revisionsBuilder.markWithChangeRevision(styles, change, { trPr: previous }, { trPr: current }, options);
  } else giveOwnStyles(row, { trPr: current });
  return current;
}
