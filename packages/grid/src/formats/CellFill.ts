import { hexOfColor } from "@zorvy/sheet-operations";
import { mixColors } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import type { ColorSource } from "./ResolvedCellFormat.ts";

type FillNode = PartNode<"s:CT_Fill">;

/** The background of a cell. */
export interface CellFill {
  readonly color: string;
  /** Lines over `color`. */
  readonly hatch?: Hatch;
  readonly gradient?: Gradient;
}

export interface Hatch {
  readonly color: string;
  readonly width: 1 | 2;
  /** In degrees, for each set of parallel lines. */
  readonly angles: readonly number[];
}

export interface Gradient {
  /** In degrees, clockwise; `undefined` for a gradient that begins at a rectangle. */
  readonly angle?: number;
  /** The margins of the rectangle where the gradient begins, relative to the size of the cell. */
  readonly inner: { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number };
  readonly stops: readonly { readonly position: number; readonly color: string }[];
}

/** Share of the foreground colour in patterns whose dots are too small to be visible. */
const shares: Readonly<Record<string, number>> = {
  solid: 1,
  darkGray: 0.75,
  mediumGray: 0.5,
  lightGray: 0.25,
  gray125: 0.125,
  gray0625: 0.0625,
};
const angles: Readonly<Record<string, readonly number[]>> = {
  Horizontal: [0],
  Vertical: [90],
  Down: [45],
  Up: [-45],
  Grid: [0, 90],
  Trellis: [45, -45],
};

/** Returns the fill of a cell. That of a conditional format takes precedence. */
export function resolveFill(source: ColorSource, own: FillNode, change: FillNode | undefined): CellFill | undefined {
  const { patternFill, gradientFill } = change ?? own;
  const colorOf = (color: Parameters<typeof hexOfColor>[1], fallback: string) =>
    `#${hexOfColor(source, color) ?? fallback}`;
  if (gradientFill?.stop.length) {
    const { type, degree = 0, left = 0, top = 0, right = 0, bottom = 0 } = gradientFill;
    const stops = gradientFill.stop
      .map(({ position = 0, color }) => ({ position, color: colorOf(color, "FFFFFF") }))
      .sort((a, b) => a.position - b.position);
    return {
      color: stops[0]!.color,
      gradient: { angle: type === "path" ? undefined : degree, inner: { left, top, right, bottom }, stops },
    };
  }
  const { patternType = change ? "solid" : "none", fgColor, bgColor } = patternFill ?? {};
  if (!patternFill || patternType === "none") return undefined;
  // Conditional formats store the colour of a solid fill as the background colour.
  if (patternType === "solid")
    return { color: colorOf(change ? (bgColor ?? fgColor) : fgColor, change ? "FFFFFF" : "000000") };
  const [fore, back] = [colorOf(fgColor, "000000"), colorOf(bgColor, "FFFFFF")];
  const share = shares[patternType];
  if (share !== undefined) return { color: mixColors(back, fore, share) };
  const [, strength, direction = ""] = /^(dark|light)(.*)$/.exec(patternType) ?? [];
  const lines = angles[direction];
  return { color: back, ...(lines && { hatch: { color: fore, width: strength === "dark" ? 2 : 1, angles: lines } }) };
}
