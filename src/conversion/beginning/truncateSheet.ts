import { fromA1Text } from "@zorvy/ranges";

/**
 * The numbers of rows to keep above and below the position at which a sheet opens. No screen shows more, at any zoom.
 */
const ROWS_ABOVE = 100;
const ROWS_BELOW = 400;
/** If these rows contain more text, reading them takes as long as reading most whole workbooks. */
const MAX_BYTES = 4_000_000;

const DATA_START = "<sheetData>";
const DATA_END = "</sheetData>";
const ROW = "<row ";

/** Elements after the cells that affect the first screen. */
const SHOWN_PARTS = /<(autoFilter|mergeCells|tableParts)\b(?:[^>]*\/>|[\s\S]*?<\/\1>)/g;

const HIDDEN_ROW = /<row\s[^>]*\shidden="(?:1|true)"/;

export interface TruncatedSheet {
  xml: string;
  /** The first row that is included, and the row after the last one. */
  rows: [first: number, end: number];
}

/**
 * Returns the XML of a sheet with only the rows that are visible when it opens. The last row is included too, so that
 * the scroll bar and headers have their final size. Returns undefined if the first screen depends on other rows.
 */
export function truncateSheet(sheet: Buffer): TruncatedSheet | undefined {
  const start = sheet.indexOf(DATA_START) + DATA_START.length;
  const end = sheet.lastIndexOf(DATA_END);
  if (start < DATA_START.length || end < start) return undefined;
  const [head, tail] = [sheet.toString("utf8", 0, start), sheet.toString("utf8", end)];
  // Colour scales can depend on the values of all cells.
  if (tail.includes("onditionalFormatting")) return undefined;

  const offsetOf = (row: number) => findRow(sheet, row + 1, start, end);
  const { frozenRow, topRow, activeRow } = placesIn(head);
  const rows: TruncatedSheet["rows"] = [Math.max(topRow - ROWS_ABOVE, 0), topRow + ROWS_BELOW];
  const stretches = [[frozenRow, frozenRow + ROWS_ABOVE], rows, [activeRow, activeRow + 1]] as const;
  // Rows without cells may follow the last row that has some.
  const lastCell = sheet.lastIndexOf("<c ", end);
  const last = [sheet.lastIndexOf(ROW, lastCell), nextRow(sheet, lastCell, end)];
  const wanted = [...stretches.map((rows) => rows.map(offsetOf)), last];
  let [xml, at] = [head, start];
  for (const stretch of wanted.sort(([a], [b]) => a! - b!)) {
    const [from, to] = stretch;
    if (to! <= at) continue;
    if (to! - Math.max(from!, at) > MAX_BYTES) return undefined;
    const cells = sheet.toString("utf8", Math.max(from!, at), to);
    // The last row isn't visible yet. Its texts are often at the end of the shared strings, so all of them would have
    // to be read.
    xml += stretch === last ? cells.replaceAll(' t="s"', "") : cells;
    at = to!;
  }
  // If some of these rows are hidden, rows further down are visible, too.
  if (HIDDEN_ROW.test(xml)) return undefined;
  return { xml: `${xml}${DATA_END}${(tail.match(SHOWN_PARTS) ?? []).join("")}</worksheet>`, rows };
}

/** Returns the first frozen row, the first scrolling row and the row of the active cell when the sheet opens. */
function placesIn(head: string) {
  const rowOf = (pattern: RegExp) => Math.max(fromA1Text(pattern.exec(head)?.[1] ?? "A1")?.[0] ?? 0, 0);
  const frozenRow = rowOf(/<sheetView\b[^>]*\stopLeftCell="([^"]+)"/);
  const isFrozen = /<pane\b[^>]*\sstate="frozen/.test(head);
  const topRow = isFrozen ? rowOf(/<pane\b[^>]*\stopLeftCell="([^"]+)"/) : frozenRow;
  return { frozenRow, topRow, activeRow: rowOf(/<selection\b[^>]*\sactiveCell="([^"]+)"/) };
}

/** Returns the offset of the first row with at least this number, by a binary search between two offsets. */
function findRow(sheet: Buffer, number: number, start: number, end: number): number {
  let [low, high] = [start, end];
  while (low < high) {
    const middle = (low + high) >> 1;
    const row = sheet.indexOf(ROW, middle);
    if (row < 0 || row >= high || numberAt(sheet, row) >= number) high = middle;
    else low = row + 1;
  }
  return nextRow(sheet, low, end);
}

function nextRow(sheet: Buffer, from: number, end: number): number {
  const found = sheet.indexOf(ROW, from);
  return found < 0 || found > end ? end : found;
}

function numberAt(sheet: Buffer, row: number): number {
  const tag = sheet.toString("latin1", row, sheet.indexOf(">", row));
  return Number(/\sr="(\d+)"/.exec(tag)?.[1]);
}

/**
 * Returns the XML of a sheet without its cells. The first bytes are enough for this. Returns undefined if they end
 * before the cells.
 */
export function sheetWithoutCells(start: Buffer): string | undefined {
  const end = start.indexOf("<sheetData");
  return end < 0 ? undefined : `${start.toString("utf8", 0, end)}<sheetData/></worksheet>`;
}

/** Returns the XML of the shared strings with only the first `count` of them. */
export function truncateSharedStrings(strings: Buffer, count: number): string | undefined {
  let end = strings.indexOf("<si");
  for (let left = count; left > 0 && end >= 0; left--) end = strings.indexOf("<si", end + 1);
  return end < 0 ? undefined : `${strings.toString("utf8", 0, end)}</sst>`;
}
