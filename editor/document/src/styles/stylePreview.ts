/*
 * Turns a paragraph style into CSS, so that its name can be shown in the style's own look.
 * Character properties come from the style itself or else from the document defaults, and the size
 * is capped to keep large titles within the gallery.
 */
import { fontRegistry } from "@zorvy/graphics";
import { type DocumentNode, FontString, type StyleClass } from "@zorvy/zizove";
import type { CSSProperties } from "react";
import { fontStyleOf } from "../formatting/FontStyle.ts";

/** In points. */
const LARGEST_SIZE = 32;

/** How a style's name is set in the gallery. */
export function stylePreview(style: StyleClass): CSSProperties {
  const defaults = (style.root as DocumentNode).styles.layer("rPr");
  const look = new FontString({ getCharStyle: (path) => style.getCharStyle(path) ?? defaults.get(path) });
  const { fontFamily, fontSize, bold, italic, strike, color, shdColor } = fontStyleOf(look);
  // The page may not have needed the face yet.
  void fontRegistry.loadFonts([look]);
  // Both lines can apply at once, which gives "underline line-through". Underlines of other types
  // than "single" aren't shown.
  const lines = [look.underline?.val === "single" && "underline", strike && "line-through"];
  return {
    fontFamily: JSON.stringify(fontFamily),
    fontSize: `${Math.min(fontSize, LARGEST_SIZE)}pt`,
    color,
    fontWeight: bold ? "bold" : undefined,
    fontStyle: italic ? "italic" : undefined,
    textDecoration: lines.filter(Boolean).join(" ") || undefined,
    backgroundColor: shdColor ?? style.getParagraphStyle("shd")?.shownColor,
  };
}
