import { cssLength, type StyleSheets } from "@zorvy/editor-shared/css";
import type { Size } from "@zorvy/graphics";

/** The address of an image in HTML, with its displayed size. */
export interface PictureAddress {
  readonly address: string;
  readonly size?: Size | undefined;
  readonly isInTable: boolean;
}

/** In pixels. Smaller images are invisible and only track the readers of a web page. */
const MIN_SIDE = 3;

export function findHtmlPictures(element: Element, css: StyleSheets): PictureAddress[] {
  return [...element.getElementsByTagName("img")].flatMap((image) => {
    const address = image.getAttribute("src");
    const lengthOf = (name: "width" | "height") =>
      cssLength(css.declarationsOf(image).get(name)) ?? cssLength(image.getAttribute(name));
    const [width, height] = [lengthOf("width"), lengthOf("height")];
    if (!address || (width ?? MIN_SIDE) < MIN_SIDE || (height ?? MIN_SIDE) < MIN_SIDE) return [];
    return {
      address,
      size: width && height ? { width, height } : undefined,
      isInTable: image.closest("table") !== null,
    };
  });
}
