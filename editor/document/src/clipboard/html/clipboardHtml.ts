/** Constants shared by writing and reading the editor's HTML. */

/** Marks a link whose text contains all its formatting. */
export const UNSTYLED_LINK_ATTRIBUTE = "data-lm-hyperlink";
/** Whether the mark of the last paragraph was copied as well. */
export const LAST_MARK_ATTRIBUTE = "data-lm-mark";
/** The name of a paragraph's style. HTML elements can only represent headings. */
export const STYLE_NAME_ATTRIBUTE = "data-lm-style";
/** For a copied table with all its columns: whether it contains "some" or "all" rows. */
export const WHOLE_ROWS_ATTRIBUTE = "data-lm-rows";
/** The kind of a note reference, or "mark" for the note's own mark within its text. */
export const NOTE_KIND_ATTRIBUTE = "data-lm-note";
/** The text of the note as HTML, which other applications ignore. */
export const NOTE_TEXT_ATTRIBUTE = "data-lm-note-text";
/** Whether the text after a note reference is its custom mark. */
export const CUSTOM_MARK_ATTRIBUTE = "data-lm-own-mark";
/** Marks the position of an object that HTML can't contain. */
export const MISSING_OBJECT_ATTRIBUTE = "data-lm-left-out";
export const PAGE_BREAK_STYLE = "page-break-before:always";

/** The order of the margins in "data-pg-mar". */
export const marginNames = ["top", "right", "bottom", "left", "footer", "header", "gutter"] as const;
export const distanceNames = ["distT", "distB", "distL", "distR"] as const;

/** The following tables map names of the model to CSS values. */
export const lineStyles = { single: "solid", double: "double", dotted: "dotted", dash: "dashed", wave: "wavy" };
export const borderStyles = { single: "solid", double: "double", dotted: "dotted", dashed: "dashed", none: "none" };
export const alignments = { start: "left", center: "center", end: "right", both: "justify" };
/** The alignment at tab stops. All others align left. */
export const cssTabKinds = { right: "right", end: "right", center: "center", decimal: "decimal" };
/** The characters that fill the space before a tab stop. */
export const cssTabLeaders = {
  dot: "dotted",
  hyphen: "dashed",
  underscore: "lined",
  middleDot: "middot",
  heavy: "heavy",
};
export const cellAlignments = { top: "top", center: "middle", bottom: "bottom" };
export const listStyles = {
  decimal: "decimal",
  decimalZero: "decimal-leading-zero",
  lowerLetter: "lower-alpha",
  upperLetter: "upper-alpha",
  lowerRoman: "lower-roman",
  upperRoman: "upper-roman",
};

/** The number formats as word processors name them in HTML. Decimal is the default. */
export const htmlNumberFormats = {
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

/** The separator between a label and its text, if it isn't a tab. */
export const suffixes = { space: "space", nothing: "none" };

/** The `type` attribute of a list by number format. */
export const listTypes = { decimal: "1", lowerLetter: "a", upperLetter: "A", lowerRoman: "i", upperRoman: "I" };

/** Returns the CSS value for a name of the model, or `undefined`. */
export function cssNameOf(table: Record<string, string>, name: string | undefined): string | undefined {
  return name !== undefined && Object.hasOwn(table, name) ? table[name] : undefined;
}

/** Returns the model's name for a CSS value, or `undefined`. */
export function modelNameOf(table: Record<string, string>, value: string | null | undefined): string | undefined {
  return Object.keys(table).find((name) => table[name] === value);
}
