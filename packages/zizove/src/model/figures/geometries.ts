/**
 * The outline of a shape. For a rounded rectangle, it is the corner radius as a fraction of the shorter side. All
 * others are paths with coordinates from 0 to 1 relative to the width and height of the shape.
 */
export type ShapeGeometry = ({ readonly cornerRadius: number } | { readonly path: readonly ShapePathStep[] }) & {
  /** The margin on each side that text leaves free, as a fraction of the width and height. */
  readonly textMargin?: number;
};

export type ShapePathStep =
  | readonly ["move" | "line", x: number, y: number]
  | readonly ["curve", x1: number, y1: number, x2: number, y2: number, x: number, y: number]
  | readonly ["close"];

/** Returns straight lines between points. The numbers are alternating x and y coordinates. */
export function polyline(...numbers: number[]): ShapePathStep[] {
  const steps: ShapePathStep[] = [];
  for (let at = 0; at + 1 < numbers.length; at += 2) steps.push([at ? "line" : "move", numbers[at]!, numbers[at + 1]!]);
  return steps;
}

function polygon(...numbers: number[]): ShapeGeometry {
  return { path: [...polyline(...numbers), ["close"]] };
}

/** The positions of the Bézier control points of a quarter circle, on the sides of the square around the circle. */
const NEAR = 0.2239;
const FAR = 1 - NEAR;

export const rectangleGeometry = polygon(0, 0, 1, 0, 1, 1, 0, 1);

const ellipse: ShapeGeometry = {
  textMargin: (1 - Math.SQRT1_2) / 2,
  path: [
    ["move", 0.5, 0],
    ["curve", FAR, 0, 1, NEAR, 1, 0.5],
    ["curve", 1, FAR, FAR, 1, 0.5, 1],
    ["curve", NEAR, 1, 0, FAR, 0, 0.5],
    ["curve", 0, NEAR, NEAR, 0, 0.5, 0],
    ["close"],
  ],
};

/** The supported shapes, each with its DrawingML names and its VML numbers. */
const presets: readonly (readonly [ShapeGeometry, ...(string | number)[]])[] = [
  [rectangleGeometry, "rect", "flowChartProcess", 1, 75, 109, 202],
  [{ cornerRadius: 1 / 6 }, "roundRect", "flowChartAlternateProcess", 2, 176],
  [{ cornerRadius: 1 / 2 }, "flowChartTerminator", 116],
  [ellipse, "ellipse", "flowChartConnector", 3, 120],
  [{ ...polygon(0.5, 0, 1, 0.5, 0.5, 1, 0, 0.5), textMargin: 0.25 }, "diamond", "flowChartDecision", 4, 110],
  [polygon(0.5, 0, 1, 1, 0, 1), "triangle", 5],
  [{ path: polyline(0, 0, 1, 1) }, "line", "straightConnector1", 20, 32],
  [{ path: polyline(0, 0, 1, 0, 1, 1) }, "bentConnector2", 33],
  [{ path: polyline(0, 0, 0.5, 0, 0.5, 1, 1, 1) }, "bentConnector3", 34],
];

export function findPresetGeometry(name: string | number): ShapeGeometry | undefined {
  return presets.find((preset) => preset.includes(name))?.[0];
}
