import { takeSnapshot } from "./takeSnapshot.ts";

/** What the PDF library makes of a picture's file. */
interface OpenedImage {
  /** How a camera was held; 1 is upright. */
  orientation?: number;
  obj: object;
  embed(document: PDFKit.PDFDocument): void;
}

/** Pictures without pixels get this many for each that they measure, to be sharp on paper. */
const VECTOR_DETAIL = 4;

/** The pictures of one PDF: each is in it once, and photographs as they came, without a loss. */
export class PdfPictures {
  readonly #document: PDFKit.PDFDocument;
  readonly #byAddress = new Map<string, Promise<object>>();

  constructor(document: PDFKit.PDFDocument) {
    this.#document = document;
  }

  embed(picture: HTMLImageElement | ImageData): Promise<object> {
    if (!("src" in picture)) return Promise.resolve(this.embedPixels(picture));
    let embedded = this.#byAddress.get(picture.src);
    if (!embedded) this.#byAddress.set(picture.src, (embedded = this.#embedImage(picture)));
    return embedded;
  }

  embedPixels({ data, width, height }: ImageData): object {
    const colors = new Uint8Array(width * height * 3);
    const opacities = new Uint8Array(width * height);
    for (let pixel = 0; pixel < opacities.length; pixel++) {
      colors.set(data.subarray(pixel * 4, pixel * 4 + 3), pixel * 3);
      opacities[pixel] = data[pixel * 4 + 3]!;
    }
    const image = { Type: "XObject", Subtype: "Image", Width: width, Height: height, BitsPerComponent: 8 };
    const mask = this.#document.ref({ ...image, ColorSpace: "DeviceGray" });
    mask.end(opacities as Buffer);
    const embedded = this.#document.ref({ ...image, ColorSpace: "DeviceRGB", SMask: mask });
    embedded.end(colors as Buffer);
    return embedded;
  }

  async #embedImage(image: HTMLImageElement): Promise<object> {
    let detail = 1;
    try {
      const file = await (await fetch(image.src)).blob();
      if (file.type.includes("svg")) detail = VECTOR_DETAIL;
      const bytes = await file.arrayBuffer();
      const opened = (this.#document as unknown as { openImage(bytes: ArrayBuffer): OpenedImage }).openImage(bytes);
      if ((opened.orientation ?? 1) === 1) {
        opened.embed(this.#document);
        return opened.obj;
      }
    } catch {
      // A kind that PDF files don't know; the page has read it, though.
    }
    return this.embedPixels(takeSnapshot(image, image.naturalWidth * detail, image.naturalHeight * detail));
  }
}
