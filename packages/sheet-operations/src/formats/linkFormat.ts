import type { StyleSheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellFormatOf, defaultCellFont } from "../styles/cellFormat.ts";
import { styleWithFont } from "./setFont.ts";

/** The colour of links in the theme. */
const LINK_COLOR = { theme: 10 };

/** Returns the style with the format of a link: underlined, and in the theme's colour for links. */
export function styleWithLinkFormat(context: InstructionContext, style: number): number {
  return styleWithFont(context, style, { u: "single", color: LINK_COLOR });
}

export function hasLinkFormat(styleSheet: StyleSheetNode, style: number): boolean {
  const { u, color } = cellFormatOf(styleSheet, style).font;
  return u === "single" && color?.theme === LINK_COLOR.theme;
}

/** Returns the style without the format of a link, in the colour of the default font. */
export function styleWithoutLinkFormat(context: InstructionContext, style: number): number {
  return styleWithFont(context, style, { u: false, color: defaultCellFont(context.model.styleSheet).color ?? false });
}
