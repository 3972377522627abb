import { pictureAddress } from "@zorvy/services-menu";

/** The allowed CSS functions. Others could load files or read data of the web page. */
const HARMLESS =
  /^(?:(?:repeating-)?(?:linear|radial|conic)-gradient|rgba?|hsla?|hwb|lab|lch|oklab|oklch|color|color-mix|calc|min|max|clamp)$/;

const probe = document.createElement("i").style;

/** Returns the value as normalised by the browser, so that escape sequences can't hide a forbidden function. */
function understood(property: "color" | "background" | "width", value: unknown): string | undefined {
  if (typeof value !== "string") return undefined;
  probe[property] = "";
  probe[property] = value.replace(/[;\s]+$/, "");
  const text = probe[property];
  const isHarmless =
    !text.includes("\\") && [...text.matchAll(/([^\s(),]*)\(/g)].every(([, name]) => HARMLESS.test(name!));
  return isHarmless ? text || undefined : undefined;
}

/** Each style value from a service is validated by one of these functions, and then set for a single property. */
export const colourOf = (value: unknown) => understood("color", value);

/** Returns a `background` with colours and gradients only. */
export const gradientOf = (value: unknown) => understood("background", value);

export const lengthOf = (value: unknown) => understood("width", value);

/** Returns a `url()` for a background or mask. */
export function pictureStyle(address: unknown): string | undefined {
  const picture = pictureAddress(address);
  return picture && `url("${picture.replace(/["\\\n\r\f]/g, (character) => encodeURIComponent(character))}")`;
}
