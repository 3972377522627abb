/*
 * Turns text and pictures into the operators of a PDF page, in the order of the calls. Text is
 * tried with one face after another, then letter by letter, then with the face for signs, and is
 * at last drawn as a picture. Fonts and pictures are recorded under the names that the operators
 * use, and `finish` returns the joined content.
 */
import { textMeasurer } from "../text/LayoutTextMeasurer.ts";
import { openTextSpan } from "./openTextSpan.ts";
import type { PdfText } from "./PdfCanvasContext.ts";
import type { PdfFace } from "./PdfFace.ts";
import type { PdfFontProvider } from "./PdfFontProvider.ts";
import type { PdfPictures } from "./PdfPictures.ts";
import { PdfTextWriter } from "./PdfTextWriter.ts";
import { pdfNumber as n } from "./pdfNumber.ts";
import { takeTextPicture } from "./takeTextPicture.ts";

const graphemes = new Intl.Segmenter(undefined, { granularity: "grapheme" });

/** Puts together the content of one page, and collects the fonts and pictures that it names. */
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
    // The text writer adds to the same output, so it has to end its text before other operators
    // follow.
    this.#lines.end();
    this.#output.push(operators);
  }

  writePicture(embedded: object): void {
    const name = `I${Object.keys(this.pictures).length}`;
    this.pictures[name] = embedded;
    this.write(`/${name} Do`);
  }

  /** Draws each letter with the first face that has it, and nothing else when that is the same for all. */
  writeText(text: PdfText): void {
    const { faces, signs, size } = this.#provider.getFont(text.fontString);
    // `#writeWith` draws as soon as a face can encode the whole text, so `some` stops there and
    // nothing is drawn twice.
    if (faces.some((face) => this.#writeWith(face, text, size))) return;
    const letters = Array.from(graphemes.segment(text.text), ({ segment }) => segment);
    // Only longer texts are split, so the recursion ends at single letters. An empty text draws
    // nothing.
    if (letters.length > 1) this.#writeLetters(text, letters);
    else if (letters.length && !this.#writeWith(signs, text, size)) this.#writeAsPicture(text);
  }

  finish(): string {
    this.#lines.end();
    return this.#output.join("\n");
  }

  #writeWith(face: PdfFace, text: PdfText, size: number): boolean {
    const encoded = face.encode(text.text);
    if (!encoded) return false;
    this.fonts[face.embedded.id] ??= face.embedded.ref();
    if (encoded.isShaped) this.write(openTextSpan(text.text));
    this.#lines.write(text, encoded, face, size);
    if (encoded.isShaped) this.write("EMC");
    return true;
  }

  #writeLetters(text: PdfText, letters: string[]): void {
    let { x } = text;
    for (const letter of letters) {
      const width = textMeasurer.widthInFont(letter, text.fontString) + text.spacing * letter.length;
      this.writeText({ ...text, text: letter, x, width });
      x += width;
    }
  }

  /** What stands behind the picture can be searched and copied all the same. */
  #writeAsPicture(text: PdfText): void {
    const { pixels, left, top, width, height } = takeTextPicture(text);
    // The negative height turns the picture over, since its rows run downwards like the page. With
    // a baseline at 100, a top of -15 and a height of 20, it extends from 105 up to 85.
    const matrix = `${n(width)} 0 0 ${n(-height)} ${n(text.x + left)} ${n(text.baselineY + top + height)} cm`;
    this.write(`${openTextSpan(text.text)} q ${matrix}`);
    this.writePicture(this.#embedder.embedPixels(pixels));
    this.write("Q EMC");
  }
}
