import { isSameText } from "@zorvy/i18n";
import { type CellPath, containsCell, fromA1Text, limitRangeToGrid } from "@zorvy/ranges";
import { CellKind, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { PivotFilter } from "../functions/FunctionImplementation.ts";
import type { Scalar } from "../values/Value.ts";
import { serialNumberOfIsoDate } from "./serialNumberOfIsoDate.ts";

type PivotTable = PartNode<"s:CT_pivotTableDefinition">;
type CacheField = PartNode<"s:CT_CacheField">;

/** A row or column of values: the items that it belongs to, by field, and the index of its data field. */
interface Line {
  readonly items: ReadonlyMap<number, number>;
  readonly data: number;
}

/** The index that represents the data fields among the other fields, if there are several. */
const DATA_FIELD = -2;

/**
 * Returns the cell in which a pivot table shows the total of a data field for some items. `undefined` if the table
 * doesn't show that, or if the given cell isn't in a pivot table.
 */
export function findPivotCell(
  model: SpreadsheetModel,
  [sheet, row, column]: CellPath,
  dataName: string,
  filters: readonly PivotFilter[],
): CellPath | undefined {
  const worksheet = model.worksheet[sheet]!;
  const rangeOf = ({ location }: PivotTable) => limitRangeToGrid(fromA1Text(location?.ref ?? "") ?? [0, 0, -1, -1]);
  const table = worksheet.pivotTables.find((other) => containsCell(rangeOf(other), row, column));
  if (!table) return undefined;
  const caches = model.workbook.pivotCaches?.pivotCache ?? [];
  const fields = caches.find(({ cacheId }) => cacheId === table.cacheId)?.definition?.cacheFields?.cacheField ?? [];

  const data = (table.dataFields?.dataField ?? []).findIndex(
    ({ name = "", fld = 0 }) => isSameText(name, dataName) || isSameText(fields[fld]?.name ?? "", dataName),
  );
  const wanted = new Map<number, number>();
  for (const [name, item] of filters) {
    const field = fields.findIndex((other, at) =>
      [other.name, other.caption, table.pivotFields?.pivotField[at]?.name].some((own) => own && isSameText(own, name)),
    );
    const place = findItem(table, fields, field, item);
    if (place < 0) return undefined;
    wanted.set(field, place);
  }
  for (const { fld = 0, item } of table.pageFields?.pageField ?? []) {
    if (wanted.has(fld) && wanted.get(fld) !== item) return undefined;
    wanted.delete(fld);
  }

  const rowLines = linesOf(table.rowFields?.field ?? [], table.rowItems?.i ?? []);
  const columnLines = linesOf(table.colFields?.field ?? [], table.colItems?.i ?? []);
  const [top, left] = rangeOf(table);
  const { firstDataRow = 0, firstDataCol = 0 } = table.location!;
  for (const [r, rowLine] of rowLines.entries()) {
    for (const [c, columnLine] of columnLines.entries()) {
      if (Math.max(rowLine.data, columnLine.data) !== data) continue;
      if (rowLine.items.size + columnLine.items.size !== wanted.size) continue;
      const items = [...rowLine.items, ...columnLine.items];
      if (items.some(([field, item]) => wanted.get(field) !== item)) continue;
      const cell = [sheet, top + firstDataRow + r, left + firstDataCol + c] as const;
      // The header of a group has no values if its total is below it.
      if (worksheet.sheetData.kindAt(cell[1], cell[2]) > CellKind.Blank) return cell;
    }
  }
  return undefined;
}

function linesOf(fields: readonly { readonly x?: number }[], rows: readonly PartNode<"s:CT_I">[]): Line[] {
  let last: readonly number[] = [];
  return rows.map(({ t = "data", r = 0, i = 0, x }) => {
    last = [...last.slice(0, r), ...x.map(({ v = 0 }) => v)];
    const items = new Map<number, number>();
    if (t !== "grand") {
      last.forEach((item, at) => {
        const field = fields[at]?.x ?? DATA_FIELD;
        if (field !== DATA_FIELD) items.set(field, item);
      });
    }
    return { items, data: i };
  });
}

/** Returns the index of the item with the sought value within its field, or -1. */
function findItem(table: PivotTable, fields: readonly CacheField[], field: number, sought: Scalar): number {
  const cacheField = fields[field];
  const known = (cacheField?.fieldGroup?.groupItems ?? cacheField?.sharedItems)?.items ?? [];
  return (table.pivotFields?.pivotField[field]?.items?.item ?? []).findIndex(({ x, n }) => {
    if (x === undefined) return false;
    const item = known[x];
    const value = item && "v" in item ? item.v : "";
    if (n !== undefined && isSameText(n, String(sought))) return true;
    if (item?.t_ === "d" && typeof sought === "number") return serialNumberOfIsoDate(String(value)) === sought;
    return isSameText(String(value), String(sought ?? ""));
  });
}
