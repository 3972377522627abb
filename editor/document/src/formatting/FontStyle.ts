import { pickDefined } from "@zorvy/utils";
import type { FontString, RunProps, Snapshot } from "@zorvy/zizove";

/** The formatting of characters as the controls show and set it. */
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
  /** "#RRGGBB"; nothing for the automatic colour. */
  readonly color: string | undefined;
  /** "#RRGGBB"; nothing for no background. */
  readonly shdColor: string | undefined;
  /** Additional space between letters in pixels. */
  readonly spacing: number;
}

const known = new WeakMap<FontString, FontStyle>();

/** Texts that look the same get the same object. */
export function fontStyleOf(look: FontString): FontStyle {
  let style = known.get(look);
  if (!style) known.set(look, (style = readFontStyle(look)));
  return style;
}

function readFontStyle(look: FontString): FontStyle {
  return {
    fontFamily: look.fontFamily,
    fontSize: look.fontSize,
    bold: look.fontWeight === "bold",
    italic: look.fontStyle === "italic",
    underline: (look.underline?.val ?? "none") !== "none",
    strike: (look.strike ?? "none") !== "none",
    vertAlign: look.vertAlign,
    color: look.hasAutoColor ? undefined : look.color.toUpperCase(),
    shdColor: look.shd?.value?.toUpperCase(),
    spacing: look.spacing ?? 0,
  };
}

/**
 * The run property behind each one, and its value. A record is replaced whole, so no role of the theme outlives a
 * choice.
 */
const writers: { [Key in keyof FontStyle]: (value: FontStyle[Key]) => [property: string, value: unknown] } = {
  fontFamily: (name) => ["rFonts", { ascii: name, hAnsi: name, cs: name }],
  fontSize: (points) => ["sz", points],
  bold: (isOn) => ["b", isOn],
  italic: (isOn) => ["i", isOn],
  underline: (isOn) => ["u", { val: isOn ? "single" : "none" }],
  strike: (isOn) => ["strike", isOn ? "sng" : "none"],
  vertAlign: (place) => ["vertAlign", place],
  color: (color) => ["color", { color: color?.slice(1) ?? "auto" }],
  shdColor: (color) => ["shd", toShading(color)],
  spacing: (pixels) => ["spacing", pixels],
};

/**
 * The run properties that make a change to text with the properties `own`. What the text has from its styles anyway is
 * removed, so that it follows them again.
 */
export function toRunProps(change: Partial<FontStyle>, inherited: FontStyle, own?: RunProps): Snapshot {
  const rPr: Snapshot = {};
  for (const key of Object.keys(change) as (keyof FontStyle)[]) {
    const [property, value] = writers[key](change[key] as never);
    rPr[property] = change[key] === inherited[key] ? undefined : value;
  }
  if ("rFonts" in rPr) rPr.rFonts = withShownFont(own?.rFonts, rPr.rFonts);
  return rPr;
}

/** The fonts of text that is given another one. That for East Asian characters, which no control shows, stays. */
export function withShownFont(own: RunProps["rFonts"], font: Snapshot | undefined): Snapshot | undefined {
  const { eastAsia, eastAsiaTheme, hint } = own ?? {};
  const fonts = { ...pickDefined({ eastAsia, eastAsiaTheme, hint }), ...font };
  return Object.keys(fonts).length ? fonts : undefined;
}

/** A background of one colour, or none whatever the styles say. */
export function toShading(color: string | undefined): Snapshot {
  return { val: "clear", color: "auto", fill: color?.slice(1) ?? "auto" };
}
