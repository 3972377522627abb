/*
 * Builds text wrapping icons from one path for the lines and a square for the picture, which is
 * painted over them.
 */
import { createLucideIcon } from "lucide-react";

/** Draws lines of text with a picture in between. */
function textWith(name: string, lines: string, picture: Record<string, string>) {
  // `picture` overrides the defaults before it: `{ x: "3" }` moves the square from 8–16 to 3–11,
  // which leaves room for the short line that starts at 15.
  return createLucideIcon(name, [
    ["path", { d: lines, key: "lines" }],
    ["rect", { x: "8", y: "8", width: "8", height: "8", rx: "1", ...picture, key: "picture" }],
  ]);
}

const aboveAndBelow = "M3 4h18M3 20h18";
const filled = { fill: "currentColor" };

/** Icons for the text wrapping of a picture. */
export const wrapIcons = {
  wrapInline: textWith("wrap-inline", `${aboveAndBelow}M15 16h6`, { x: "3" }),
  wrapSquare: textWith("wrap-square", `${aboveAndBelow}M3 9.5h1.5M3 14.5h1.5M19.5 9.5h1.5M19.5 14.5h1.5`, {}),
  wrapTopAndBottom: textWith("wrap-top-and-bottom", aboveAndBelow, {}),
  wrapBehind: textWith("wrap-behind", `${aboveAndBelow}M3 12h18`, { ...filled, opacity: "0.35" }),
  wrapInFront: textWith("wrap-in-front", `${aboveAndBelow}M3 12h18`, filled),
};
