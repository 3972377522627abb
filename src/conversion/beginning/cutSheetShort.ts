import { fromA1Text } from "@zorvy/ranges";

/** So many rows are more than a screen shows at any zoom, above and below the place where a sheet opens. */
const ROWS_ABOVE = 100;
const ROWS_BELOW = 400;
/** With more text in so few rows, they would take as long as the whole of most workbooks. */
const MOST_BYTES = 4_000_000;

const DATA_START = "<sheetData>";
const DATA_END = "</sheetData>";
const ROW = "<row ";

/** What stands behind the cells and shows in the first screen. */
const SHOWN_PARTS = /<(autoFilter|mergeCells|tableParts)\b(?:[^>]*\/>|[\s\S]*?<\/\1>)/g;

const HIDDEN_ROW = /<row\s[^>]*\shidden="(?:1|true)"/;

export interface ShortSheet {
  xml: string;
  /** The rows that are there, from the first up to before the second. */
  rows: [first: number, end: number];
}

/**
 * The XML of a sheet with only those of its rows that are seen when it opens, and with the last one, so that its scroll
 * bar and headers are as they will be. Nothing for a sheet whose first screen depends on more than that.
 */
export function cutSheetShort(sheet: Buffer): ShortSheet | undefined {
  const start = sheet.indexOf(DATA_START) + DATA_START.length;
  const end = sheet.lastIndexOf(DATA_END);
  if (start < DATA_START.length || end < start) return undefined;
  const [head, tail] = [sheet.toString("utf8", 0, start), sheet.toString("utf8", end)];
  // Colours may go by the values of all cells.
  if (tail.includes("onditionalFormatting")) return undefined;

  const offsetOf = (row: number) => findRow(sheet, row + 1, start, end);
  const { frozenRow, topRow, activeRow } = placesIn(head);
  const rows: ShortSheet["rows"] = [Math.max(topRow - ROWS_ABOVE, 0), topRow + ROWS_BELOW];
  const stretches = [[frozenRow, frozenRow + ROWS_ABOVE], rows, [activeRow, activeRow + 1]] as const;
  // Empty rows may follow the last one that has cells.
  const lastCell = sheet.lastIndexOf("<c ", end);
  const last = [sheet.lastIndexOf(ROW, lastCell), nextRow(sheet, lastCell, end)];
  const wanted = [...stretches.map((rows) => rows.map(offsetOf)), last];
  let [xml, at] = [head, start];
  for (const stretch of wanted.sort(([a], [b]) => a! - b!)) {
    const [from, to] = stretch;
    if (to! <= at) continue;
    if (to! - Math.max(from!, at) > MOST_BYTES) return undefined;
    const cells = sheet.toString("utf8", Math.max(from!, at), to);
    // Nobody sees the last row yet, and its texts often stand at the end of the shared strings: all of them would be
    // read.
    xml += stretch === last ? cells.replaceAll(' t="s"', "") : cells;
    at = to!;
  }
  // With hidden rows among them, others are seen that lie further down.
  if (HIDDEN_ROW.test(xml)) return undefined;
  return { xml: `${xml}${DATA_END}${(tail.match(SHOWN_PARTS) ?? []).join("")}</worksheet>`, rows };
}

/** Where a sheet opens: its first frozen row, the first of those that scroll, and that of the active cell. */
function placesIn(head: string) {
  const rowOf = (pattern: RegExp) => Math.max(fromA1Text(pattern.exec(head)?.[1] ?? "A1")?.[0] ?? 0, 0);
  const frozenRow = rowOf(/<sheetView\b[^>]*\stopLeftCell="([^"]+)"/);
  const isFrozen = /<pane\b[^>]*\sstate="frozen/.test(head);
  const topRow = isFrozen ? rowOf(/<pane\b[^>]*\stopLeftCell="([^"]+)"/) : frozenRow;
  return { frozenRow, topRow, activeRow: rowOf(/<selection\b[^>]*\sactiveCell="([^"]+)"/) };
}

/** Where the first row begins that has a number or a higher one, between two places of a text in which they rise. */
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
 * The XML of a sheet without its cells. It needs only the first bytes, and returns nothing when they don't reach that
 * far.
 */
export function headOfSheet(start: Buffer): string | undefined {
  const end = start.indexOf("<sheetData");
  return end < 0 ? undefined : `${start.toString("utf8", 0, end)}<sheetData/></worksheet>`;
}

/** The XML of the shared strings with only so many of them. */
export function cutStringsShort(strings: Buffer, count: number): string | undefined {
  let end = strings.indexOf("<si");
  for (let left = count; left > 0 && end >= 0; left--) end = strings.indexOf("<si", end + 1);
  return end < 0 ? undefined : `${strings.toString("utf8", 0, end)}</sst>`;
}
