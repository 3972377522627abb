import { papers } from "@zorvy/editor-shared";
import { unitRatios } from "@zorvy/utils";
import type { GeometryChange, PageGeometry } from "./geometry.ts";

const MM = unitRatios.pixelsPerMillimeter;
/** Tolerance in pixels, because applications round lengths in files differently. */
const ROUNDING = 0.75;

const margins = (top: number, bottom: number, left: number, right: number) => ({
  top: top * MM,
  bottom: bottom * MM,
  left: left * MM,
  right: right * MM,
});

export const marginPresets = {
  narrow: margins(12.7, 12.7, 12.7, 12.7),
  moderate: margins(25.4, 25.4, 19.05, 19.05),
  normal: margins(20, 20, 30, 15),
  wide: margins(25.4, 25.4, 50.8, 50.8),
};

export type Orientation = "portrait" | "landscape";
type Size = PageGeometry["pgSz"];

export function orientationOf({ w, h }: Size): Orientation {
  return w > h ? "landscape" : "portrait";
}

export function rotatePage(size: Size, orientation: Orientation): Size {
  return orientationOf(size) === orientation ? { w: size.w, h: size.h } : { w: size.h, h: size.w };
}

export function findPaper(size: Size): keyof typeof papers | undefined {
  return findPreset(papers, rotatePage(size, "portrait"));
}

/** Returns the name of the preset with these lengths, or `undefined`. */
export function findPreset<Name extends string, Key extends string>(
  presets: Record<Name, Record<Key, number>>,
  lengths: NoInfer<Readonly<Record<Key, number>>>,
): Name | undefined {
  return (Object.keys(presets) as Name[]).find((name) =>
    (Object.keys(presets[name]) as Key[]).every((key) => Math.abs(presets[name][key] - lengths[key]) < ROUNDING),
  );
}

/** Returns `num` columns of equal width, with the usual gap of 1.25 cm. */
export function equalColumns(num: number): GeometryChange["cols"] {
  return { num, space: 12.5 * MM };
}
