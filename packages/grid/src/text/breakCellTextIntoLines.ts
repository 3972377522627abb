import { sum } from "@zorvy/utils";
import { wrapTextByCharacters } from "./breakLines.ts";
import { type CellFont, widthInCellFont } from "./CellFont.ts";

/** Consecutive text in one font. */
export interface TextRun {
  readonly text: string;
  readonly font: CellFont;
}

/** Text that is drawn at once. */
export interface TextPiece extends TextRun {
  /** Distance from the start of the line. */
  readonly x: number;
  readonly width: number;
}

export interface TextLine {
  readonly pieces: readonly TextPiece[];
  readonly width: number;
  /** Distance to the next line. */
  readonly height: number;
  /** Distance between the baseline and the bottom of the line. */
  readonly descent: number;
  /** Whether a line break of the author, or the end of the text, follows. */
  readonly endsParagraph: boolean;
}

/**
 * Wraps the text of a cell to `width`. Without a width, returns a single line and ignores line breaks. `runs` has at
 * least one entry, which can be empty, because it determines the height.
 */
export function breakCellTextIntoLines(runs: readonly TextRun[], width?: number): TextLine[] {
  if (width === undefined) return [buildLine(runs, true)];
  const text = runs.map((run) => run.text).join("");
  const measure = (start: number, end: number) =>
    sum(cutRuns(runs, start, end).map((run) => widthInCellFont(run.text, run.font)));
  let at = 0;
  return text.split("\n").flatMap((paragraph) => {
    const start = at;
    at += paragraph.length + 1;
    const lines = wrapTextByCharacters(paragraph, width, measure, start);
    if (!lines.length) return [buildLine(cutRuns(runs, start, start), true)];
    return lines.map(({ startIndex, endIndex }, index) =>
      buildLine(cutRuns(runs, startIndex, endIndex), index === lines.length - 1),
    );
  });
}

function buildLine(runs: readonly TextRun[], endsParagraph: boolean): TextLine {
  const pieces: TextPiece[] = [];
  let [x, height, descent] = [0, 0, 0];
  for (const { text, font } of runs) {
    const drawn = text.includes("\n") ? text.replaceAll("\n", "") : text;
    const width = widthInCellFont(drawn, font);
    if (drawn) pieces.push({ text: drawn, font, x, width });
    x += width;
    height = Math.max(height, font.lineHeight);
    descent = Math.max(descent, font.descent);
  }
  return { pieces, width: x, height, descent, endsParagraph };
}

/** Returns the runs of a part of the text. An empty part has the font at its position. */
function cutRuns(runs: readonly TextRun[], start: number, end: number): TextRun[] {
  const [first] = runs;
  if (runs.length === 1) return [{ text: first!.text.slice(start, end), font: first!.font }];
  const cut: TextRun[] = [];
  let at = 0;
  let under = first!;
  for (const run of runs) {
    const text = run.text.slice(Math.max(start - at, 0), Math.max(end - at, 0));
    if (text) cut.push({ text, font: run.font });
    if (at <= start) under = run;
    at += run.text.length;
  }
  return cut.length ? cut : [{ text: "", font: under.font }];
}
