/*
 * Turns a table element into a `TableNode` with its rows, grid and revisions. Rows are read from
 * the last to the first and each is prepended, so the content that follows a marker is already in
 * the tree when the marker is read. Each row reports how many grid columns it covers, and the
 * largest number limits the grid. Work that needs the finished tree comes after the loop.
 */
import type { Task } from "@zorvy/utils";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { type TaggedElement, unwrapStructuredTags } from "../../elements/structuredTags.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { importTableProperties } from "../properties/tableProperties.ts";
import type { RevisionElements } from "../revisions/RevisionsBuilder.ts";
import { type RevisionElement, separateRevision } from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled, trackedChangesEnabled } from "../revisions/revisionSwitches.ts";
import { setInitialOwnStyles } from "../styles/setInitialOwnStyles.ts";
import { moveMarkersIntoText, readMarkerBetweenCells } from "./markersBetweenCells.ts";
import { readTableRow } from "./readTableRow.ts";
import { repairOrphanMergeContinuations } from "./repairOrphanMergeContinuations.ts";
import { TableNode } from "./TableNode.ts";

/** Reads a table, and inserts it at the start of its parent. */
export function* readTable(element: Typed<"w:CT_Tbl">, parent: ModelTreeNode, context: ImportContext): Task<void> {
  const { tblPr, tblGrid, children, _id, __type, __tag, __prefix, ...unsupported } = element;
  const table = new TableNode(_id);
  parent.prepend(table);
  if (tblPr) readProperties(tblPr, table, context);

  const rows = unwrapStructuredTags(children);
  // Determined before any row is read, because each row has to know which kinds the table already
  // carries. Insertion and deletion are judged separately.
  const revisions = { ins: commonRevision(rows, "ins"), del: commonRevision(rows, "del") };
  context.revisionsBuilder.markWithRevisions(table, revisions);
  let columnCount = 0;
  for (const row of rows.reverse()) {
    if (row.element.__type !== "w:CT_Row") readMarkerBetweenCells(row.element, table, context);
    else columnCount = Math.max(columnCount, yield* readTableRow(row, table, revisions, context));
  }
  // Markers after the last row were read while the table was still empty, so they had no following
  // text and went into the table itself.
  moveMarkersIntoText(table);

  const grid = readGrid(tblGrid);
  // Widths beyond the widest row are dropped: five widths with rows of at most three columns leave
  // three. Missing widths aren't filled in.
  table.grid = grid?.slice(0, columnCount);
  // An empty array means that the earlier grid had no columns, `undefined` that there is no
  // earlier grid. `calcGridWithAppliedRevisions` tells them apart when a change is rejected.
  if (tableRevisionsEnabled && tblGrid?.tblGridChange)
    table.orignialGrid = readGrid(tblGrid.tblGridChange.tblGrid as typeof tblGrid) ?? [];
  // The original grid is kept, because the preferred widths of cells can differ from it. Both are saved unchanged until
  // the grid is edited.
  table.unsupported = { ...unsupported, __grid: grid ?? [] };
  // Has to wait for all rows: while a cell is read, the row above it doesn't exist yet.
  repairOrphanMergeContinuations(table);
}

function readProperties(tblPr: Typed<"w:CT_TblPr">, table: TableNode, context: ImportContext) {
  const { revision: change, properties } = separateRevision(tblPr, "tblPrChange", tableRevisionsEnabled);
  const current = importTableProperties(properties);
  if (change) {
    const previous = importTableProperties(change.tblPr ?? {});
    // The own styles start with the earlier properties, and the revision then receives both
    // states.
    const styles = table.styles.ownStyles.update({ tblPr: previous });
    const options = { equalValuesDiff: {} };
    context.revisionsBuilder.markWithChangeRevision(styles, change, { tblPr: previous }, { tblPr: current }, options);
  } else if (Object.keys(current).length) setInitialOwnStyles(table, { tblPr: current });
}

/** Returns the widths of the columns, or `undefined` if there are none. */
function readGrid(tblGrid: Typed<"w:CT_TblGrid"> | undefined): number[] | undefined {
  const columns: readonly TypedElement[] = tblGrid?.children ?? [];
  // A column without a width gets 1 instead of being skipped, so the later widths keep their
  // index.
  return columns.length ? columns.map(({ w = 1 }) => w as number) : undefined;
}

/** Returns the insertion or deletion of a whole table: all rows have a revision with the same author and date. */
function commonRevision(rows: readonly TaggedElement[], kind: keyof RevisionElements): RevisionElement | undefined {
  if (!trackedChangesEnabled) return undefined;
  let common: RevisionElement | undefined;
  for (const { element } of rows) {
    if (element.__type !== "w:CT_Row") continue;
    const mark = (element as Typed<"w:CT_Row">).trPr?.[kind];
    // A single row without the mark, or with another author or date, is enough to leave the marks
    // to the rows.
    if (!mark || (common && (mark.author !== common.author || mark.date !== common.date))) return undefined;
    common ??= mark as RevisionElement;
  }
  return common;
}
