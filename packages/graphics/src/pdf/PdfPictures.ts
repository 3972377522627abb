import type { Picture } from "../drawing/DrawingContext.ts";
import { decodePicture, placeholderColor } from "../pictures/decodePicture.ts";
import type { PdfText } from "./PdfCanvasContext.ts";
import { type TextPicture, takeTextPicture } from "./takeTextPicture.ts";

/** What the PDF library reads in the head of a JPEG file. */
interface Jpeg {
  width: number;
  height: number;
  bits: number;
  /** Missing for a number of channels that PDF files don't know. */
  colorSpace: string | undefined;
}

/** What it reads of a PNG file, whose pixels stay packed. */
interface Png {
  image: {
    width: number;
    height: number;
    bits: number;
    /** How many channels a pixel has besides its opacity. */
    colors: number;
    colorSpace: string;
    palette: number[];
    hasAlphaChannel: boolean;
    interlaceMethod: number;
    /** The colours that are to be transparent. */
    transparency: object;
    imgData: Uint8Array<ArrayBuffer>;
  };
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
   * Returns nothing for what a PDF can't hold as it is. Such files are left to the page, also because the library
   * mistakes the colours of some, and begins objects for damaged ones that it never ends: the PDF would then have no
   * end either.
   */
  async #embedUnchanged(source: Blob): Promise<object | undefined> {
    const bytes = new Uint8Array(await source.arrayBuffer());
    const opened = (this.#document as unknown as { openImage(bytes: Uint8Array): Jpeg | Png }).openImage(bytes);
    if (!("image" in opened)) {
      const { width, height, bits, colorSpace } = opened;
      if (!(width > 0 && height > 0 && bits > 0 && colorSpace) || !isWholeJpeg(bytes)) return;
      const image = { Width: width, Height: height, BitsPerComponent: bits, ColorSpace: colorSpace };
      // Programs that write four channels write them inverted.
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

/** Whether the file goes on to the end of its pixels. A small picture in its head has an end of its own. */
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

/** Rejects when the data is damaged. */
async function inflatedSize(data: Uint8Array<ArrayBuffer>): Promise<number> {
  const inflated = new Blob([data]).stream().pipeThrough(new DecompressionStream("deflate"));
  return (await new Response(inflated).arrayBuffer()).byteLength;
}

function readPixels(image: ImageBitmap): Pixels {
  const context = new OffscreenCanvas(image.width, image.height).getContext("2d", { willReadFrequently: true })!;
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, image.width, image.height);
}
