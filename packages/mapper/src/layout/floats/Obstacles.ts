import { clamp } from "@zorvy/utils";
import type { Obstacle, Point } from "../PageLayout.ts";
import type { FreeSpan } from "../paragraph/fitLine.ts";

/**
 * Minimum width of text next to a float, in pixels. In less space, single words would be separated from their lines.
 */
const MIN_WIDTH = 40;

/** Obstacles that overlap a line by less than this don't affect it. */
const TOLERANCE = 1;

/** The obstacles that a flow of text avoids. All positions are relative to the top left corner of the flow. */
export class Obstacles {
  readonly #list: Obstacle[] = [];

  /** Selects the obstacles that horizontally overlap a flow with this position and width. */
  constructor({ floats, x, y }: Point & { readonly floats: readonly { obstacle?: Obstacle }[] }, width: number) {
    for (const { obstacle } of floats) {
      if (!obstacle || obstacle.right <= x || obstacle.left >= x + width) continue;
      const { left, right, top, bottom } = obstacle;
      this.#list.push({ ...obstacle, left: left - x, right: right - x, top: top - y, bottom: bottom - y });
    }
  }

  /** Whether any obstacle overlaps this vertical range of the flow. */
  overlaps(top: number, height: number): boolean {
    return this.#across(top, height).length > 0;
  }

  /** Returns the free parts of a line between `left` and `right`, from left to right. */
  freeSpans(top: number, height: number, left: number, right: number): readonly FreeSpan[] {
    let spans: FreeSpan[] = [{ x: left, width: right - left }];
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

  /** Returns the next position further down where a line could fit, or `undefined` if there are no obstacles here. */
  findNextPosition(top: number, height: number): number | undefined {
    const places = this.#across(top, height).map(({ bottom, outline }) =>
      outline ? Math.min(bottom, top + Math.max(height, TOLERANCE)) : bottom,
    );
    return places.length ? Math.min(...places) : undefined;
  }

  /** Returns the bottom of the floats at "left" or "right" of the middle of a flow, or of "all" floats. */
  bottomOf(side: string, top: number, middle: number): number {
    const adjacent = this.#across(top, 3 * TOLERANCE).filter(
      ({ left, right }) => side === "all" || side === (left + right < 2 * middle ? "left" : "right"),
    );
    return Math.max(top, ...adjacent.map(({ bottom }) => bottom));
  }

  /**
   * Returns the first position where a table row can be. Pictures with space next to them don't move the row, but only
   * shorten the lines in its cells.
   */
  findRowPosition(top: number, height: number, from: number, to: number): number {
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

/** Returns the horizontal extent of an obstacle at the height of a line. */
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

function cut(span: FreeSpan, from: number, to: number): FreeSpan[] {
  const end = span.x + span.width;
  if (to <= span.x || from >= end) return [span];
  return [
    { x: span.x, width: from - span.x },
    { x: to, width: end - to },
  ].filter(({ width }) => width >= MIN_WIDTH);
}
