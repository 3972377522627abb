import { changeLightness } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { ColorNode } from "./cellFormat.ts";

/** In the order of the indexes that cells use, which differs from that of the theme. */
const THEME_COLORS = [
  "lt1",
  "dk1",
  "lt2",
  "dk2",
  "accent1",
  "accent2",
  "accent3",
  "accent4",
  "accent5",
  "accent6",
  "hlink",
  "folHlink",
] as const;

const PLAIN_COLORS = "000000 FFFFFF FF0000 00FF00 0000FF FFFF00 FF00FF 00FFFF";
const PALETTE = `${PLAIN_COLORS} ${PLAIN_COLORS}
  800000 008000 000080 808000 800080 008080 C0C0C0 808080 9999FF 993366 FFFFCC CCFFFF 660066 FF8080 0066CC CCCCFF
  000080 FF00FF FFFF00 00FFFF 800080 800000 008080 0000FF 00CCFF CCFFFF CCFFCC FFFF99 99CCFF FF99CC CC99FF FFCC99
  3366FF 33CCCC 99CC00 FFCC00 FF9900 FF6600 666699 969696 003366 339966 003300 333300 993300 993366 333399 333333`.split(
  /\s+/,
);

/** Returns a colour of a workbook as six uppercase hexadecimal digits, or `undefined` for an automatic colour. */
export function hexOfColor(
  { theme, styleSheet }: Pick<SpreadsheetModel, "theme" | "styleSheet">,
  color: ColorNode | undefined,
): string | undefined {
  const { rgb, indexed = -1, tint = 0 } = color ?? {};
  const themed = themeColorOf(theme, color);
  const listed = styleSheet.colors?.indexedColors?.rgbColor[indexed]?.rgb ?? PALETTE[indexed];
  const hex = (themed?.srgbClr?.val ?? themed?.sysClr?.lastClr ?? rgb ?? listed)?.slice(-6);
  if (!hex || !tint) return hex?.toUpperCase();
  return changeLightness(hex, tint < 0 ? { shade: 1 + tint } : { tint: 1 - tint }).toUpperCase();
}

/** Whether text has the system's default text colour. */
export function isAutomaticColor(model: Pick<SpreadsheetModel, "theme" | "styleSheet">, color: ColorNode | undefined) {
  return !hexOfColor(model, color) || (!color?.tint && !!themeColorOf(model.theme, color)?.sysClr);
}

function themeColorOf({ themeElements }: SpreadsheetModel["theme"], color: ColorNode | undefined) {
  const name = THEME_COLORS[color?.theme ?? -1];
  return name && themeElements?.clrScheme?.[name];
}
