import type { InstructionContext } from "../context/InstructionContext.ts";
import { type BorderNode, type ColorNode, cellFormatOf, findOrAddCellXf } from "../styles/cellFormat.ts";
import { areEquivalentItems, findOrAdd } from "../styles/findOrAdd.ts";

/** A border with its style. "none" removes the border. */
export interface BorderLine {
  readonly style: string;
  readonly color?: ColorNode;
}

export const EDGES = ["top", "left", "bottom", "right"] as const;
export type Edge = (typeof EDGES)[number];

/** The borders of a cell. */
export type BorderSides = { readonly [Side in Edge | "diagonalUp" | "diagonalDown"]?: BorderLine };

export type InnerSides = { readonly [Side in "innerHorizontal" | "innerVertical"]?: BorderLine };

/** Returns the visible borders. Strict files call left and right `start` and `end`. */
export function toBorderSides(border: BorderNode): BorderSides {
  const { top, bottom, left = border.start, right = border.end, diagonal } = border;
  const diagonals = { diagonalUp: border.diagonalUp && diagonal, diagonalDown: border.diagonalDown && diagonal };
  const sides = Object.entries({ top, left, bottom, right, ...diagonals });
  return Object.fromEntries(sides.filter(([, line]) => line && isDrawn(line)));
}

/** Returns the borders that a conditional format draws between neighbours. Cell formats have no inner borders. */
export function toInnerSides({ horizontal, vertical }: BorderNode): InnerSides {
  const sides = Object.entries({ innerHorizontal: horizontal, innerVertical: vertical });
  return Object.fromEntries(sides.filter(([, line]) => line && isDrawn(line)));
}

/** Returns the borders of a style. */
export function bordersOf(context: InstructionContext, style: number): BorderSides {
  return toBorderSides(cellFormatOf(context.model.styleSheet, style).border);
}

/** Returns a style with exactly these borders. Both diagonals have the same style, that of `diagonalDown`. */
export function styleWithBorders(context: InstructionContext, style: number, sides: BorderSides): number {
  const drawn = (line: BorderLine | undefined) => (line && isDrawn(line) ? line : undefined);
  const [up, down] = [drawn(sides.diagonalUp), drawn(sides.diagonalDown)];
  const record = {
    ...Object.fromEntries(EDGES.map((edge) => [edge, drawn(sides[edge]) ?? {}])),
    diagonal: down ?? up ?? {},
    diagonalUp: up && true,
    diagonalDown: down && true,
  };
  const { border } = cellFormatOf(context.model.styleSheet, style);
  if (areEquivalentItems(toBorderSides(record), toBorderSides(border))) return style;
  return findOrAddCellXf(context, style, { border: findOrAdd(context, "border", record) });
}

function isDrawn({ style = "none" }: { style?: string }): boolean {
  return style !== "none";
}
