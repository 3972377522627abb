/*
 * Builds equations from plain snapshots, lays them out at 20 pixels in display style and checks
 * the geometry of the boxes. Exact widths are compared first, then the drawn parts are tested for
 * overlaps and for staying inside their box. The radical sign is also painted on a fake context
 * that records points, which ties the layout to the painting.
 */
import type { DrawingContext } from "@zorvy/graphics";
import "@zorvy/mapper/testing";
import { ModelNode, type ModelTreeNode, type Snapshot } from "@zorvy/zizove";
import { expect, test } from "vitest";
import { computeLayout } from "./computeLayout.ts";
import type { MathBox } from "./MathBox.ts";
import { paintEquation } from "./paintEquation.ts";

const node = (name: string, fields: Snapshot, ...children: Snapshot[]) => ({
  _typeName: `OMath${name}Node`,
  ...fields,
  children,
});
const text = (value: string, fields = {}) => node("Text", { value, ...fields });
const x = text("xy");
const row = (...parts: Snapshot[]) => node("Element", {}, ...parts);
const over = (above: Snapshot, below: Snapshot, fractionType = "bar") =>
  node("Fraction", { fractionType }, above, below);
const sqrt = (base: Snapshot) => node("Radical", {}, row(), base);
/**
 * Nests fractions in the denominator: `tower(3)` is `x` over a fraction of `x` over `x`.
 */
const tower = (floors: number): Snapshot => (floors > 1 ? over(x, tower(floors - 1)) : x);
const cells = (...parts: Snapshot[]) => node("MatrixRow", {}, ...parts);

const layOut = (equation: Snapshot) =>
  computeLayout(ModelNode.from(equation) as ModelTreeNode, { fontSize: 20, displayStyle: true });

/** Returns the edges of everything that is drawn in a box. */
function glyphsOf({ w, h, d, glyph, slots = [] }: MathBox, left = 0, y = 0): Record<string, number>[] {
  // Here y grows upwards from the outer baseline, as in the slots, so `top` is greater than
  // `bottom`. Boxes without a glyph add no edges of their own.
  const own = glyph ? [{ left, right: left + w, top: y + h, bottom: y - d }] : [];
  return [...own, ...slots.flatMap((slot) => glyphsOf(slot.box, left + slot.x, y + slot.y))];
}

// One character is 10 pixels wide, or 14 × 0.5 = 7 in a script. In the tall root, the fraction is
// 40 high and 25 wide; rule and clearance add 7.2, and the sign widens by 0.15 of what exceeds 24.
test.each<[string, Snapshot, number]>([
  ["a text", text("ab"), 20],
  ["a bold text", text("ab", { mathStyle: "bi" }), 21.4],
  ["an empty row", row(), 0],
  ["a superscript, made smaller once", node("Script", {}, text("a"), text("10")), 10 + 14],
  ["a low root", sqrt(x), 12 + 20],
  ["a tall root", sqrt(tower(2)), 12 + (40 + 7.2 - 24) * 0.15 + 25],
])("the width of %s is computed", (_, equation, width) => {
  expect(layOut(equation).w).toBeCloseTo(width);
});

test.each<[string, Snapshot]>([
  [
    "subscripts and superscripts",
    row(node("Script", { type: "subsup" }, x, tower(2), tower(2)), node("Script", { type: "sub" }, x, x), x),
  ],
  ["fractions", row(over(sqrt(node("Script", {}, x, x)), tower(3)), over(x, x, "skw"), over(x, x, "noBar"))],
  ["a root with a degree", row(x, node("Radical", { degreeHide: false }, text("1000"), tower(2)))],
  ["a matrix", row(node("Matrix", {}, cells(x, tower(2)), cells(text("long text")), cells(tower(3), x)), x)],
  ["brackets", node("Delimiter", { beginChar: "{", endChar: "", separatorChar: "|" }, tower(3), x)],
])("the parts of %s don't overlap, and they are inside their box", (name, equation) => {
  const box = layOut(equation);
  // Rounding keeps boxes that merely touch from counting as overlapping through floating-point
  // noise.
  const glyphs = glyphsOf(box).map((glyph) => Object.values(glyph).map((edge) => Math.round(edge * 1000) / 1000));
  const overlaps = glyphs.flatMap(([left, right, top, bottom], at) =>
    glyphs
      .slice(0, at)
      .filter((other) => left! < other[1]! && other[0]! < right! && bottom! < other[2]! && other[3]! < top!),
  );
  // The degree of a root is drawn in the empty corner of the radical sign's box.
  expect(overlaps).toHaveLength(name.includes("degree") ? 1 : 0);
  for (const [left, right, top, bottom] of glyphs) {
    // The greatest of the four distances by which a glyph sticks out of the box; it is zero or
    // negative when the glyph fits.
    expect(Math.max(-left!, right! - box.w, top! - box.h, -bottom! - box.d)).toBeLessThan(0.001);
  }
});

// The floor counts reach different outlines: two floors need 2360 units and get the one of height
// 2400, while three need 3640 and get the one with variable height.
test.each([1, 2, 3, 6])("the radical sign and its bar fit a root of %i stacked boxes", (floors) => {
  const box = layOut(sqrt(tower(floors)));
  const { box: surd } = box.slots![0]!;
  const points: number[][] = [];
  let scale = [1, 1];
  // Keeps the end point of each segment, dropping the control points of curves, and converts it to
  // pixels with the current scale.
  const reach = (...numbers: number[]) => void points.push(numbers.slice(-2).map((value, at) => value * scale[at]!));
  const drawn = {
    scale: (...factors: number[]) => (scale = factors),
    moveTo: reach,
    lineTo: reach,
    bezierCurveTo: reach,
  };
  // Methods that aren't recorded do nothing. As this includes `translate`, points are measured
  // from the top left corner of the sign's box.
  const context = new Proxy(drawn, { get: (own, name) => Reflect.get(own, name) ?? (() => {}) });
  paintEquation(context as unknown as DrawingContext, surd, 0, 0);
  const [right, bottom] = [0, 1].map((axis) => Math.max(...points.map((point) => point[axis]!)));
  // The bar must end where the base ends, since the box is as wide as the sign and its base
  // together.
  expect(Math.abs(right! - box.w)).toBeLessThan(0.1);
  expect(Math.abs(bottom! - surd.h - surd.d)).toBeLessThan(1);
});

test("an unknown part of an equation causes an error that names its type", () => {
  expect(() => layOut(node("Accent", {}, x))).toThrow("Unknown node type");
});
