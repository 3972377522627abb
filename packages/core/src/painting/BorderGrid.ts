import {
  type Box,
  type Direction,
  type DrawingContext,
  paintStripe,
  type Rule,
  type Stripe,
  snapToPixel,
  stripesOf,
  totalWidthOf,
} from "@zorvy/graphics";
import type { BorderLine } from "@zorvy/zizove";

/** The minimum width of a border: a quarter of a point. */
const MIN_BORDER_WIDTH = 1 / 3;

/** The part of each border's width that is to the left of the box's side, or above it, from 0 to 1. */
export interface BorderOffsets {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export const bordersInsideBox: BorderOffsets = { left: 0, top: 0, right: 1, bottom: 1 };
export const bordersOutsideBox: BorderOffsets = { left: 1, top: 1, right: 0, bottom: 0 };

/** A border on one side of a box. */
interface Edge {
  readonly rule: Rule;
  readonly direction: Direction;
  readonly stripes: readonly Stripe[];
  /**
   * The y coordinate of the top edge of a horizontal border, or the x coordinate of the left edge of a vertical one.
   */
  readonly at: number;
  readonly start: Corner;
  readonly end: Corner;
}

/** A point where sides end, with the borders that start there in each direction. */
interface Corner {
  readonly x: number;
  readonly y: number;
  left?: Edge;
  up?: Edge;
  right?: Edge;
  down?: Edge;
}

/**
 * The borders of adjacent boxes. A border that two boxes share is painted only once, and lines are joined at the
 * corners.
 */
export class BorderGrid {
  readonly #corners = new Map<string, Corner>();
  readonly #edges: Edge[] = [];
  readonly #pixelSize: number;

  constructor(private readonly context: DrawingContext) {
    this.#pixelSize = context.pixelSize;
  }

  add(
    { x, y, width, height }: Box,
    borders: { readonly [Side in keyof BorderOffsets]?: BorderLine },
    shifts: BorderOffsets,
  ): this {
    const [topLeft, topRight] = [this.#cornerAt(x, y), this.#cornerAt(x + width, y)];
    const [bottomLeft, bottomRight] = [this.#cornerAt(x, y + height), this.#cornerAt(x + width, y + height)];
    this.#addEdge(borders.left, "vertical", topLeft, bottomLeft, shifts.left);
    this.#addEdge(borders.right, "vertical", topRight, bottomRight, shifts.right);
    this.#addEdge(borders.top, "horizontal", topLeft, topRight, shifts.top);
    this.#addEdge(borders.bottom, "horizontal", bottomLeft, bottomRight, shifts.bottom);
    return this;
  }

  /** Paints wide lines last, so that they cover the corners. */
  paint(): void {
    for (const edge of this.#edges.sort((a, b) => a.rule.width - b.rule.width)) {
      for (const [index, { offset, width }] of edge.stripes.entries()) {
        const [from, to] = [this.#endOf(edge, index, "start"), this.#endOf(edge, index, "end")];
        paintStripe(this.context, edge.rule, edge.direction, edge.at + offset, width, from, to);
      }
    }
  }

  #cornerAt(x: number, y: number): Corner {
    const key = `${Math.round(x * 10)} ${Math.round(y * 10)}`;
    let corner = this.#corners.get(key);
    if (!corner) this.#corners.set(key, (corner = { x, y }));
    return corner;
  }

  #addEdge(border: BorderLine | undefined, direction: Direction, start: Corner, end: Corner, shift: number): void {
    const rule = borderToRule(border);
    const isHorizontal = direction === "horizontal";
    if (!rule || (isHorizontal ? start.right : start.down)?.end === end) return;
    const pixelSize = this.#pixelSize;
    const stripes = stripesOf(rule, pixelSize);
    const at =
      snapToPixel(isHorizontal ? start.y : start.x, pixelSize) - snapToPixel(shift * totalWidthOf(stripes), pixelSize);
    const edge = { rule, direction, stripes, at, start, end };
    if (isHorizontal) start.right = end.left = edge;
    else start.down = end.up = edge;
    this.#edges.push(edge);
  }

  /**
   * Returns the coordinate at which a stripe of an edge ends.
   *
   * Where two double borders form a corner, the inner stripes meet each other, and so do the outer ones. A stripe on
   * the side of the crossing border therefore ends at the nearest stripe of that border, and the other stripe at the
   * farthest.
   */
  #endOf(edge: Edge, index: number, side: "start" | "end"): number {
    const corner = edge[side];
    const isHorizontal = edge.direction === "horizontal";
    const [before, after] = isHorizontal ? [corner.up, corner.down] : [corner.left, corner.right];
    const last = edge.stripes.length - 1;
    const crossing = 2 * index <= last ? (before ?? after) : (after ?? before);
    if (!crossing) return snapToPixel(isHorizontal ? corner.x : corner.y, this.#pixelSize);
    const depth = crossing === before ? index : last - index;
    const stripes = side === "end" ? crossing.stripes : crossing.stripes.toReversed();
    const met = (depth && depth === last ? undefined : stripes[depth]) ?? stripes.at(-1)!;
    return crossing.at + met.offset + (side === "end" ? met.width : 0);
  }
}

/** Returns `undefined` for a border that isn't visible. */
export function borderToRule(border: BorderLine | undefined): Rule | undefined {
  if (!border || border.isEmpty) return undefined;
  return { kind: border.val, color: border.value ?? "#000000", width: Math.max(border.sz, MIN_BORDER_WIDTH) };
}
