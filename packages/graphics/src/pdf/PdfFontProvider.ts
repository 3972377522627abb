import { toStyleKey } from "../fonts/catalogue/styleKey.ts";
import { type DrawnFace, findFaces } from "../fonts/faces/findFaces.ts";
import type { FontFile } from "../fonts/faces/fontFiles.ts";
import { parseFontString } from "../fonts/strings/parseFontString.ts";
import { type EmbeddedFont, PdfFace } from "./PdfFace.ts";

/** A font string, as a PDF draws it. */
export interface PdfFont {
  /** The first that has a letter draws it. */
  faces: PdfFace[];
  /** In pixels. */
  size: number;
}

/**
 * The fonts of one PDF. A PDF carries the faces that ship with the program, never the user's own: those are drawn by
 * their stand-ins, fitted to the room that the text had.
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

  /** Loads what texts in these fonts are drawn with. */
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

  /** A font that has been loaded. */
  getFont(fontString: string): PdfFont {
    return this.#fonts.get(fontString)!;
  }

  #loadFace(face: DrawnFace): Promise<PdfFace> {
    const id = `${face.file.path} ${face.needsSlant} ${face.needsWeight}`;
    let loaded = this.#faces.get(id);
    if (!loaded) {
      // Files are read side by side, but go into the PDF in the order of the text, whichever comes first.
      const inTurn = Promise.all([this.#readFont(face.file), this.#lastFace]);
      this.#lastFace = loaded = inTurn.then(([bytes]) => new PdfFace(this.#embed(bytes), face));
      this.#faces.set(id, loaded);
    }
    return loaded;
  }
}
