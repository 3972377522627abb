import { type LanguageMark, toCapitals } from "@zorvy/i18n";
import { event, service } from "@zorvy/signals";
import { toStyleKey } from "../fonts/catalogue/styleKey.ts";
import { findSignFit, toPlainSigns } from "../fonts/catalogue/symbolFamilies.ts";
import { parseFontString } from "../fonts/strings/parseFontString.ts";
import { FaceWidths } from "./FaceWidths.ts";
import { catalogueHeight, type FamilyHeight } from "./FamilyHeight.ts";
import { fontRuler } from "./FontRuler.ts";
import { splitSmallCaps } from "./splitSmallCaps.ts";

/** What of a text's look decides how large it is. The `renderStyle` of a document's text nodes is one. */
export interface TextLook {
  readonly fontFamily: string;
  readonly fontString: string;
  /** The font at full size, though the text be raised or lowered. */
  readonly fontStringWithoutVertAlign: string;
  /** "superscript", "subscript", or anything else for text that stands on its line. */
  readonly vertAlign: string;
  /** All capitals, small ones, or neither. */
  readonly caps?: "normal" | "small" | "none";
  /** The language, which decides what its capitals are. */
  readonly lang?: LanguageMark;
  /** Additional space between characters in pixels. */
  readonly spacing?: number;
  /** How many times wider than in their font the letters are. */
  readonly stretch?: number;
}

/** How much room text takes, in pixels at zoom 1. Heights depend on its font alone. */
export interface TextMeasure {
  width: number;
  /** From the top of the font to its bottom. */
  height: number;
  /** Where the letters stand, from the top. */
  baselineY: number;
  /** The baseline shared with the rest of the line, which raised and lowered text leaves. */
  anchorBaselineY: number;
  fontAscent: number;
  fontDescent: number;
  /** From one baseline to the next in single spacing. */
  lineSpacing: number;
}

/** How far raised text stands above the baseline, and lowered text below it, as a share of the full font size. */
const RAISE = { superscript: 0.33, subscript: -0.1 } as Record<string, number | undefined>;

interface MeasuredFont {
  face: FaceWidths;
  /** In pixels. */
  size: number;
}

/** Tells how much room text takes, the same at every zoom and in a PDF. What it has measured once it knows. */
export class LayoutTextMeasurer {
  /**
   * A family whose text has other widths than before, since its font arrived only now. Lay out again what was laid out
   * with it. `loadFonts` of the registry, awaited before the first layout, spares a document that.
   */
  readonly familyChanged = event<string>();

  /** Another number after each of these changes, for code that asks only now and then. */
  generation = 0;

  readonly #fonts = new Map<string, MeasuredFont>();
  readonly #faces = new Map<string, FaceWidths>();
  readonly #heights = new Map<string, FamilyHeight>();

  constructor() {
    fontRuler.familyChanged((family) => this.#forget(family));
  }

  measure(text: string, look: TextLook, scale = 1): TextMeasure {
    const { face, size } = this.#findFont(look.fontStringWithoutVertAlign);
    const { ascent, descent, lineSpacing } = this.#findHeight(face.family);
    const em = size * scale;
    return {
      width: this.widthOf(text, look, scale),
      height: (ascent + descent) * em,
      baselineY: (ascent - (RAISE[look.vertAlign] ?? 0)) * em,
      anchorBaselineY: ascent * em,
      fontAscent: ascent * em,
      fontDescent: descent * em,
      lineSpacing: lineSpacing * em,
    };
  }

  /** The width alone, for code that tries how much of a text fits. */
  widthOf(text: string, { fontFamily, fontString, caps, lang, spacing = 0, stretch = 1 }: TextLook, scale = 1): number {
    text = toPlainSigns(text, fontFamily);
    let width = 0;
    if (caps === "small") {
      for (const piece of splitSmallCaps(text, lang)) width += this.widthInFont(piece.text, fontString) * piece.scale;
    } else width += this.widthInFont(caps === "normal" ? toCapitals(text, lang) : text, fontString);
    const fit = findSignFit(text, fontFamily)?.scale ?? 1;
    return (width * stretch + spacing * text.length) * scale * fit;
  }

  /** The width of text that nothing is known of but its font. */
  widthInFont(text: string, fontString: string): number {
    const { face, size } = this.#findFont(fontString);
    return face.widthOf(text) * size;
  }

  #findFont(fontString: string): MeasuredFont {
    let font = this.#fonts.get(fontString);
    if (!font) {
      const { name, size, style, weight } = parseFontString(fontString, true);
      const key = toStyleKey(style, weight);
      const id = `${key} ${name}`;
      let face = this.#faces.get(id);
      if (!face) this.#faces.set(id, (face = new FaceWidths(name, key)));
      this.#fonts.set(fontString, (font = { face, size }));
    }
    return font;
  }

  #findHeight(family: string): FamilyHeight {
    let height = this.#heights.get(family);
    if (!height) this.#heights.set(family, (height = catalogueHeight(family) ?? fontRuler.measureHeight(family)));
    return height;
  }

  #forget(family: string): void {
    const faces = [...this.#faces.values()].filter((face) => face.family === family);
    if (!faces.length) return;
    for (const face of faces) face.forget();
    this.#heights.delete(family);
    this.generation++;
    this.familyChanged.fire(family);
  }
}

export const textMeasurer = service(LayoutTextMeasurer);
