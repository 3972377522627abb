import type { AdjustedFace } from "../fonts/faces/findFaces.ts";
import { pdfNumber } from "./pdfNumber.ts";

/** The internal representation of an embedded font in the PDF library. */
export interface EmbeddedFont {
  /** The name of the font in the resources of pages. */
  id: string;
  /** Returns the font object in the file. It is written at the end, with the used glyphs. */
  ref(): object;
  font: { hasGlyphForCodePoint(code: number): boolean };
  /** Factor from the font's own units to thousandths of the font size. */
  scale: number;
  /**
   * Returns the glyphs of a text as four hexadecimal digits each, and their positions in thousandths of the font size.
   */
  encode(text: string, features: object): [codes: string[], positions: GlyphPosition[]];
  layout(text: string, features: object): { glyphs: { bbox: { minX: number; maxX: number } }[] };
}

interface GlyphPosition {
  xAdvance: number;
  xOffset: number;
  /** The distance that the viewer adds itself. */
  advanceWidth: number;
}

/** Text that is encoded as glyphs. */
export interface EncodedText {
  /** The glyphs in angle brackets, with position corrections in between. */
  code: string;
  /** In thousandths of the font size. */
  width: number;
  /** Whether glyphs don't correspond to single characters, so that the PDF must also contain the original text. */
  isShaped?: boolean;
}

/** Combining marks and scripts whose letters depend on their neighbours. Such text must be shaped as a whole. */
const shaped = /[\p{M}\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** The screen doesn't use these features, either. */
const features = { kern: false, liga: false, clig: false };

/** Characters that only affect line breaks, with their plain equivalents, which users type to search in the PDF. */
const plain: Record<string, string> = { "\u00A0": " ", "\u202F": " ", "\u00AD": "-", "\u2011": "-" };

/**
 * A font face in a PDF. It encodes text in the way the screen draws it: character by character, without kerning and
 * ligatures.
 */
export class PdfFace {
  readonly #encoded = new Map<string, EncodedText | undefined>();

  constructor(
    readonly embedded: EmbeddedFont,
    readonly face: AdjustedFace,
  ) {}

  /** Returns `undefined` if the face lacks a character. */
  encode(text: string): EncodedText | undefined {
    if (shaped.test(text)) return this.#encodePiece(text);
    let code = "";
    let width = 0;
    for (const character of text) {
      const encoded = this.#encodePiece(character);
      if (!encoded) return undefined;
      code += encoded.code;
      width += encoded.width;
    }
    return { code, width };
  }

  #encodePiece(text: string): EncodedText | undefined {
    if (this.#encoded.has(text)) return this.#encoded.get(text);
    const characters = Array.from(text, (character) => plain[character] ?? character);
    const isCovered = characters.every((character) =>
      this.embedded.font.hasGlyphForCodePoint(character.codePointAt(0)!),
    );
    const encoded = isCovered ? this.#embedText(characters.join("")) : undefined;
    this.#encoded.set(text, encoded);
    return encoded;
  }

  #embedText(text: string): EncodedText {
    const { embedded } = this;
    const [codes, positions] = embedded.encode(text, features);
    const { glyphs } = embedded.layout(text, features);
    let code = "";
    let width = 0;
    /** The horizontal centre of the last letter, relative to its end. */
    let middle = 0;
    codes.forEach((glyph, index) => {
      let { xAdvance, xOffset, advanceWidth } = positions[index]!;
      const { minX, maxX } = glyphs[index]!.bbox;
      const ownMiddle = ((minX + maxX) / 2) * embedded.scale;
      if (xAdvance) middle = ownMiddle - xAdvance;
      // Many fonts lack the position of accents, so they are centred above their letter.
      else if (!xOffset && index) xOffset = middle - ownMiddle;
      code += `${toCorrection(-xOffset)}<${glyph}>${toCorrection(xOffset + advanceWidth - xAdvance)}`;
      width += xAdvance;
    });
    return { code, width, isShaped: text.length > 1 };
  }
}

function toCorrection(distance: number): string {
  return Math.abs(distance) < 0.5 ? "" : pdfNumber(distance, 0);
}
