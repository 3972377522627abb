import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";

const moved = /^w:(moveFrom|moveTo)(Range(Start|End))?$/;

/**
 * Moved text has four markers: a start and an end marker at both its old and its new position. Removes the markers of a
 * move if any of the four is missing, or if there is no moved text between them, because other programs then consider
 * the file corrupt. The text itself remains marked as moved.
 */
export function* dropIncompleteMoves(root: OOJSON): Task<void> {
  const found = yield* findElements(root, ({ t_ }) => moved.test(t_));
  if (!found.some(isMoveMark)) return;
  const ranges = [...rangesAround(found)];
  const namesOf = (side: string) =>
    new Set(ranges.filter((start) => sideOf(start) === side).map((start) => start["w:name"]));
  const [from, to] = [namesOf("moveFrom"), namesOf("moveTo")];
  const hasBoth = ({ "w:name": name }: OOJSON) => from.has(name) && to.has(name);
  const whole = new Set(ranges.filter(hasBoth).map(rangeOf));
  const isLeft = (element: OOJSON) => !isMoveMark(element) || whole.has(rangeOf(element));
  if (found.every(isLeft)) return;
  for (const parent of yield* findElements(root, ({ c_ }) => c_?.some(isMoveMark) ?? false))
    parent.c_ = parent.c_!.filter(isLeft);
}

/** Yields the start markers of the ranges that contain moved text. */
function* rangesAround(elements: readonly OOJSON[]): Generator<OOJSON> {
  const open = new Map<string, OOJSON>();
  const filled = new Set<OOJSON>();
  for (const element of elements) {
    if (!isMoveMark(element)) {
      for (const start of open.values()) if (sideOf(start) === sideOf(element)) filled.add(start);
    } else if (isStart(element)) open.set(rangeOf(element), element);
    else {
      const start = open.get(rangeOf(element));
      if (start && filled.has(start)) yield start;
      open.delete(rangeOf(element));
    }
  }
}

function isMoveMark({ t_ }: OOJSON): boolean {
  return moved.exec(t_)?.[2] !== undefined;
}

function isStart({ t_ }: OOJSON): boolean {
  return t_.endsWith("Start");
}

function sideOf({ t_ }: OOJSON): string {
  return moved.exec(t_)![1]!;
}

function rangeOf(mark: OOJSON): string {
  return `${sideOf(mark)} ${mark["w:id"]}`;
}
