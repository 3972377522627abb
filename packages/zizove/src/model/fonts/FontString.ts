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

/** The font sizes that files may have, in points. */
const LEAST_SIZE = 0.5;
const MOST_SIZE = 1638;

/** Where the character formatting of a place in the document can be looked up. */
export interface CharacterStyles {
  getCharStyle<Path extends string>(path: Path): CharValue<Path>;
}

/** How text is drawn: what its styles said when this was made. */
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
  /** Whether the colour is left to the program, which may take one that suits the background better. */
  readonly hasAutoColor: boolean;
  /** The kind of line, and its colour where it has one of its own. */
  readonly underline: { readonly val: string | undefined; readonly value: string | undefined } | undefined;
  readonly strike: "sng" | "dbl" | "none" | undefined;
  /** All capitals, small ones, or neither. */
  readonly caps: "normal" | "small" | "none" | undefined;
  /** Hidden text. */
  readonly vanish: boolean | undefined;
  /** The language, for those who check the words. */
  readonly lang: Language | undefined;
  readonly noProof: boolean | undefined;
  /** The background, whose colour is `value`. */
  readonly shd:
    | { readonly val: string; readonly fill: string | undefined; readonly value: string | undefined }
    | undefined;
  /** Additional space between characters in pixels. */
  readonly spacing: number | undefined;
  /** How many times wider than in their font the letters are. */
  readonly stretch: number | undefined;
  /** How far the text is raised in pixels, or lowered, without getting smaller. */
  readonly position: number;
  /** The line around the text, where one shows. */
  readonly border: BorderLine | undefined;

  constructor(styles: CharacterStyles, family = styles.getCharStyle("rFonts.value")) {
    this.fontFamily = withoutFace(family || defaultFontFamily);
    this.fontSize = clamp(styles.getCharStyle("sz") ?? defaultFontSize, LEAST_SIZE, MOST_SIZE);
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
    this.shd = shd && { val: shd.val, fill: shd.fill, value: shd.shownColor };
  }
}

/** Files name a face of a family where the program chooses faces by weight and style. */
function withoutFace(name: string): string {
  return name.replace(/ (?:Light|Regular|Medium|Bold|SemiBold)(?: Italic)?$/, "");
}
