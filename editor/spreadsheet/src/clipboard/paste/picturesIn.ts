import { cssLength, type StyleSheets } from "@zorvy/editor-shared/css";
import type { Size } from "@zorvy/graphics";

/** An image that a page names, with the size that it gives it. */
export interface PictureAddress {
  readonly address: string;
  readonly size?: Size | undefined;
  readonly isInTable: boolean;
}

/** Pages count their readers by images that nobody sees. */
const LEAST_SIDE = 3;

export function picturesIn(element: Element, css: StyleSheets): PictureAddress[] {
  return [...element.getElementsByTagName("img")].flatMap((image) => {
    const address = image.getAttribute("src");
    const lengthOf = (name: "width" | "height") =>
      cssLength(css.declarationsOf(image).get(name)) ?? cssLength(image.getAttribute(name));
    const [width, height] = [lengthOf("width"), lengthOf("height")];
    if (!address || (width ?? LEAST_SIDE) < LEAST_SIDE || (height ?? LEAST_SIDE) < LEAST_SIDE) return [];
    return {
      address,
      size: width && height ? { width, height } : undefined,
      isInTable: image.closest("table") !== null,
    };
  });
}
