import type { OOJSON } from "@zorvy/ooxml-transformer";
import { changeLightness, type LightnessChange, mixColors } from "@zorvy/utils";
import { dataSerialize, get } from "@zorvy/xsd-types";
import { SchemeColorValue } from "../theme/ColorValue.ts";
import type { ThemeColors } from "../theme/resolveColor.ts";
import { readColorValue } from "../theme/themeTransforms.ts";
import { findChildElement, percentageToFraction } from "./attributeValues.ts";

/** The colour of a shape, as specified in the file. */
export interface ShapeColor extends LightnessChange {
  /** "#RRGGBB", or the name of a colour of the theme. */
  readonly base: string;
  readonly opacity?: number;
  /** Another colour that is mixed into this one, and its proportion. */
  readonly cover?: { readonly color: ShapeColor; readonly share: number };
}

/** A colour in a gradient, and its position from 0 to 1. */
export interface GradientStop {
  readonly at: number;
  readonly color: ShapeColor;
}

const SCHEME_ENTRIES = new Map([
  ["tx1", "dk1"],
  ["tx2", "dk2"],
  ["bg1", "lt1"],
  ["bg2", "lt2"],
]);

/** Reads the colour in an element: a solid fill, a gradient stop, or a reference to a theme style. */
export function readShapeColor(holder: OOJSON | undefined): ShapeColor | undefined {
  const color = holder?.c_?.[0];
  if (!color) return undefined;
  const value = readColorValue(dataSerialize({ t_: "a:solidFill", c_: [color] }, get("a:CT_Color")));
  const base = value instanceof SchemeColorValue ? (SCHEME_ENTRIES.get(value.val) ?? value.val) : value.value;
  if (!base) return undefined;
  const change = (name: string) => percentageToFraction(findChildElement(color, name)?.val);
  return {
    base,
    lumMod: change("a:lumMod"),
    lumOff: change("a:lumOff"),
    tint: change("a:tint"),
    shade: change("a:shade"),
    opacity: change("a:alpha"),
  };
}

/** Returns the colour in the middle of a gradient, which is displayed instead of it. */
export function middleColorOfGradient(stops: readonly GradientStop[]): ShapeColor | undefined {
  const sorted = stops.toSorted((a, b) => a.at - b.at);
  const before = sorted.findLast(({ at }) => at <= 0.5) ?? sorted[0];
  const after = sorted.find(({ at }) => at > 0.5);
  if (!before || !after || before.at >= 0.5 || before === after) return before?.color;
  return { ...before.color, cover: { color: after.color, share: (0.5 - before.at) / (after.at - before.at) } };
}

/** Returns the displayed colour as "#RRGGBB". */
export function resolveShapeColor(color: ShapeColor, theme: ThemeColors | undefined): string {
  const { base, cover } = color;
  if (cover)
    return mixColors(
      resolveShapeColor({ ...color, cover: undefined }, theme),
      resolveShapeColor(cover.color, theme),
      cover.share,
    );
  const hex = base.startsWith("#") ? base : (theme?.getColor(base) ?? (base.startsWith("lt") ? "#FFFFFF" : "#808080"));
  return `#${changeLightness(hex.slice(0, 7), color)}`;
}
