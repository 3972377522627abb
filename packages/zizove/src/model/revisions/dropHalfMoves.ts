import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";

const moveMark = /^w:(moveFrom|moveTo)Range(Start|End)$/;

/**
 * Text that was moved has four marks: around where it was, and around where it is. Once some of them are gone, other programs take the file for a
 * broken one, so the rest goes too. The words are still marked themselves.
 */
export function* dropHalfMoves(root: OOJSON): Task<void> {
  const marks = yield* findElements(root, isMoveMark);
  if (!marks.length) return;
  const ends = new Set(marks.flatMap((mark) => (isStart(mark) ? [] : rangeOf(mark))));
  const ranges = marks.filter((mark) => isStart(mark) && ends.has(rangeOf(mark)));
  const namesOf = (side: string) =>
    new Set(ranges.filter((start) => sideOf(start) === side).map((start) => start["w:name"]));
  const [from, to] = [namesOf("moveFrom"), namesOf("moveTo")];
  const hasBoth = ({ "w:name": name }: OOJSON) => from.has(name) && to.has(name);
  const whole = new Set(ranges.filter(hasBoth).map(rangeOf));
  const isLeft = (element: OOJSON) => !isMoveMark(element) || whole.has(rangeOf(element));
  if (marks.every(isLeft)) return;
  for (const parent of yield* findElements(root, ({ c_ }) => c_?.some(isMoveMark) ?? false))
    parent.c_ = parent.c_!.filter(isLeft);
}

function isMoveMark({ t_ }: OOJSON): boolean {
  return moveMark.test(t_);
}

function isStart({ t_ }: OOJSON): boolean {
  return t_.endsWith("Start");
}

function sideOf({ t_ }: OOJSON): string {
  return moveMark.exec(t_)![1]!;
}

function rangeOf(mark: OOJSON): string {
  return `${sideOf(mark)} ${mark["w:id"]}`;
}
