import { pictureAddress } from "@zorvy/services-menu";

/** Whatever else a style can call might load something, or read more of the page than the promotion has. */
const HARMLESS =
  /^(?:(?:repeating-)?(?:linear|radial|conic)-gradient|rgba?|hsla?|hwb|lab|lch|oklab|oklch|color|color-mix|calc|min|max|clamp)$/;

const probe = document.createElement("i").style;

/** Returns a value as the browser has understood it, so that nothing hides behind escapes. */
function understood(property: "color" | "background" | "width", value: unknown): string | undefined {
  if (typeof value !== "string") return undefined;
  probe[property] = "";
  probe[property] = value.replace(/[;\s]+$/, "");
  const text = probe[property];
  const isHarmless =
    !text.includes("\\") && [...text.matchAll(/([^\s(),]*)\(/g)].every(([, name]) => HARMLESS.test(name!));
  return isHarmless ? text || undefined : undefined;
}

/** Texts from outside that become styles pass one of these, and are set as this one property. */
export const colourOf = (value: unknown) => understood("color", value);

/** Returns a `background` of colours and gradients. */
export const gradientOf = (value: unknown) => understood("background", value);

export const lengthOf = (value: unknown) => understood("width", value);

/** Returns a picture for a background or a mask. */
export function pictureStyle(address: unknown): string | undefined {
  const picture = pictureAddress(address);
  return picture && `url("${picture.replace(/["\\\n\r\f]/g, (character) => encodeURIComponent(character))}")`;
}
