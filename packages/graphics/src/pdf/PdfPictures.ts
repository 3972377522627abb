import type { Picture } from "../drawing/DrawingContext.ts";
import { decodePicture, placeholderColor } from "../pictures/decodePicture.ts";
import type { PdfText } from "./PdfCanvasContext.ts";
import { type TextPicture, takeTextPicture } from "./takeTextPicture.ts";

/** What the PDF library makes of a picture's file. */
interface OpenedImage {
  /** How a camera was held; 1 is upright. */
  orientation?: number;
  obj: object;
  embed(document: PDFKit.PDFDocument): void;
}

type Pixels = Pick<ImageData, "data" | "width" | "height">;

type EmbeddedText = Omit<TextPicture, "pixels"> & { embedded: object };

const placeholder: Pixels = { data: new Uint8ClampedArray([...placeholderColor, 255]), width: 1, height: 1 };

/** The pictures of one PDF: each is in it once, and photographs as they came, without a loss. */
export class PdfPictures {
  readonly #document: PDFKit.PDFDocument;
  readonly #bySource = new Map<Blob | undefined, Promise<object>>();
  readonly #texts = new Map<string, EmbeddedText>();

  constructor(document: PDFKit.PDFDocument) {
    this.#document = document;
  }

  /** A picture that is missing or can't be read is a grey one, as on the screen. */
  async embed(picture: Picture): Promise<object> {
    const source = await picture.fetchSource();
    let embedded = this.#bySource.get(source);
    if (!embedded) this.#bySource.set(source, (embedded = this.#embedFile(source)));
    return embedded;
  }

  /** The picture of a letter that no font which ships has. */
  embedText(text: PdfText): EmbeddedText {
    const id = `${text.color} ${text.fontString} ${text.text}`;
    let known = this.#texts.get(id);
    if (!known) {
      const { pixels, ...place } = takeTextPicture(text);
      this.#texts.set(id, (known = { ...place, embedded: this.#embedPixels(pixels) }));
    }
    return known;
  }

  #embedPixels({ data, width, height }: Pixels): object {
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

  async #embedFile(source: Blob | undefined): Promise<object> {
    if (!source) return this.#embedPixels(placeholder);
    try {
      const bytes = await source.arrayBuffer();
      const opened = (this.#document as unknown as { openImage(bytes: ArrayBuffer): OpenedImage }).openImage(bytes);
      if ((opened.orientation ?? 1) === 1) {
        opened.embed(this.#document);
        return opened.obj;
      }
    } catch {
      // A kind that PDF files don't know; the page may, though.
    }
    const image = await decodePicture(source);
    return this.#embedPixels(image ? readPixels(image) : placeholder);
  }
}

function readPixels(image: ImageBitmap): Pixels {
  const context = new OffscreenCanvas(image.width, image.height).getContext("2d", { willReadFrequently: true })!;
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, image.width, image.height);
}
