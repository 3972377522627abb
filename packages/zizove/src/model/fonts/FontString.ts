import {
  defaultFontFamily,
  defaultFontSize,
  defaultTextColor,
  type FontAttributes,
  type FontStringHolder,
  fontStyleResolver,
  pointsToPixels,
} from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import type { BorderLine } from "../properties/BorderStyle.ts";
import type { Language } from "../properties/RunStylingProps.ts";
import type { CharValue } from "../styles/styleValues.ts";

/** The range of valid font sizes in points. */
const MIN_FONT_SIZE = 0.5;
const MAX_FONT_SIZE = 1638;

/** Returns the resolved character formatting at a position in the document. */
export interface CharacterStyleSource {
  getCharStyle<Path extends string>(path: Path): CharValue<Path>;
}

/** The resolved formatting that text is drawn with. It doesn't change if the styles change afterwards. */
export class FontString implements FontAttributes, FontStringHolder {
  readonly fontFamily: string;
  readonly fontSize: number;
  readonly fontStyle: "italic" | "normal";
  readonly fontWeight: "bold" | "normal";
  readonly fontVariant = "normal";
  readonly fontString: string;
  readonly fontStringWithoutVertAlign: string;
  readonly vertAlign: string;
  readonly color: string;
  /** Whether the colour is automatic, so that the program can choose one with enough contrast to the background. */
  readonly hasAutoColor: boolean;
  /** The kind of line, and its colour if it differs from the text. */
  readonly underline: { readonly val: string | undefined; readonly value: string | undefined } | undefined;
  readonly strike: "sng" | "dbl" | "none" | undefined;
  /** All caps ("normal"), small caps or neither. */
  readonly caps: "normal" | "small" | "none" | undefined;
  /** Whether the text is hidden. */
  readonly vanish: boolean | undefined;
  /** The language of the text, for the spelling checker. */
  readonly lang: Language | undefined;
  readonly noProof: boolean | undefined;
  /** The background. `value` is its colour. */
  readonly shd:
    | { readonly val: string; readonly fill: string | undefined; readonly value: string | undefined }
    | undefined;
  /** Additional spacing between characters in pixels. */
  readonly spacing: number | undefined;
  /** The horizontal scaling of the characters, relative to 1. */
  readonly stretch: number | undefined;
  /** How far the text is raised in pixels, without changing its size. Negative if lowered. */
  readonly position: number;
  /** The visible border around the text. */
  readonly border: BorderLine | undefined;

  constructor(styles: CharacterStyleSource, family = styles.getCharStyle("rFonts.value")) {
    this.fontFamily = withoutFace(family || defaultFontFamily);
    this.fontSize = clamp(styles.getCharStyle("sz") ?? defaultFontSize, MIN_FONT_SIZE, MAX_FONT_SIZE);
    this.fontStyle = styles.getCharStyle("i") ? "italic" : "normal";
    this.fontWeight = styles.getCharStyle("b") ? "bold" : "normal";
    this.vertAlign = styles.getCharStyle("vertAlign") ?? "baseline";
    this.fontString = fontStyleResolver.getByStyle(this);
    this.fontStringWithoutVertAlign = fontStyleResolver.getByStyle(this, { excludeVertAlign: true });
    const color = styles.getCharStyle("color")?.value;
    this.color = color ?? defaultTextColor;
    this.hasAutoColor = color === undefined;
    this.strike = styles.getCharStyle("strike");
    this.caps = styles.getCharStyle("caps");
    this.vanish = styles.getCharStyle("vanish");
    this.lang = styles.getCharStyle("lang");
    this.noProof = styles.getCharStyle("noProof");
    this.spacing = styles.getCharStyle("spacing");
    const percent = Number.parseFloat(String(styles.getCharStyle("w")));
    this.stretch = percent > 0 && percent !== 100 ? percent / 100 : undefined;
    this.position = pointsToPixels(styles.getCharStyle("position") ?? 0);
    const bdr = styles.getCharStyle("bdr");
    this.border = bdr && !bdr.isEmpty ? { val: bdr.val, sz: bdr.sz, value: bdr.value, isEmpty: false } : undefined;
    const underline = styles.getCharStyle("u");
    this.underline = underline && { val: underline.val, value: underline.value };
    const shd = styles.getCharStyle("shd");
    this.shd = shd && { val: shd.val, fill: shd.fill, value: shd.displayedColor };
  }
}

/**
 * Removes the weight and style from a font name. Files can contain the name of a single font, whereas the program
 * selects fonts by family, weight and style.
 */
function withoutFace(name: string): string {
  return name.replace(/ (?:Light|Regular|Medium|Bold|SemiBold)(?: Italic)?$/, "");
}
