import { separatorsOf } from "@zorvy/formulas";
import { createTextFinder } from "@zorvy/i18n";
import { type CellPath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellKind, type NodeRecord, type RichTextNode, richTextAt } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { hasLockedCell } from "../protection/requireUnlocked.ts";
import { cellFormatAt, styleAt } from "../styles/cellFormat.ts";
import { getCellEditText } from "../typing/getCellEditText.ts";
import { readTypedText } from "../typing/readTypedText.ts";
import { typedTextOptions } from "../typing/typedTextOptions.ts";
import { displayedTextAt } from "../values/displayedTextAt.ts";
import { type CellEntry, setCellValues, type ValueRefusal } from "../values/setCellValues.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import type { SearchMatch, SearchQuery } from "./searchCells.ts";

export interface Replacement extends Pick<SearchQuery, "text" | "isCaseSensitive"> {
  /** The text that replaces the search text. */
  readonly value: string;
}

export interface ReplaceOutcome {
  /** The number of changed cells, and of the sheets that contain them. */
  readonly countUpdate: number;
  readonly sheetsUpdate: number;
  /** Why other matches weren't replaced: their text is the result of a formula, or their cells are locked. */
  readonly skipped?: "formula" | "protected" | "mixed";
  /** The number of locked matches. */
  readonly lockedCount: number;
}

/**
 * Replaces text in the matches of a search. The replacement applies to the text for editing. It applies to the
 * displayed text only if that contains the whole value, so that numbers keep hidden digits. Rich text keeps its fonts.
 */
export function replaceInCells(
  context: InstructionContext,
  matches: readonly SearchMatch[],
  replacement: Replacement,
): Result<ReplaceOutcome, ValueRefusal> {
  const entries: CellEntry[] = [];
  const reasons = new Set<"formula" | "protected">();
  let lockedCount = 0;
  for (const { path, isFormula } of matches) {
    const [sheet, row, col] = path;
    const cell: CellPath = [sheet, row, col];
    if (isFormula) reasons.add("formula");
    else if (hasLockedCell(context.model, [sheet, ...rangeOf(cell)])) {
      reasons.add("protected");
      lockedCount++;
    } else {
      const entry = entryFor(context, cell, replacement);
      if (entry) entries.push(entry);
    }
  }
  const written = entries.length ? setCellValues(context, entries) : ok();
  if (!written.ok) return written;
  const [reason] = reasons;
  return ok({
    countUpdate: entries.length,
    sheetsUpdate: new Set(entries.map(({ path }) => path[0])).size,
    skipped: reasons.size > 1 ? "mixed" : reason,
    lockedCount,
  });
}

function entryFor(context: InstructionContext, path: CellPath, replacement: Replacement): CellEntry | undefined {
  const { model, host } = context;
  const [sheet, row, col] = path;
  const worksheet = model.worksheet[sheet]!;
  const cells = worksheet.sheetData;
  const kind = cells.kindAt(row, col);
  const style = styleAt(worksheet, row, col);
  const { formatCode } = cellFormatAt(model, path);
  const read = (text: string) => readTypedText(text, formatCode, typedTextOptions(context));

  if (kind === CellKind.SharedString || kind === CellKind.InlineString) {
    const item = richTextAt(model, path);
    const text = storedTextAt(model, path);
    const places = placesIn(text, replacement);
    if (!places.length) return undefined;
    const letters = replaceLetters(text, places, replacement);
    const next = letters.join("");
    if (next && item) return { path, value: replaceInRuns(item, letters), style };
    // Text only becomes a number if the number would be written in the same way, so that codes keep their leading
    // zeros.
    const { value = next, formatCode: newFormat } = /^[-\d]/.test(next) ? read(next) : {};
    const isNumber = typeof value === "number" && !newFormat && toText(value, host.locale) === next;
    return { path, value: isNumber ? value : next, style };
  }
  const [edited, shown] = [getCellEditText(model, path, host.locale), displayedTextAt(model, path, host.locale)];
  // The displayed text is sufficient if the format hides no digits of the number.
  const isWhole = kind === CellKind.Number && read(shown).value === cells.numberAt(row, col);
  const text = isWhole && !placesIn(edited, replacement).length ? shown : edited;
  const places = placesIn(text, replacement);
  if (!places.length) return undefined;
  const { value, formatCode: newFormat } = read(replaceLetters(text, places, replacement).join(""));
  // Replacing digits by digits never changes a number to text: 29 February stays if the new year has no such day.
  if (kind === CellKind.Number && value && typeof value === "string" && /^\d+$/.test(replacement.value))
    return undefined;
  return { path, value, style: newFormat ? applyNumberFormatCode(context, style, newFormat) : style };
}

function placesIn(text: string, { text: searched, isCaseSensitive }: Replacement): number[] {
  const find = createTextFinder(searched, !isCaseSensitive);
  const places: number[] = [];
  for (let at = find(text); at >= 0; at = find(text, at + searched.length)) places.push(at);
  return places;
}

/**
 * Returns the characters of `text`. The first character of each match is replaced by the whole new text, and the others
 * by empty strings.
 */
function replaceLetters(text: string, places: readonly number[], { text: searched, value }: Replacement): string[] {
  const letters = text.split("");
  for (const place of places) {
    letters.fill("", place, place + searched.length);
    letters[place] = value;
  }
  return letters;
}

/** Replaces text in rich text. The new text has the font of the first replaced character. */
function replaceInRuns({ r: runs }: RichTextNode, letters: readonly string[]): NodeRecord<RichTextNode> {
  let end = 0;
  const r = runs.map(({ rPr, t }) => {
    const start = end;
    end += t.v_.length;
    return { rPr, t: { v_: letters.slice(start, end).join("") } };
  });
  return { r: r.filter(({ t }) => t.v_) } as NodeRecord<RichTextNode>;
}

function toText(value: number, locale: string): string {
  return `${value}`.replace(".", separatorsOf(locale).decimal);
}
