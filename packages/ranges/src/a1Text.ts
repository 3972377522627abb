import { isWholeColumns, isWholeRows, MAX_COLUMNS, MAX_ROWS, type Range } from "./Range.ts";

/** "A" for column 0, "AA" for 26. */
export function columnName(col: number): string {
  const letter = String.fromCharCode(65 + (col % 26));
  return col < 26 ? letter : columnName(Math.floor(col / 26) - 1) + letter;
}

/** The reverse of `columnName`, for letters of either case. */
export function columnIndex(name: string): number {
  let number = 0;
  for (let at = 0; at < name.length; at++) number = number * 26 + (name.charCodeAt(at) & 31);
  return number - 1;
}

/** "B3" for row 2 and column 1. */
export function cellText(row: number, col: number): string {
  return columnName(col) + (row + 1);
}

/** "B3", "B3:C4", "B:C" or "3:4". The whole sheet is written as all its rows. */
export function toA1Text(range: Range): string {
  const [top, left, bottom, right] = range;
  if (isWholeRows(range)) return isWholeColumns(range) ? `1:${MAX_ROWS}` : `${top + 1}:${bottom + 1}`;
  if (isWholeColumns(range)) return `${columnName(left)}:${columnName(right)}`;
  return top === bottom && left === right ? cellText(top, left) : `${cellText(top, left)}:${cellText(bottom, right)}`;
}

/** Reads what `toA1Text` writes, also with "$" and with its corners exchanged. Nothing for what isn't on a sheet. */
export function fromA1Text(text: string): Range | undefined {
  const corners = text.split(":").map(readCorner);
  const [from, to] = [corners[0], corners.at(-1)];
  if (!from || !to || corners.length > 2) return undefined;
  const isSameForm = from.every((line, axis) => line < 0 === to[axis]! < 0);
  if (!isSameForm || (corners.length === 1 && from.includes(-1))) return undefined;
  return [Math.min(from[0], to[0]), Math.min(from[1], to[1]), Math.max(from[0], to[0]), Math.max(from[1], to[1])];
}

function readCorner(text: string): [row: number, col: number] | undefined {
  const [, letters = "", digits] = /^(?:\$?([A-Z]{1,3}))?(?:\$?0*([1-9]\d*))?$/i.exec(text) ?? [];
  const [row, col] = [Number(digits ?? 0) - 1, columnIndex(letters)];
  return (letters || digits) && row < MAX_ROWS && col < MAX_COLUMNS ? [row, col] : undefined;
}
