import { columnName, MAX_COLUMNS, MAX_ROWS, type Range } from "@zorvy/ranges";

type Marker = "$" | "";

/** For each number of a range, "$" if it is absolute. */
export type AbsoluteMarkers = readonly [Marker, Marker, Marker, Marker];

/** The cells of a reference on its sheet. */
export interface ReferenceAddress {
  /**
   * From the top left to the bottom right cell. Whole columns have -1 for their rows, and whole rows -1 for their
   * columns.
   */
  readonly path: Range;
  readonly absMap: AbsoluteMarkers;
}

/**
 * One end of a reference: `$B$2`, or the `B` or `2` of whole columns or rows, for which the other number is missing.
 */
export interface AddressEnd {
  readonly row: number;
  readonly column: number;
  readonly rowMarker: Marker;
  readonly columnMarker: Marker;
  /** The position after it in the text. */
  readonly end: number;
}

const DOLLAR = 0x24;

/** Parses the end of a reference at `start`. Returns `undefined` if it is outside the sheet. */
export function parseAddressEnd(text: string, start: number): AddressEnd | undefined {
  const isFirstMarked = text.charCodeAt(start) === DOLLAR;
  let end = isFirstMarked ? start + 1 : start;
  let column = 0;
  for (let letter = letterAt(text, end); letter; letter = letterAt(text, ++end)) column = column * 26 + letter;
  const isRowMarked = column ? text.charCodeAt(end) === DOLLAR : isFirstMarked;
  if (column && isRowMarked) end++;
  const rowStart = end;
  let row = 0;
  for (let code = text.charCodeAt(end); code >= 0x30 && code <= 0x39; code = text.charCodeAt(++end)) {
    row = row * 10 + code - 0x30;
  }
  if (column > MAX_COLUMNS || row > MAX_ROWS) return undefined;
  if (row === 0 && (column === 0 || isRowMarked || end > rowStart)) return undefined;
  const columnMarker = column && isFirstMarked ? "$" : "";
  return { row: row - 1, column: column - 1, rowMarker: isRowMarked ? "$" : "", columnMarker, end };
}

/** Returns 1 to 26 for a letter, in either case, and 0 for any other character. */
function letterAt(text: string, index: number): number {
  const letter = (text.charCodeAt(index) | 0x20) - 0x60;
  return letter >= 1 && letter <= 26 ? letter : 0;
}

/** Whether the end of a reference is a cell, not a row or column. */
export function isCellEnd(side: AddressEnd): boolean {
  return side.row >= 0 && side.column >= 0;
}

/** Returns the address between two ends, whichever corners they are. Each marker stays with its number. */
export function addressOfEnds(first: AddressEnd, last: AddressEnd): ReferenceAddress {
  return orderCorners({
    path: [first.row, first.column, last.row, last.column],
    absMap: [first.rowMarker, first.columnMarker, last.rowMarker, last.columnMarker],
  });
}

/** Returns an address with its corners ordered from the top left to the bottom right. */
export function orderCorners(address: ReferenceAddress): ReferenceAddress {
  const { path, absMap } = address;
  if (path[0] <= path[2] && path[1] <= path[3]) return address;
  const [top, bottom] = path[0] <= path[2] ? ([0, 2] as const) : ([2, 0] as const);
  const [left, right] = path[1] <= path[3] ? ([1, 3] as const) : ([3, 1] as const);
  return {
    path: [path[top], path[left], path[bottom], path[right]],
    absMap: [absMap[top], absMap[left], absMap[bottom], absMap[right]],
  };
}

/** Returns the text of an address. `secondPrefix` is a repeated sheet after the colon. */
export function addressText({ path, absMap }: ReferenceAddress, isCell: boolean, secondPrefix = ""): string {
  // There is no notation for the whole sheet, so all rows are used.
  if (path[0] < 0 && path[1] < 0) return `$1:${secondPrefix}$${MAX_ROWS}`;
  const first = sideText(path[0], path[1], absMap[0], absMap[1]);
  if (isCell && path[0] === path[2] && path[1] === path[3] && path[0] >= 0 && path[1] >= 0) return first;
  return `${first}:${secondPrefix}${sideText(path[2], path[3], absMap[2], absMap[3])}`;
}

function sideText(row: number, column: number, rowMarker: Marker, columnMarker: Marker): string {
  return (column < 0 ? "" : columnMarker + columnName(column)) + (row < 0 ? "" : rowMarker + (row + 1));
}
