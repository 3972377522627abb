/*
 * Builds border icons from SVG path strings that are joined in different combinations. Each icon
 * has the same dotted grid, and its own lines are drawn solid on top.
 */
import { createLucideIcon } from "lucide-react";

/**
 * Each piece starts with an absolute `M`, so pieces can be joined in any order: `left + top` gives
 * "M3 3v18M3 3h18".
 */
const [left, right, top, bottom] = ["M3 3v18", "M21 3v18", "M3 3h18", "M3 21h18"];
const [across, down] = ["M3 12h18", "M12 3v18"];
const outline = left + right + top + bottom;

/** Draws four cells with dotted borders, and some of them solid. */
function cellsWith(name: string, lines: string) {
  // Later shapes are painted over earlier ones, so the solid lines must follow the dots.
  return createLucideIcon(name, [
    ["path", { d: outline + across + down, strokeDasharray: "0 4.5", opacity: "0.8", key: "dots" }],
    ["path", { d: lines, key: "lines" }],
  ]);
}

/** Icons for the borders of cells. */
export const borderIcons = {
  bordersAll: cellsWith("borders-all", outline + across + down),
  bordersOuter: cellsWith("borders-outer", outline),
  bordersInner: cellsWith("borders-inner", across + down),
  bordersHorizontal: cellsWith("borders-horizontal", across),
  bordersVertical: cellsWith("borders-vertical", down),
  bordersLeft: cellsWith("borders-left", left),
  bordersRight: cellsWith("borders-right", right),
  bordersTop: cellsWith("borders-top", top),
  bordersBottom: cellsWith("borders-bottom", bottom),
  bordersNone: cellsWith("borders-none", ""),
};
