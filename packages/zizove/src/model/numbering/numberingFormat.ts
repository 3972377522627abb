import { symbolFamilies, toUnicodeSymbols } from "@zorvy/graphics";
import { logger } from "@zorvy/signals";
import type { LevelValue } from "../styles/styleValues.ts";
import { formatNumber } from "./formatNumber.ts";

const BULLETS_BY_LEVEL = ["●", "○", "■"];

/** Returns an ordinary bullet for a character that is missing in its symbol font, otherwise `undefined`. */
function fallbackBullet(getStyle: NumberingLookup): string | undefined {
  const font = getStyle("rPr.rFonts.ascii");
  const text = getStyle("lvlText.val");
  if (!font || !symbolFamilies.has(font) || text?.length !== 1) return undefined;
  if (!/[ \p{Private_Use}]/u.test(toUnicodeSymbols(text, font))) return undefined;
  return BULLETS_BY_LEVEL[(getStyle("ilvl") ?? 0) % BULLETS_BY_LEVEL.length];
}

/** Returns a property of a list level, by default of the level of the paragraph. */
export type NumberingLookup = <Path extends string>(path: Path, level?: number) => LevelValue<Path>;

/**
 * Returns the label of a numbered paragraph. `path` has the counters of all levels from the outermost to its own, each
 * starting at 1.
 */
export function numberingFormat(path: readonly number[], getStyle: NumberingLookup): string {
  if (!path.length) {
    logger.warn("trying to get numbering text for an empty path", "model");
    return "";
  }
  const last = path.length - 1;
  const template = getStyle("lvlText", last)?.val;
  if (!template) return "";
  const bullet = fallbackBullet(getStyle);
  if (bullet) return bullet;

  const legal = getStyle("isLgl", last);
  let text = template;
  for (let level = 0; level <= last; level++) {
    const placeholder = `%${level + 1}`;
    if (!text.includes(placeholder)) continue;
    text = text.replace(
      placeholder,
      formatLevelValue(level, path, getStyle, legal && level < last ? "decimal" : undefined),
    );
  }
  return text;
}

/** Formats the counter of one level, by default in the format of that level. */
export function formatLevelValue(
  level: number,
  path: readonly number[],
  getStyle: NumberingLookup,
  format = getStyle("numFmt", level)?.val,
): string {
  return formatNumber(path[level]! + (getStyle("start", level) ?? 1) - 1, format);
}
