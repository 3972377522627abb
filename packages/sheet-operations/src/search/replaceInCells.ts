import { separatorsOf } from "@zorvy/formulas";
import { textFinder } from "@zorvy/i18n";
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
  /** What comes in its place. */
  readonly value: string;
}

export interface ReplaceOutcome {
  /** How many cells have changed, and on how many sheets. */
  readonly countUpdate: number;
  readonly sheetsUpdate: number;
  /** What has kept others from it: that a formula gives their text, or that their sheet locks them. */
  readonly skipped?: "formula" | "protected" | "mixed";
  /** How many are locked. */
  readonly lockedCount: number;
}

/**
 * Replaces a text in the cells that a search has found. It changes what they give for editing, and what they show only
 * where that says as much, so no number loses the digits that its format hides. Texts keep the fonts of their parts.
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
    // A text becomes a number only if that is written in just this way: a code must keep its zeros.
    const { value = next, formatCode: newFormat } = /^[-\d]/.test(next) ? read(next) : {};
    const isNumber = typeof value === "number" && !newFormat && toText(value, host.locale) === next;
    return { path, value: isNumber ? value : next, style };
  }
  const [edited, shown] = [getCellEditText(model, path, host.locale), displayedTextAt(model, path, host.locale)];
  // What is shown says as much as the number where the format hides no digits.
  const isWhole = kind === CellKind.Number && read(shown).value === cells.numberAt(row, col);
  const text = isWhole && !placesIn(edited, replacement).length ? shown : edited;
  const places = placesIn(text, replacement);
  if (!places.length) return undefined;
  const { value, formatCode: newFormat } = read(replaceLetters(text, places, replacement).join(""));
  // Digits for digits make no text of a number: 29 February stays where the year has none.
  if (kind === CellKind.Number && value && typeof value === "string" && /^\d+$/.test(replacement.value))
    return undefined;
  return { path, value, style: newFormat ? applyNumberFormatCode(context, style, newFormat) : style };
}

function placesIn(text: string, { text: sought, isCaseSensitive }: Replacement): number[] {
  const find = textFinder(sought, !isCaseSensitive);
  const places: number[] = [];
  for (let at = find(text); at >= 0; at = find(text, at + sought.length)) places.push(at);
  return places;
}

/** The letters of a text, of which the first of each place has become what is put in, and the others nothing. */
function replaceLetters(text: string, places: readonly number[], { text: sought, value }: Replacement): string[] {
  const letters = text.split("");
  for (const place of places) {
    letters.fill("", place, place + sought.length);
    letters[place] = value;
  }
  return letters;
}

/** What is put in gets the font of the first letter that goes. */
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
