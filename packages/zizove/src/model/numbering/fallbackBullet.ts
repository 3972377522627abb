import { symbolFamilies, toPlainSigns } from "@zorvy/graphics";
import type { NumberingLookup } from "./numberingFormat.ts";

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
  if (!font || !symbolFamilies.has(font) || text?.length !== 1) return undefined;
  const isUnknown = /[ \p{Private_Use}]/u.test(toPlainSigns(text, font));
  const byLevel = BULLETS_BY_LEVEL[(getStyle("ilvl") ?? 0) % BULLETS_BY_LEVEL.length];
  return BULLETS.get(text) ?? (isUnknown ? byLevel : undefined);
}
