import { type LanguageMark, toUppercase } from "@zorvy/i18n";
import { event, service } from "@zorvy/signals";
import { toStyleKey } from "../fonts/catalogue/styleKey.ts";
import { findSymbolAdjustment, toUnicodeSymbols } from "../fonts/catalogue/symbolFamilies.ts";
import { parseFontString } from "../fonts/strings/parseFontString.ts";
import { FaceWidths } from "./FaceWidths.ts";
import { catalogueHeight, type FamilyHeight } from "./FamilyHeight.ts";
import { fontRuler } from "./FontRuler.ts";
import { splitSmallCaps } from "./splitSmallCaps.ts";

/** The text attributes that determine its size. The `renderStyle` of a document's text nodes has this type. */
export interface TextSizeAttributes {
  readonly fontFamily: string;
  readonly fontString: string;
  /** The font at full size, even for superscript and subscript text. */
  readonly fontStringWithoutVertAlign: string;
  /** "superscript", "subscript", or any other value for normal text. */
  readonly vertAlign: string;
  /** All capitals, small capitals, or neither. */
  readonly caps?: "normal" | "small" | "none";
  /** The language, which determines the capitals. */
  readonly lang?: LanguageMark;
  /** Additional space between characters in pixels. */
  readonly spacing?: number;
  /** Horizontal scale of the letters. */
  readonly stretch?: number;
}

/** The size of text, in pixels at zoom 1. The heights only depend on its font. */
export interface TextMeasure {
  width: number;
  /** From the top to the bottom of the font. */
  height: number;
  /** The baseline of the text, from the top. */
  baselineY: number;
  /** The baseline of the line, from the top. Differs from `baselineY` for superscript and subscript text. */
  anchorBaselineY: number;
  fontAscent: number;
  fontDescent: number;
  /** Distance between baselines at single spacing. */
  lineSpacing: number;
}

/** Offset of superscript and subscript text from the baseline, as a fraction of the full font size. */
const RAISE = { superscript: 0.33, subscript: -0.1 } as Record<string, number | undefined>;

interface MeasuredFont {
  face: FaceWidths;
  /** In pixels. */
  size: number;
}

/** Measures text. The results are the same at every zoom and in a PDF, and are cached. */
export class LayoutTextMeasurer {
  /**
   * Fires with a family whose text has new widths because its font has arrived, so that its text must be laid out
   * again. To avoid that, await `loadFonts` of the registry before the first layout.
   */
  readonly familyChanged = event<string>();

  /** Incremented whenever `familyChanged` fires, for code that only checks occasionally. */
  generation = 0;

  readonly #fonts = new Map<string, MeasuredFont>();
  readonly #faces = new Map<string, FaceWidths>();
  readonly #heights = new Map<string, FamilyHeight>();

  constructor() {
    fontRuler.familyChanged((family) => this.#forget(family));
  }

  measure(text: string, look: TextSizeAttributes, scale = 1): TextMeasure {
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

  /** Returns only the width of text, for code that checks how much text fits. */
  widthOf(
    text: string,
    { fontFamily, fontString, caps, lang, spacing = 0, stretch = 1 }: TextSizeAttributes,
    scale = 1,
  ): number {
    text = toUnicodeSymbols(text, fontFamily);
    let width = 0;
    if (caps === "small") {
      for (const piece of splitSmallCaps(text, lang)) width += this.widthInFont(piece.text, fontString) * piece.scale;
    } else width += this.widthInFont(caps === "normal" ? toUppercase(text, lang) : text, fontString);
    const fit = findSymbolAdjustment(text, fontFamily)?.scale ?? 1;
    return (width * stretch + spacing * text.length) * scale * fit;
  }

  /** Returns the width of text without attributes other than its font. */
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
