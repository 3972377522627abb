import { expect, it } from "vitest";
import { editorBoxStyle } from "./editorBoxStyle.ts";

const PANE = { x: 50, y: 20, width: 400, height: 300 };

it.each([
  ["left", false, 100, "100 to 164, up to 350 wide"],
  ["right", false, 100, "100 to 164, up to 114 wide"],
  ["center", false, 100, "132 in the middle between 50 and 450, up to 400 wide"],
  ["left", true, 100, "100 to 164, up to 64 wide"],
  ["right", true, 100, "100 to 164, up to 64 wide"],
  ["left", false, 420, "420 to 450, up to 30 wide"],
  ["right", false, 420, "420 to 450, up to 400 wide"],
] as const)(
  "with %s-aligned text (wrapping: %s) in a cell at x = %i, the input reaches from %s",
  (align, wraps, x, expected) => {
    const cell = { x, y: 100, width: 64, height: 20 };
    const style = editorBoxStyle({ cell, pane: PANE, gridWidth: 460, align, wraps });
    const [left, right, least, most] = [style.left, style.right, style.minWidth, style.maxWidth].map(Number.parseFloat);
    const start = align === "right" ? 460 - right! - least! : left!;
    const limits = style.translate.match(/-?\d+(?=px)/g)?.map((distance) => start + Number(distance));
    const place = limits ? `${start} in the middle between ${limits.join(" and ")}` : `${start} to ${start + least!}`;
    expect(`${place}, up to ${most} wide`).toBe(expected);
    expect([style.top, style.minHeight, style.maxHeight]).toEqual(["100px", "20px", "220px"]);
  },
);
