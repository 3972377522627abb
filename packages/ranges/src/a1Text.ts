import { isWholeColumns, isWholeRows, MAX_COLUMNS, MAX_ROWS, type Range } from "./Range.ts";

/** Returns "A" for column 0, and "AA" for column 26. */
export function columnName(col: number): string {
  const letter = String.fromCharCode(65 + (col % 26));
  return col < 26 ? letter : columnName(Math.floor(col / 26) - 1) + letter;
}

/** Returns "B3" for row 2 and column 1. */
export function cellText(row: number, col: number): string {
  return columnName(col) + (row + 1);
}

/** Formats a range as "B3", "B3:C4", "B:C" or "3:4". The whole sheet is written as all its rows. */
export function toA1Text(range: Range): string {
  const [top, left, bottom, right] = range;
  if (isWholeRows(range)) return isWholeColumns(range) ? `1:${MAX_ROWS}` : `${top + 1}:${bottom + 1}`;
  if (isWholeColumns(range)) return `${columnName(left)}:${columnName(right)}`;
  return top === bottom && left === right ? cellText(top, left) : `${cellText(top, left)}:${cellText(bottom, right)}`;
}

/**
 * Parses the output of `toA1Text`, also with "$" and with exchanged corners. Returns `undefined` for a reference that
 * isn't valid on a sheet.
 */
export function fromA1Text(text: string): Range | undefined {
  const colon = text.indexOf(":");
  const from = readCorner(text, 0, colon < 0 ? text.length : colon);
  const to = colon < 0 ? from : readCorner(text, colon + 1, text.length);
  if (!from || !to) return undefined;
  const isSameForm = from[0] < 0 === to[0] < 0 && from[1] < 0 === to[1] < 0;
  if (!isSameForm || (colon < 0 && (from[0] < 0 || from[1] < 0))) return undefined;
  return [Math.min(from[0], to[0]), Math.min(from[1], to[1]), Math.max(from[0], to[0]), Math.max(from[1], to[1])];
}

/**
 * Parses "B3", "B" or "3" between two indexes of a string. A sheet may have 50,000 references, for which a regular
 * expression is too slow.
 */
function readCorner(text: string, start: number, end: number): [row: number, col: number] | undefined {
  const afterSign = (at: number) => (text[at] === "$" ? at + 1 : at);
  const firstLetter = afterSign(start);
  let at = firstLetter;
  let col = 0;
  for (; at < end && isLetter(text.charCodeAt(at)); at++) col = col * 26 + (text.charCodeAt(at) & 31);
  if (at - firstLetter > 3) return undefined;
  if (at === end && col) return col <= MAX_COLUMNS ? [-1, col - 1] : undefined;
  let row = 0;
  for (at = afterSign(col ? at : start); at < end; at++) {
    const digit = text.charCodeAt(at) - 0x30;
    if (digit < 0 || digit > 9) return undefined;
    row = row * 10 + digit;
  }
  return row > 0 && row <= MAX_ROWS && col <= MAX_COLUMNS ? [row - 1, col - 1] : undefined;
}

function isLetter(code: number): boolean {
  const capital = code & ~0x20;
  return capital >= 0x41 && capital <= 0x5a;
}
