import { parsePictureUrl } from "@zorvy/services-menu";

/** The allowed CSS functions. Others could load files or read data of the web page. */
const ALLOWED_FUNCTIONS =
  /^(?:(?:repeating-)?(?:linear|radial|conic)-gradient|rgba?|hsla?|hwb|lab|lch|oklab|oklch|color|color-mix|calc|min|max|clamp)$/;

const probe = document.createElement("i").style;

/** Returns the value as normalised by the browser, so that escape sequences can't hide a forbidden function. */
function normalizeStyle(property: "color" | "background" | "width", value: unknown): string | undefined {
  if (typeof value !== "string") return undefined;
  probe[property] = "";
  probe[property] = value.replace(/[;\s]+$/, "");
  const text = probe[property];
  const isHarmless =
    !text.includes("\\") && [...text.matchAll(/([^\s(),]*)\(/g)].every(([, name]) => ALLOWED_FUNCTIONS.test(name!));
  return isHarmless ? text || undefined : undefined;
}

/** Each style value from a service is validated by one of these functions, and then set for a single property. */
export const safeColor = (value: unknown) => normalizeStyle("color", value);

/** Returns a `background` with colours and gradients only. */
export const safeGradient = (value: unknown) => normalizeStyle("background", value);

export const safeLength = (value: unknown) => normalizeStyle("width", value);

/** Returns a `url()` for a background or mask. */
export function safePictureUrl(address: unknown): string | undefined {
  const picture = parsePictureUrl(address);
  return picture && `url("${picture.replace(/["\\\n\r\f]/g, (character) => encodeURIComponent(character))}")`;
}
