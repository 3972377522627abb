import { toStyleKey } from "../fonts/catalogue/styleKey.ts";
import { type AdjustedFace, findFaces } from "../fonts/faces/findFaces.ts";
import type { FontFile } from "../fonts/faces/fontFiles.ts";
import { parseFontString } from "../fonts/strings/parseFontString.ts";
import { type EmbeddedFont, PdfFace } from "./PdfFace.ts";

/** The embedded faces and the size for a font string. */
export interface PdfFont {
  /** Each character is drawn with the first face that contains it. */
  faces: PdfFace[];
  /** In pixels. */
  size: number;
}

/**
 * The fonts of a PDF. Only shipped faces are embedded. The user's own fonts are replaced by substitutes, which are
 * scaled to the original width of the text.
 */
export class PdfFontProvider {
  readonly #readFont: (file: FontFile) => Promise<Uint8Array>;
  readonly #embed: (bytes: Uint8Array) => EmbeddedFont;
  readonly #faces = new Map<string, Promise<PdfFace>>();
  readonly #fonts = new Map<string, PdfFont>();
  #lastFace: Promise<PdfFace> | undefined;

  constructor(readFont: (file: FontFile) => Promise<Uint8Array>, embed: (bytes: Uint8Array) => EmbeddedFont) {
    this.#readFont = readFont;
    this.#embed = embed;
  }

  /** Loads the faces for font strings. */
  async load(fontStrings: Iterable<string>): Promise<void> {
    await Promise.all(
      Array.from(new Set(fontStrings), async (fontString) => {
        if (this.#fonts.has(fontString)) return;
        const { name, size, style, weight } = parseFontString(fontString, true);
        const faces = findFaces(name, toStyleKey(style, weight)).map((face) => this.#loadFace(face));
        this.#fonts.set(fontString, { faces: await Promise.all(faces), size });
      }),
    );
  }

  /** Returns a font that `load` has loaded. */
  getFont(fontString: string): PdfFont {
    return this.#fonts.get(fontString)!;
  }

  #loadFace(face: AdjustedFace): Promise<PdfFace> {
    const id = `${face.file.path} ${face.needsSlant} ${face.needsWeight}`;
    let loaded = this.#faces.get(id);
    if (!loaded) {
      // Files are loaded in parallel, but embedded in the order of the text, so that the result is always the same.
      const inTurn = Promise.all([this.#readFont(face.file), this.#lastFace]);
      this.#lastFace = loaded = inTurn.then(([bytes]) => new PdfFace(this.#embed(bytes), face));
      this.#faces.set(id, loaded);
    }
    return loaded;
  }
}
