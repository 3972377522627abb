import type { DrawnFace } from "../fonts/faces/findFaces.ts";
import { pdfNumber } from "./pdfNumber.ts";

/** What the PDF library keeps of a font that it embeds. */
export interface EmbeddedFont {
  /** The name of the font in the resources of pages. */
  id: string;
  /** The font in the file. It is written at the end, with the glyphs that were used. */
  ref(): object;
  font: { hasGlyphForCodePoint(code: number): boolean };
  /** Thousandths of the font size to one of the font's own units. */
  scale: number;
  /** The glyphs of a text as four digits each, and their places in thousandths of the font size. */
  encode(text: string, features: object): [codes: string[], positions: GlyphPosition[]];
  layout(text: string, features: object): { glyphs: { bbox: { minX: number; maxX: number } }[] };
}

interface GlyphPosition {
  xAdvance: number;
  xOffset: number;
  /** What the viewer moves on by itself. */
  advanceWidth: number;
}

/** Text as glyphs. */
export interface EncodedText {
  /** The glyphs in angle brackets, with corrections of their places between them. */
  code: string;
  /** In thousandths of the font size. */
  width: number;
  /** The glyphs don't follow each other as the letters do: viewers have to be told the text. */
  isShaped?: boolean;
}

/** Marks over letters, and scripts whose letters change beside each other: such text is shaped as a whole. */
const shaped = /[\p{M}\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** What the screen does without, too. */
const features = { kern: false, liga: false, clig: false };

/** Characters that only say how lines break. Who searches the PDF types the plain ones. */
const plain: Record<string, string> = { "\u00A0": " ", "\u202F": " ", "\u00AD": "-", "\u2011": "-" };

/** A face in a PDF. It writes text as the screen draws it: letter by letter, without kerning or ligatures. */
export class PdfFace {
  readonly #encoded = new Map<string, EncodedText | undefined>();

  constructor(
    readonly embedded: EmbeddedFont,
    readonly face: DrawnFace,
  ) {}

  /** Nothing when the face lacks one of the characters. */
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
    /** The middle of the last letter, seen from its end. */
    let middle = 0;
    codes.forEach((glyph, index) => {
      let { xAdvance, xOffset, advanceWidth } = positions[index]!;
      const { minX, maxX } = glyphs[index]!.bbox;
      const ownMiddle = ((minX + maxX) / 2) * embedded.scale;
      if (xAdvance) middle = ownMiddle - xAdvance;
      // Many fonts don't say where an accent belongs: over the middle of its letter.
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
