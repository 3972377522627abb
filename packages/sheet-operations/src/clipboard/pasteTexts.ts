import { isFormulaText } from "@zorvy/formulas";
import { type CellPath, MAX_COLUMNS, MAX_ROWS, type RangePath } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { NodeRecord, RichTextNode } from "@zorvy/workbook";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import type { InstructionContext } from "../InstructionContext.ts";
import { removeMerges } from "../merges/unmergeCells.ts";
import { refuse } from "../refuse.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { type CellEntry, type CellValue, setCellValues, type ValueRefusal } from "../values/setCellValues.ts";
import { isOneCell } from "./pastedMerges.ts";

/** A text from outside, as the reader of typed values has understood it: numbers have a point and no groups. */
export interface PastedText {
  readonly text: string | NodeRecord<RichTextNode>;
  /** "s" for what stays a text whatever it looks like, and "b" for a boolean. */
  readonly type?: "s" | "b";
  /** The number format that it was written in. */
  readonly formatCode?: string;
  /** In place of the one that its cell has. */
  readonly style?: number;
}

/** Pastes rows of texts from a cell on, and answers the range that they fill. Short rows empty the rest of their cells. */
export function pasteTexts(
  context: InstructionContext,
  [sheet, top, left]: CellPath,
  rows: readonly (readonly PastedText[])[],
): Result<RangePath, ValueRefusal | "paste-leaves-sheet"> {
  const width = rows.reduce((widest, { length }) => Math.max(widest, length), 0);
  const range = [top, left, top + Math.max(rows.length - 1, 0), left + Math.max(width - 1, 0)] as const;
  if (range[2] >= MAX_ROWS || range[3] >= MAX_COLUMNS) return refuse("paste-leaves-sheet");
  if (width > 0 && !isOneCell(range)) removeMerges(context, [sheet, ...range]);

  const formatted = new Map<string, number>();
  const toEntry = (path: CellPath, pasted: PastedText = { text: "" }): CellEntry => {
    const { formatCode, style = styleAt(context.worksheet(sheet), path[1], path[2]) } = pasted;
    const key = `${style} ${formatCode}`;
    if (!formatted.has(key)) formatted.set(key, formatCode ? applyNumberFormatCode(context, style, formatCode) : style);
    return { path, value: toValue(pasted), style: formatted.get(key) };
  };
  const entries = rows.flatMap((row, down) =>
    Array.from({ length: width }, (_, across) => toEntry([sheet, top + down, left + across], row[across])),
  );
  const result = setCellValues(context, entries);
  return result.ok ? ok([sheet, ...range]) : result;
}

function toValue({ text, type }: PastedText): CellValue {
  if (typeof text !== "string" || type === "s") return text;
  if (type === "b") return /^(1|true)$/i.test(text);
  if (/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text) && Number.isFinite(Number(text))) return Number(text);
  return isFormulaText(text) ? { formula: text } : text;
}
