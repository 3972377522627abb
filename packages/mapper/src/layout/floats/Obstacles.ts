import { clamp } from "@zorvy/utils";
import type { Obstacle, Point } from "../PageLayout.ts";
import type { Span } from "../paragraph/fitLine.ts";

/**
 * Text needs this much room beside a float, in pixels. In a centimetre, single words would stand apart from their
 * lines.
 */
const LEAST_WIDTH = 40;

/** What reaches less far into a line doesn't narrow it. */
const TOLERANCE = 1;

/** The rectangles that a flow of text goes around. All places count from the flow's corner. */
export class Obstacles {
  readonly #list: Obstacle[] = [];

  /** Takes those of the floats that lie in the way of a flow with this corner and width. */
  constructor({ floats, x, y }: Point & { readonly floats: readonly { obstacle?: Obstacle }[] }, width: number) {
    for (const { obstacle } of floats) {
      if (!obstacle || obstacle.right <= x || obstacle.left >= x + width) continue;
      const { left, right, top, bottom } = obstacle;
      this.#list.push({ ...obstacle, left: left - x, right: right - x, top: top - y, bottom: bottom - y });
    }
  }

  /** Whether any of them reaches into a stretch of the flow. */
  touch(top: number, height: number): boolean {
    return this.#across(top, height).length > 0;
  }

  /** What is free of a line between two places, from left to right. */
  freeSpans(top: number, height: number, left: number, right: number): readonly Span[] {
    let spans: Span[] = [{ x: left, width: right - left }];
    for (const obstacle of this.#across(top, height)) {
      if (obstacle.sides === "none") return [];
      const [from, to] = reachWithin(obstacle, top, height);
      if (to <= left || from >= right) continue;
      const larger = from - left >= right - to ? "left" : "right";
      const sides = obstacle.sides === "largest" ? larger : obstacle.sides;
      const cutFrom = sides === "right" ? left : from;
      const cutTo = sides === "left" ? right : to;
      spans = spans.flatMap((span) => cut(span, cutFrom, cutTo));
    }
    return spans;
  }

  /** The next place further down where a line that had no room may find some. Nothing where nothing is in its way. */
  nextChance(top: number, height: number): number | undefined {
    const places = this.#across(top, height).map(({ bottom, outline }) =>
      outline ? Math.min(bottom, top + Math.max(height, TOLERANCE)) : bottom,
    );
    return places.length ? Math.min(...places) : undefined;
  }

  /** Where the floats end that stand at the "left" of a flow's middle, at its "right", or on "all" sides. */
  clearedOf(side: string, top: number, middle: number): number {
    const beside = this.#across(top, 3 * TOLERANCE).filter(
      ({ left, right }) => side === "all" || side === (left + right < 2 * middle ? "left" : "right"),
    );
    return Math.max(top, ...beside.map(({ bottom }) => bottom));
  }

  /** Where a row of a table can stand. Pictures that leave room beside them only narrow the lines in its cells. */
  placeForRow(top: number, height: number, from: number, to: number): number {
    const blocking = this.#across(top, height).filter(({ left, right, sides, isSolid }) => {
      if (sides === "none") return true;
      return isSolid ? left < to - TOLERANCE && right > from + TOLERANCE : left <= from && right >= to;
    });
    return Math.max(top, ...blocking.map(({ bottom }) => bottom));
  }

  #across(top: number, height: number): Obstacle[] {
    return this.#list.filter(
      (obstacle) => obstacle.top < top + height - TOLERANCE && obstacle.bottom > top + TOLERANCE,
    );
  }
}

/** How far an obstacle reaches to the left and to the right at the height of a line. */
function reachWithin({ left, right, top, outline }: Obstacle, lineTop: number, height: number): [number, number] {
  if (!outline) return [left, right];
  const { points } = outline;
  const upper = lineTop - top;
  const lower = upper + height;
  let least = Number.POSITIVE_INFINITY;
  let most = Number.NEGATIVE_INFINITY;
  for (const [index, a] of points.entries()) {
    const b = points.at(index - 1)!;
    if (Math.max(a.y, b.y) < upper || Math.min(a.y, b.y) > lower) continue;
    for (const end of [a, b]) {
      const y = clamp(end.y, upper, lower);
      const x = y === end.y ? end.x : a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y);
      least = Math.min(least, x);
      most = Math.max(most, x);
    }
  }
  return [left + least - outline.left, left + most + outline.right];
}

function cut(span: Span, from: number, to: number): Span[] {
  const end = span.x + span.width;
  if (to <= span.x || from >= end) return [span];
  return [
    { x: span.x, width: from - span.x },
    { x: to, width: end - to },
  ].filter(({ width }) => width >= LEAST_WIDTH);
}
