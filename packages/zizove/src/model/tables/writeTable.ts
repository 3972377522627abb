import { compareStructural } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import { TableRowIdentity } from "../../common/identities.ts";
import { type TaggedElement, wrapInStructuredTags } from "../../elements/structuredTags.ts";
import { writtenId } from "../../elements/writtenId.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { exportTableProperties } from "../properties/tableProperties.ts";
import { renumberRevision, writePropertyChange } from "../revisions/revisionElements.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import type { TableNode } from "./TableNode.ts";
import { writeTableRow } from "./writeTableRow.ts";

export function* writeTable(table: TableNode, context: ExportContext): Task<TypedElement> {
  const { __grid: gridAsRead, ...unsupported } = table.unsupported;
  const isGridAsRead = compareStructural(table.grid, gridAsRead?.slice(0, table.grid?.length));
  const grid = isGridAsRead ? gridAsRead : table.grid;
  const rows: TaggedElement[] = [];
  for (let row = table.firstChild; row; row = row.nextSibling) {
    if (!TableRowIdentity.is(row)) continue;
    const element = yield* writeTableRow(row, { grid, isGridAsRead }, context);
    rows.push({ element, tags: row.unsupported.__tags });
  }
  return {
    ...unsupported,
    __type: "w:CT_Tbl",
    __tag: "tbl",
    _id: writtenId(table),
    tblPr: writeProperties(table, context),
    tblGrid: { ...writeGrid(grid, "w:CT_TblGrid"), tblGridChange: writeGridChange(table, context) },
    children: wrapInStructuredTags(rows),
  };
}

function writeGrid(grid: readonly number[] | undefined, type: TypeName): TypedElement {
  const children = grid?.map((w): TypedElement => ({ __type: "w:CT_TblGridCol", __tag: "gridCol", w }));
  return { __type: type, __tag: "tblGrid", children };
}

function writeGridChange({ orignialGrid }: TableNode, context: ExportContext): TypedElement | undefined {
  if (!orignialGrid) return undefined;
  const tblGrid = writeGrid(orignialGrid, "w:CT_TblGridBase");
  return renumberRevision({ __type: "w:CT_TblGridChange", __tag: "tblGridChange", tblGrid }, context);
}

function writeProperties(table: TableNode, context: ExportContext): TypedElement {
  const { change, tblPr: own = {} } = peekOwnStyles(table) ?? {};
  const element = exportTableProperties(change ? (change.result.tblPr ?? {}) : own, "w:CT_TblPr");
  if (change) {
    const previous = exportTableProperties(own, "w:CT_TblPrBase");
    element.tblPrChange = writePropertyChange(change, "tblPr", previous, context);
  }
  return element;
}
