/** What the HTML that the editor writes and the one that it reads have in common. */

/** Marks a link whose text says all about its look itself. */
export const OWN_LINK = "data-lm-hyperlink";
/** Says of the last paragraph whether its mark is copied, too. */
export const LAST_MARK = "data-lm-mark";
/** Names the style of a paragraph. By its element alone only a heading has one. */
export const STYLE_NAME = "data-lm-style";
/** Says of a table whether it has "some" or "all" rows of the one that it is a copy of, with all columns. */
export const WHOLE_ROWS = "data-lm-rows";
/** Says which kind of note a reference is to, or of a text in a note that it stands for the note's mark. */
export const NOTE = "data-lm-note";
/** The note itself, as HTML. Other programs have no place for it. */
export const NOTE_TEXT = "data-lm-note-text";
/** Says of a reference that its mark is the text behind it. */
export const OWN_MARK = "data-lm-own-mark";
/** Marks the place of something that the HTML doesn't have. */
export const LEFT_OUT = "data-lm-left-out";
export const PAGE_BREAK_STYLE = "page-break-before:always";

/** The sides of a page in the order of "data-pg-mar". */
export const marginNames = ["top", "right", "bottom", "left", "footer", "header", "gutter"] as const;
export const distanceNames = ["distT", "distB", "distL", "distR"] as const;

/** These are by the model's names, with those of style sheets as values. */
export const lineStyles = { single: "solid", double: "double", dotted: "dotted", dash: "dashed", wave: "wavy" };
export const borderStyles = { single: "solid", double: "double", dotted: "dotted", dashed: "dashed", none: "none" };
export const alignments = { start: "left", center: "center", end: "right", both: "justify" };
/** How text stands at a tab stop. At others it begins there. */
export const tabKinds = { right: "right", end: "right", center: "center", decimal: "decimal" };
/** What fills the way to a tab stop, if anything does. */
export const tabLeaders = { dot: "dotted", hyphen: "dashed", underscore: "lined", middleDot: "middot", heavy: "heavy" };
export const cellAlignments = { top: "top", center: "middle", bottom: "bottom" };
export const listStyles = {
  decimal: "decimal",
  decimalZero: "decimal-leading-zero",
  lowerLetter: "lower-alpha",
  upperLetter: "upper-alpha",
  lowerRoman: "lower-roman",
  upperRoman: "upper-roman",
};

/** The formats of labels by the names that word processors have for them in HTML. Decimal numbers need none. */
export const wordFormats = {
  bullet: "bullet",
  none: "none",
  lowerLetter: "alpha-lower",
  upperLetter: "alpha-upper",
  lowerRoman: "roman-lower",
  upperRoman: "roman-upper",
  decimalZero: "arabic-leading-zero",
  russianLower: "russian-lower",
  russianUpper: "russian-upper",
};

/** What stands between a label and its text, unless it is a tab. */
export const suffixes = { space: "space", nothing: "none" };

/** The `type` of a list by its format. */
export const listTypes = { decimal: "1", lowerLetter: "a", upperLetter: "A", lowerRoman: "i", upperRoman: "I" };

/** What a table has for a name of the model. */
export function cssNameOf(table: Record<string, string>, name: string | undefined): string | undefined {
  return name !== undefined && Object.hasOwn(table, name) ? table[name] : undefined;
}

/** The model's name for what a table has. */
export function modelNameOf(table: Record<string, string>, value: string | null | undefined): string | undefined {
  return Object.keys(table).find((name) => table[name] === value);
}
