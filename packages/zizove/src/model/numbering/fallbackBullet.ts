import type { NumberingLookup } from "./numberingFormat.ts";

/** Fonts whose characters mean pictures: written in another font they show as boxes. */
const SYMBOL_FONTS = new Set(["Symbol", "Webdings", "Wingdings", "Wingdings 2", "Wingdings 3"]);

const BULLETS = new Map([
  ["\uF0B7", "●"],
  ["\uF0A7", "■"],
  ["\uF076", "❖"],
  ["\uF0D8", "➢"],
  ["\uF0A8", "◆"],
]);
const BULLETS_BY_LEVEL = ["●", "○", "■"];

/** An ordinary character for a bullet in a symbol font, or nothing where the list's own text can be shown. */
export function fallbackBullet(getStyle: NumberingLookup): string | undefined {
  const font = getStyle("rPr.rFonts.ascii");
  const text = getStyle("lvlText.val");
  if (!font || !SYMBOL_FONTS.has(font) || text?.length !== 1) return undefined;
  return BULLETS.get(text) ?? BULLETS_BY_LEVEL[(getStyle("ilvl") ?? 0) % BULLETS_BY_LEVEL.length];
}
