import type { Picture } from "../drawing/DrawingContext.ts";
import { decodePicture, placeholderColor } from "../pictures/decodePicture.ts";
import type { PdfText } from "./PdfCanvasContext.ts";
import { renderTextImage, type TextImage } from "./renderTextImage.ts";

/** The header of a JPEG file, as read by the PDF library. */
interface Jpeg {
  width: number;
  height: number;
  bits: number;
  /** `undefined` for a number of channels that PDF doesn't support. */
  colorSpace: string | undefined;
}

/** A PNG file, as read by the PDF library. Its pixels stay compressed. */
interface Png {
  image: {
    width: number;
    height: number;
    bits: number;
    /** Number of colour channels, without alpha. */
    colors: number;
    colorSpace: string;
    palette: number[];
    hasAlphaChannel: boolean;
    interlaceMethod: number;
    /** The transparent colours. */
    transparency: object;
    imgData: Uint8Array<ArrayBuffer>;
  };
}

type Pixels = Pick<ImageData, "data" | "width" | "height">;

type EmbeddedText = Omit<TextImage, "pixels"> & { embedded: object };

const placeholder: Pixels = { data: new Uint8ClampedArray([...placeholderColor, 255]), width: 1, height: 1 };

/** The pictures of a PDF. Each is embedded once, and JPEG files without recompression. */
export class PdfPictures {
  readonly #document: PDFKit.PDFDocument;
  readonly #bySource = new Map<Blob | undefined, Promise<object>>();
  readonly #texts = new Map<string, EmbeddedText>();

  constructor(document: PDFKit.PDFDocument) {
    this.#document = document;
  }

  /** Embeds a picture, or a grey placeholder if it is missing or damaged, as on the screen. */
  async embed(picture: Picture): Promise<object> {
    const source = await picture.fetchSource();
    let embedded = this.#bySource.get(source);
    if (!embedded) this.#bySource.set(source, (embedded = this.#embedFile(source)));
    return embedded;
  }

  /** Embeds an image of text that no shipped font can draw. */
  embedText(text: PdfText): EmbeddedText {
    const id = `${text.color} ${text.fontString} ${text.text}`;
    let known = this.#texts.get(id);
    if (!known) {
      const { pixels, ...place } = renderTextImage(text);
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
    const image = { Width: width, Height: height, BitsPerComponent: 8 };
    const mask = this.#embedImage({ ...image, ColorSpace: "DeviceGray" }, opacities);
    return this.#embedImage({ ...image, ColorSpace: "DeviceRGB", SMask: mask }, colors);
  }

  async #embedFile(source: Blob | undefined): Promise<object> {
    const embedded = source && (await this.#embedUnchanged(source).catch(() => undefined));
    if (embedded) return embedded;
    const image = source && (await decodePicture(source));
    return this.#embedPixels(image ? readPixels(image) : placeholder);
  }

  /**
   * Embeds a file without decoding it, or returns `undefined` if PDF doesn't support it. Also rejects files that the
   * library handles wrongly: for some it reads wrong colours, and damaged ones leave an incomplete object, so that the
   * PDF never ends.
   */
  async #embedUnchanged(source: Blob): Promise<object | undefined> {
    const bytes = new Uint8Array(await source.arrayBuffer());
    const opened = (this.#document as unknown as { openImage(bytes: Uint8Array): Jpeg | Png }).openImage(bytes);
    if (!("image" in opened)) {
      const { width, height, bits, colorSpace } = opened;
      if (!(width > 0 && height > 0 && bits > 0 && colorSpace) || !isWholeJpeg(bytes)) return;
      const image = { Width: width, Height: height, BitsPerComponent: bits, ColorSpace: colorSpace };
      // Programs that write four channels always invert them.
      const Decode = colorSpace === "DeviceCMYK" ? { Decode: [1, 0, 1, 0, 1, 0, 1, 0] } : {};
      return this.#embedImage({ ...image, ...Decode, Filter: "DCTDecode" }, bytes);
    }
    const { width, height, bits, colors, colorSpace, palette, imgData, ...rest } = opened.image;
    if (rest.hasAlphaChannel || rest.interlaceMethod || Object.keys(rest.transparency).length) return;
    const size = height * (1 + Math.ceil((width * colors * bits) / 8));
    if (!size || palette.length % 3 || (await inflatedSize(imgData)) !== size) return;
    return this.#embedImage(
      {
        Width: width,
        Height: height,
        BitsPerComponent: bits,
        ColorSpace: palette.length
          ? ["Indexed", "DeviceRGB", palette.length / 3 - 1, this.#embedStream({}, new Uint8Array(palette))]
          : colorSpace,
        Filter: "FlateDecode",
        DecodeParms: { Predictor: 15, Colors: colors, BitsPerComponent: bits, Columns: width },
      },
      imgData,
    );
  }

  #embedImage(description: object, data: Uint8Array): object {
    return this.#embedStream({ Type: "XObject", Subtype: "Image", ...description }, data);
  }

  #embedStream(description: object, data: Uint8Array): object {
    const embedded = this.#document.ref(description);
    embedded.end(data as Buffer);
    return embedded;
  }
}

/**
 * Whether a JPEG file contains the end of its image data. Skips its header, because an embedded thumbnail has its own
 * end marker.
 */
function isWholeJpeg(bytes: Uint8Array): boolean {
  const [MARK, PIXELS, END] = [0xff, 0xda, 0xd9];
  const isAt = (place: number, kind: number) => bytes[place] === MARK && bytes[place + 1] === kind;
  let place = 2;
  while (bytes[place] === MARK && !isAt(place, PIXELS) && !isAt(place, END)) {
    place += isAt(place, MARK) ? 1 : 2 + ((bytes[place + 2] ?? 0) << 8) + (bytes[place + 3] ?? 0);
  }
  while (place >= 0 && !isAt(place, END)) place = bytes.indexOf(MARK, place + 1);
  return place >= 0;
}

/** Rejects if the data is damaged. */
async function inflatedSize(data: Uint8Array<ArrayBuffer>): Promise<number> {
  const inflated = new Blob([data]).stream().pipeThrough(new DecompressionStream("deflate"));
  return (await new Response(inflated).arrayBuffer()).byteLength;
}

function readPixels(image: ImageBitmap): Pixels {
  const context = new OffscreenCanvas(image.width, image.height).getContext("2d", { willReadFrequently: true })!;
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, image.width, image.height);
}
