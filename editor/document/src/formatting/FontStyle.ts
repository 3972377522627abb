import { pickDefined } from "@zorvy/utils";
import type { FontString, RunProps, Snapshot } from "@zorvy/zizove";

/** Character formatting as controls display and set it. */
export interface FontStyle {
  readonly fontFamily: string;
  /** In points. */
  readonly fontSize: number;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly underline: boolean;
  readonly strike: boolean;
  /** "superscript", "subscript" or "baseline". */
  readonly vertAlign: string;
  /** "#RRGGBB", or `undefined` for the automatic colour. */
  readonly color: string | undefined;
  /** "#RRGGBB", or `undefined` for no background. */
  readonly shdColor: string | undefined;
  /** Additional space between characters in pixels. */
  readonly spacing: number;
}

const known = new WeakMap<FontString, FontStyle>();

/** Returns the same object for texts with the same formatting. */
export function fontStyleOf(formatting: FontString): FontStyle {
  let style = known.get(formatting);
  if (!style) known.set(formatting, (style = readFontStyle(formatting)));
  return style;
}

function readFontStyle(formatting: FontString): FontStyle {
  return {
    fontFamily: formatting.fontFamily,
    fontSize: formatting.fontSize,
    bold: formatting.fontWeight === "bold",
    italic: formatting.fontStyle === "italic",
    underline: (formatting.underline?.val ?? "none") !== "none",
    strike: (formatting.strike ?? "none") !== "none",
    vertAlign: formatting.vertAlign,
    color: formatting.hasAutoColor ? undefined : formatting.color.toUpperCase(),
    shdColor: formatting.shd?.value?.toUpperCase(),
    spacing: formatting.spacing ?? 0,
  };
}

/**
 * Converts each member to a run property and its value. Records are replaced completely, so that theme colours and
 * fonts don't override the new value.
 */
const writers: { [Key in keyof FontStyle]: (value: FontStyle[Key]) => [property: string, value: unknown] } = {
  fontFamily: (name) => ["rFonts", { ascii: name, hAnsi: name, cs: name }],
  fontSize: (points) => ["sz", points],
  bold: (isOn) => ["b", isOn],
  italic: (isOn) => ["i", isOn],
  underline: (isOn) => ["u", { val: isOn ? "single" : "none" }],
  strike: (isOn) => ["strike", isOn ? "sng" : "none"],
  vertAlign: (position) => ["vertAlign", position],
  color: (color) => ["color", { color: color?.slice(1) ?? "auto" }],
  shdColor: (color) => ["shd", toShading(color)],
  spacing: (pixels) => ["spacing", pixels],
};

/**
 * Returns the run properties for a change, given the present properties `own`. Values equal to the inherited ones are
 * removed, so that the text follows its styles again.
 */
export function toRunProps(change: Partial<FontStyle>, inherited: FontStyle, own?: RunProps): Snapshot {
  const rPr: Snapshot = {};
  for (const key of Object.keys(change) as (keyof FontStyle)[]) {
    const [property, value] = writers[key](change[key] as never);
    rPr[property] = change[key] === inherited[key] ? undefined : value;
  }
  if ("rFonts" in rPr) rPr.rFonts = mergeFonts(own?.rFonts, rPr.rFonts);
  return rPr;
}

/** Returns the fonts of text whose font is changed. Keeps the East Asian font, which no control displays. */
export function mergeFonts(own: RunProps["rFonts"], font: Snapshot | undefined): Snapshot | undefined {
  const { eastAsia, eastAsiaTheme, hint } = own ?? {};
  const fonts = { ...pickDefined({ eastAsia, eastAsiaTheme, hint }), ...font };
  return Object.keys(fonts).length ? fonts : undefined;
}

/** Returns a solid background, or one that removes the background of the styles. */
export function toShading(color: string | undefined): Snapshot {
  return { val: "clear", color: "auto", fill: color?.slice(1) ?? "auto" };
}
