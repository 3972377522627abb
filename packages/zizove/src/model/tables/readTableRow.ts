/*
 * Builds one row and adds up the grid columns it takes. The row joins the table before its cells
 * are read, and the cells are read from the last to the first, each prepended. A marker between
 * cells can therefore go straight into the text after it, and those with no text after them are
 * moved once the loop is done.
 */
import type { Task } from "@zorvy/utils";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { type TaggedElement, unwrapStructuredTags } from "../../elements/structuredTags.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { importTableProperties, importTableRowProperties } from "../properties/tableProperties.ts";
import type { RevisionElements } from "../revisions/RevisionsBuilder.ts";
import { separateRevision } from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { setInitialOwnStyles } from "../styles/setInitialOwnStyles.ts";
import { TableRowStyles } from "../styles/TableRowStyles.ts";
import { limitColumnGap } from "./columnLimits.ts";
import { moveMarkersIntoText, readMarkerBetweenCells } from "./markersBetweenCells.ts";
import { readTableCell } from "./readTableCell.ts";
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
  // The element is read but not removed from `unsupported`, so the original stays there for
  // saving.
  if (unsupported.tblPrEx) row.tblPrEx = importTableProperties(unsupported.tblPrEx) as any;
  // A kind that the table carries is left out here, while the other kind can still belong to this
  // row alone.
  const ins = tableRevisions.ins ? undefined : trPr?.ins;
  const del = tableRevisions.del ? undefined : trPr?.del;
  if (tableRevisionsEnabled) context.revisionsBuilder.markWithRevisions(row, { ins, del });
  row.unsupported = tags ? { ...unsupported, __tags: tags } : unsupported;

  // Empty columns at both ends count as well: one before, cells of 2 and 1 columns and none after
  // make 4.
  let columnCount = limitColumnGap(gridBefore) + limitColumnGap(gridAfter);
  for (const cell of unwrapStructuredTags(children).reverse()) {
    // Reading can pause here, with the row already in the table but holding only its later cells.
    if (context.stopCounter.incStopCounter()) yield;
    if (cell.element.__type !== "w:CT_Tc") readMarkerBetweenCells(cell.element, row, context);
    else columnCount += yield* readTableCell(cell, row, context);
  }
  // Markers behind the last cell found an empty row and were read into the row itself.
  moveMarkersIntoText(row);
  return columnCount;
}

function readProperties(trPr: Typed<"w:CT_TrPr">, row: TableRowNode, context: ImportContext) {
  const { revision: change, properties } = separateRevision(trPr, "trPrChange");
  const current = importTableRowProperties(properties as TypedElement);
  if (change) {
    const previous = importTableRowProperties(change.trPr ?? {});
    // As for a table, the earlier properties come first and the revision gets both states.
    const styles = (row.styles.ownStyles = TableRowStyles.new({ trPr: previous }));
    const options = { equalValuesDiff: {} };
    context.revisionsBuilder.markWithChangeRevision(styles, change, { trPr: previous }, { trPr: current }, options);
  } else setInitialOwnStyles(row, { trPr: current });
  // These are the values after the revision, so the column count uses the same gap as
  // `firstGridColumnOf`.
  return current;
}
