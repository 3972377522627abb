/*
 * Turns a table of the model into its `w:tbl` element. `writeTable` first settles which column
 * widths apply: the grid from the file, the displayed widths or the model's own. It then passes
 * these to `writeTableRow` for one row after the other, and finally adds the properties, the grid
 * and their tracked changes. The choice of grid comes first because the widths of the cells depend
 * on it.
 */
import { compareStructural } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import { TableRowIdentity } from "../../common/identities.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import { type TaggedElement, wrapInStructuredTags } from "../../elements/structuredTags.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { exportTableProperties } from "../properties/tableProperties.ts";
import { renumberRevision, revisionsToWrite, writePropertyChange } from "../revisions/revisionElements.ts";
import { tableRevisionsEnabled } from "../revisions/revisionSwitches.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import type { TableNode } from "./TableNode.ts";
import { writeTableRow } from "./writeTableRow.ts";

export function* writeTable(table: TableNode, context: ExportContext): Task<TypedElement> {
  const { __grid: gridAsRead, ...unsupported } = table.unsupported;
  const displayed = findShownGrid(table, context);
  // Strict programs report an error for a grid without columns, so it is only kept for unchanged tables.
  const canKeepGrid = !displayed && Boolean(gridAsRead?.length || table.root.isAsRead?.(table));
  // Only as many columns as the model's grid has are compared, so further columns in the file
  // don't count as a change.
  const isGridAsRead = canKeepGrid && compareStructural(table.grid ?? [], gridAsRead?.slice(0, table.grid?.length));
  const columnCount = isGridAsRead ? 0 : countGridColumns(table);
  const ownGrid = displayed ?? table.grid;
  // A grid with fewer widths than there are columns is dropped as a whole. The rows then get
  // `undefined` rather than the placeholder widths, so cells keep their preferred widths.
  const grid = isGridAsRead ? gridAsRead : (ownGrid?.length ?? 0) < columnCount ? undefined : ownGrid;
  // Programs reject rows that are longer than the grid. These widths are small enough not to be taken for actual ones.
  const writtenGrid = grid ?? Array<number>(columnCount).fill(1);
  const rows: TaggedElement[] = [];
  for (let row = table.firstChild; row; row = row.nextSibling) {
    if (!TableRowIdentity.is(row)) continue;
    const element = yield* writeTableRow(row, { grid, isGridAsRead }, context);
    rows.push({ element, tags: row.unsupported.__tags });
  }
  // The unsupported properties come first, so that the ones written here win.
  return {
    ...unsupported,
    __type: "w:CT_Tbl",
    __tag: "tbl",
    _id: savedIdOf(table),
    tblPr: writeProperties(table, context),
    tblGrid: { ...writeGrid(writtenGrid, "w:CT_TblGrid"), tblGridChange: writeGridChange(table, context) },
    children: wrapInStructuredTags(rows, context.boundData),
  };
}

/** Returns the displayed widths of the columns if they differ from the stored ones. */
function findShownGrid(table: TableNode, { options }: ExportContext): readonly number[] | undefined {
  const displayed = options.columnWidthsOf?.(table);
  // Differences below 1 are ignored. Stored widths of 10 and 10 with displayed ones of 14 and 6
  // differ by 4, so the displayed grid is used. A column without a stored width counts as 0.
  return displayed?.some((width, column) => Math.abs(width - (table.grid?.[column] ?? 0)) >= 1) ? displayed : undefined;
}

function countGridColumns({ meta }: TableNode): number {
  // The last cell of a row tells where the row ends: with `gridColumn` 2 the row needs 3 columns.
  // A row without cells needs -1 + 1 = 0.
  return meta.matrix.reduce((most, row) => Math.max(most, (row.at(-1)?.gridColumn ?? -1) + 1), 0);
}

function writeGrid(grid: readonly number[] | undefined, type: TypeName): TypedElement {
  const children = grid?.map((w): TypedElement => ({ __type: "w:CT_TblGridCol", __tag: "gridCol", w }));
  return { __type: type, __tag: "tblGrid", children };
}

function writeGridChange({ orignialGrid }: TableNode, context: ExportContext): TypedElement | undefined {
  if (!orignialGrid || !tableRevisionsEnabled) return undefined;
  const tblGrid = writeGrid(orignialGrid, "w:CT_TblGridBase");
  return renumberRevision({ __type: "w:CT_TblGridChange", __tag: "tblGridChange", tblGrid }, context);
}

function writeProperties(table: TableNode, context: ExportContext): TypedElement {
  const ownStyles = peekOwnStyles(table);
  // The table's own styles hold the formatting before a tracked change, and `change.result` the
  // formatting after it. The element shows the latter, with the former inside `tblPrChange`.
  const { change } = revisionsToWrite(ownStyles);
  const own = ownStyles?.tblPr ?? {};
  const element = exportTableProperties(change ? (change.result.tblPr ?? {}) : own, "w:CT_TblPr");
  if (change) {
    const previous = exportTableProperties(own, "w:CT_TblPrBase");
    element.tblPrChange = writePropertyChange(change, "tblPr", previous, context);
  }
  return element;
}
