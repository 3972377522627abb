import { mergeIndexOf, type SheetFilter } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";

/** A cell in the header of a filter. It may be merged over several columns, and then has one button all the same. */
export interface HeaderCell {
  /** The row and the column that hold its text. */
  readonly root: readonly [row: number, col: number];
  /** The columns of the filter that it stands over. */
  readonly first: number;
  readonly last: number;
  /** The one that its button is for: the first, unless another one has a condition. Nothing where the file wants no button. */
  readonly filtered: number | undefined;
}

export function headerCellAt(filter: SheetFilter, column: number): HeaderCell {
  const { range, place, filtered, withoutButton } = filter;
  const [row, left, , right] = range;
  const merge = mergeIndexOf(commandManager.model.worksheet[place.sheet]!).at(row, column)?.range;
  const [top, start, , end] = merge ?? [row, column, row, column];
  const [first, last] = [Math.max(start, left), Math.min(end, right)];
  const columns = Array.from({ length: last - first + 1 }, (_, at) => first + at);
  const offered = columns.filter((own) => !withoutButton.has(own - left));
  return {
    root: [top, start],
    first,
    last,
    filtered: offered.find((own) => filtered.has(own - left)) ?? offered[0],
  };
}
