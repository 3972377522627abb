import type { Span } from "../paragraph/fitLine.ts";

/** A rectangle that text goes around. */
export interface Obstacle {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
  /** Where text may stand beside it. */
  readonly sides: "bothSides" | "left" | "right" | "largest" | "none";
}

/** Text needs this much room beside a picture: one inch. */
const LEAST_WIDTH = 96;

const TOLERANCE = 0.01;

/** The rectangles that a flow of text goes around, as they lie to its corner. */
export class Obstacles {
  readonly #list: readonly Obstacle[];

  constructor(obstacles: readonly Obstacle[], x = 0, y = 0) {
    this.#list = obstacles.map((obstacle) => ({
      ...obstacle,
      left: obstacle.left - x,
      right: obstacle.right - x,
      top: obstacle.top - y,
      bottom: obstacle.bottom - y,
    }));
  }

  /** Whether any of them reaches into a stretch of the flow. */
  touch(top: number, bottom: number, width: number): boolean {
    return this.#list.some(
      (obstacle) => obstacle.top < bottom && obstacle.bottom > top && obstacle.left < width && obstacle.right > 0,
    );
  }

  /** What is free of a line between two places, from left to right. */
  freeSpans(top: number, height: number, left: number, right: number): readonly Span[] {
    let spans: Span[] = [{ x: left, width: right - left }];
    for (const obstacle of this.#list) {
      if (obstacle.top < top + height - TOLERANCE && obstacle.bottom > top + TOLERANCE) {
        spans = spans.flatMap((span) => cut(span, obstacle));
      }
    }
    return spans;
  }

  /** Where the next of those ends that keep a line from standing at a place. */
  nextBottom(top: number, height: number): number | undefined {
    const bottoms = this.#list
      .filter((obstacle) => obstacle.top < top + height - TOLERANCE && obstacle.bottom > top + TOLERANCE)
      .map(({ bottom }) => bottom);
    return bottoms.length ? Math.min(...bottoms) : undefined;
  }
}

function cut(span: Span, obstacle: Obstacle): Span[] {
  const end = span.x + span.width;
  if (obstacle.right <= span.x || obstacle.left >= end) return [span];
  const before = { x: span.x, width: obstacle.left - span.x };
  const behind = { x: obstacle.right, width: end - obstacle.right };
  const { sides } = obstacle;
  const takesBefore =
    sides === "bothSides" || sides === "left" || (sides === "largest" && before.width >= behind.width);
  const takesBehind =
    sides === "bothSides" || sides === "right" || (sides === "largest" && before.width < behind.width);
  const free: Span[] = [];
  if (takesBefore && before.width >= LEAST_WIDTH) free.push(before);
  if (takesBehind && behind.width >= LEAST_WIDTH) free.push(behind);
  return free;
}
