import { charactersOf } from "../text/graphemes.ts";
import { textMeasurer } from "../text/LayoutTextMeasurer.ts";
import type { PdfText } from "./PdfCanvasContext.ts";
import type { PdfFace } from "./PdfFace.ts";
import type { PdfFontProvider } from "./PdfFontProvider.ts";
import type { PdfPictures } from "./PdfPictures.ts";
import { PdfTextWriter } from "./PdfTextWriter.ts";
import { pdfNumber as n } from "./pdfNumber.ts";

/** Writes the content of one page, and collects the fonts and pictures that it uses. */
export class PdfPageWriter {
  readonly fonts: Record<string, object> = {};
  readonly pictures: Record<string, object> = {};

  readonly #output: string[] = [];
  readonly #lines = new PdfTextWriter(this.#output);
  readonly #provider: PdfFontProvider;
  readonly #embedder: PdfPictures;

  constructor(provider: PdfFontProvider, embedder: PdfPictures) {
    this.#provider = provider;
    this.#embedder = embedder;
  }

  write(operators: string): void {
    this.#lines.end();
    this.#output.push(operators);
  }

  writePicture(embedded: object): void {
    const name = `I${Object.keys(this.pictures).length}`;
    this.pictures[name] = embedded;
    this.write(`/${name} Do`);
  }

  /** Draws each character with the first face that contains it. */
  writeText(text: PdfText): void {
    const { faces, size } = this.#provider.getFont(text.fontString);
    if (this.#writeWith(faces[0]!, text, size)) return;
    let { x } = text;
    for (const { face, letters } of splitByFace(text.text, faces)) {
      const width = textMeasurer.widthInFont(letters, text.fontString) + text.spacing * letters.length;
      const part = { ...text, text: letters, x, width };
      if (face) this.#writeWith(face, part, size);
      else this.#writeAsPicture(part, faces[0]!, size);
      x += width;
    }
  }

  finish(): string {
    this.#lines.end();
    return this.#output.join("\n");
  }

  #writeWith(face: PdfFace, text: PdfText, size: number, meaning?: string): boolean {
    const encoded = face.encode(text.text);
    if (!encoded) return false;
    this.fonts[face.embedded.id] ??= face.embedded.ref();
    this.#lines.write(text, encoded, face, size, meaning ?? (encoded.isShaped ? text.text : undefined));
    return true;
  }

  /** An invisible letter at the position of the picture contains the text, so that it can be searched and copied. */
  #writeAsPicture(text: PdfText, face: PdfFace, size: number): void {
    const { embedded, left, top, width, height } = this.#embedder.embedText(text);
    this.write(`q ${n(width)} 0 0 ${n(-height)} ${n(text.x + left)} ${n(text.baselineY + top + height)} cm`);
    this.writePicture(embedded);
    this.write("Q q 3 Tr");
    this.#writeWith(face, { ...text, text: "M" }, size, text.text);
    this.write("Q");
  }
}

/** Splits text into parts that one face can draw. Characters that no face contains are separate parts. */
function splitByFace(text: string, faces: readonly PdfFace[]): { face: PdfFace | undefined; letters: string }[] {
  const parts: ReturnType<typeof splitByFace> = [];
  for (const letter of charactersOf(text)) {
    const face = faces.find((face) => face.encode(letter));
    const last = parts.at(-1);
    if (face && face === last?.face) last.letters += letter;
    else parts.push({ face, letters: letter });
  }
  return parts;
}
