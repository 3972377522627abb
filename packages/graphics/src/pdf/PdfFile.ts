import { product } from "@zorvy/constants";
import PDFDocument from "pdfkit";
import type { FontFile } from "../fonts/faces/fontFiles.ts";
import { opacityName, PdfCanvasContext } from "./PdfCanvasContext.ts";
import type { EmbeddedFont } from "./PdfFace.ts";
import { PdfFontProvider } from "./PdfFontProvider.ts";
import { PdfPageWriter } from "./PdfPageWriter.ts";
import { PdfPictures } from "./PdfPictures.ts";

/** Pages are painted in pixels (96 per inch) and written in points (72 per inch). */
const POINTS_PER_PIXEL = 0.75;

export interface PdfOptions {
  title?: string;
  /** Loads the bytes of a shipped font. By default, they are fetched. */
  readFont?: (file: FontFile) => Promise<Uint8Array>;
}

/**
 * A PDF that is being created. Its text can be selected and searched. It contains only the used glyphs of its fonts.
 */
export class PdfFile {
  /** The size of all page contents so far, before compression. */
  contentSize = 0;
  readonly #document: PDFKit.PDFDocument;
  readonly #fonts: PdfFontProvider;
  readonly #pictures: PdfPictures;
  readonly #chunks: Uint8Array<ArrayBuffer>[] = [];
  readonly #targets = new Map<string, string>();

  constructor({ title, readFont = fetchFont }: PdfOptions = {}) {
    const document = new PDFDocument({
      autoFirstPage: false,
      pdfVersion: "1.7",
      info: { Producer: product.productName, Creator: product.productName, ...(title && { Title: title }) },
      // By default, the library would add one of its own fonts.
      font: null as unknown as undefined,
    });
    document.on("data", (chunk) => this.#chunks.push(chunk));
    this.#document = document;
    this.#pictures = new PdfPictures(document);
    this.#fonts = new PdfFontProvider(readFont, (bytes) => {
      document.font(bytes as Buffer);
      return (document as unknown as { _font: EmbeddedFont })._font;
    });
  }

  /**
   * Adds a page of this size, in pixels. `paint` must draw synchronously; fonts and pictures are loaded afterwards.
   * Await this method before adding the next page.
   */
  async addPage(width: number, height: number, paint: (context: PdfCanvasContext) => void): Promise<void> {
    const context = new PdfCanvasContext();
    paint(context);

    const fonts: string[] = [];
    const pictures: Promise<object>[] = [];
    for (const part of context.content) {
      if (typeof part === "string") continue;
      if ("text" in part) fonts.push(part.fontString);
      else pictures.push(this.#pictures.embed(part.picture));
    }
    await this.#fonts.load(fonts);
    const embedded = await Promise.all(pictures);

    const writer = new PdfPageWriter(this.#fonts, this.#pictures);
    writer.write(`${POINTS_PER_PIXEL} 0 0 ${POINTS_PER_PIXEL} 0 0 cm`);
    for (const part of context.content) {
      if (typeof part === "string") writer.write(part);
      else if ("text" in part) writer.writeText(part);
      else writer.writePicture(embedded.shift()!);
    }

    const document = this.#document.addPage({ size: [width * POINTS_PER_PIXEL, height * POINTS_PER_PIXEL], margin: 0 });
    const content = writer.finish();
    this.contentSize += content.length;
    document.addContent(content);
    Object.assign(document.page.fonts, writer.fonts);
    Object.assign(document.page.xobjects, writer.pictures);
    for (const opacity of context.opacities) document.page.ext_gstates[opacityName(opacity)] = this.#opacity(opacity);
    for (const { x, y, width, height, address } of context.links) {
      const [left, top, right, bottom] = [x, y, x + width, y + height].map((value) => value * POINTS_PER_PIXEL);
      const area = [left!, top!, right! - left!, bottom! - top!] as const;
      if (address.startsWith("#")) document.goTo(...area, this.#targetKey(address.slice(1)));
      else document.link(...area, toAscii(address));
    }
  }

  /** Adds a target at a height on the last page. Links to "#name" lead there, even from earlier pages. */
  addTarget(name: string, y: number): void {
    this.#document.addNamedDestination(this.#targetKey(name), "XYZ", 0, y * POINTS_PER_PIXEL, 0);
  }

  /** Completes the PDF and returns its file. */
  async finish(): Promise<Blob> {
    const ended = new Promise((resolve) => this.#document.on("end", resolve));
    this.#document.end();
    await ended;
    return new Blob(this.#chunks, { type: "application/pdf" });
  }

  /**
   * Viewers search the names in byte order, but the library sorts them differently. Both orders are the same for
   * numbers, so these are used as names.
   */
  #targetKey(name: string): string {
    if (!this.#targets.has(name)) this.#targets.set(name, String(this.#targets.size));
    return this.#targets.get(name)!;
  }

  #opacity(opacity: number): object {
    const state = this.#document.ref({ Type: "ExtGState", ca: opacity, CA: opacity });
    state.end("");
    return state;
  }
}

/** Encodes an address, because PDF links only support ASCII. */
function toAscii(address: string): string {
  return URL.canParse(address) ? new URL(address).href : encodeURI(address.toWellFormed());
}

async function fetchFont({ address }: FontFile): Promise<Uint8Array> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`The font ${address} can't be read: ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}
