import type { Measurement } from "./MeasureState.ts";

/** A row of the report: all calls with the same label within the calls of the parent row. */
interface Row {
  label: string;
  depth: number;
  count: string;
  /** Total and mean duration. */
  times: [sum: string, mean: string];
  start: number;
  records: Measurement[];
}

const RESET = "\u001B[0m";
const bold = (text: string) => `\u001B[1m${text}${RESET}`;
const cyan = (text: string) => `\u001B[36m${text}${RESET}`;

/** Formats measured calls as a timeline for a terminal: one row for each label, below the row of its callers. */
export function printMeasurements(roots: Measurement[]): string {
  const rows = makeRows(roots, 0);
  const earliest = Math.min(...rows.map((row) => row.start));
  const span = latestEnd(rows) - earliest;
  const labelWidths = rows.map(({ label, depth, count }) => 2 * depth + `${label} (×${count})`.length);
  const timeWidths = rows.map(({ times: [sum, mean] }) => `Σ=${sum} μ=${mean}`.length);
  const [labelWidth, timeWidth] = [Math.max(0, ...labelWidths), Math.max(0, ...timeWidths)];
  const barWidth = Math.max(0, lineWidth() - labelWidth - timeWidth - 3);

  const lines = rows.map(({ label, depth, count, times: [sum, mean], records }, index) => {
    const name = `${" ".repeat(2 * depth)}${label} (×${bold(count)})${" ".repeat(labelWidth - labelWidths[index]!)}`;
    const times = `${" ".repeat(timeWidth - timeWidths[index]!)}Σ=${cyan(sum)} μ=${cyan(mean)}`;
    return `${name} │ ${drawBar(records, earliest, span, barWidth)} ${times}\n`;
  });
  return `Performance Measurements Timeline (Compact):\n${lines.join("")}\n`;
}

/** Groups calls by label, in the order of their first start. Each row is followed by the rows of its nested calls. */
function makeRows(records: Measurement[], depth: number): Row[] {
  const groups = new Map<string, Measurement[]>();
  for (const record of records) {
    const group = groups.get(record.label);
    if (group) group.push(record);
    else groups.set(record.label, [record]);
  }
  return [...groups]
    .map(([label, group]): Row => {
      const sum = group.reduce((total, record) => total + record.duration, 0);
      const start = group.reduce((earliest, record) => Math.min(earliest, record.start), Infinity);
      const times: Row["times"] = [formatTime(sum), formatTime(sum / group.length)];
      return { label, depth, count: String(group.length), times, start, records: group };
    })
    .sort((a, b) => a.start - b.start)
    .flatMap((row) => [
      row,
      ...makeRows(
        row.records.flatMap((record) => record.children),
        depth + 1,
      ),
    ]);
}

function latestEnd(rows: Row[]): number {
  return rows.reduce((latest, { records }) => records.reduce((end, record) => Math.max(end, record.end), latest), 0);
}

function formatTime(milliseconds: number): string {
  const [value, unit] =
    milliseconds >= 1
      ? [milliseconds, "ms"]
      : milliseconds >= 0.001
        ? [milliseconds * 1000, "μs"]
        : [milliseconds * 1_000_000, "ns"];
  return value.toFixed(3).padStart(7) + unit;
}

function drawBar(records: Measurement[], earliest: number, span: number, width: number): string {
  const cells = new Array<string>(width).fill("─");
  if (span > 0) {
    for (const { start, duration } of records) {
      const first = Math.floor(((start - earliest) / span) * width);
      cells.fill("█", first, first + Math.max(3, Math.floor((duration / span) * width)));
    }
  }
  return cells.join("");
}

/** Returns the width of the terminal minus one, so that lines don't wrap. */
function lineWidth(): number {
  const columns = typeof process === "undefined" ? undefined : process.stdout?.columns;
  return columns ? columns - 1 : 80;
}
