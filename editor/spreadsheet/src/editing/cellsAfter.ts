import { cellsAfterStep, type EditInstruction, movesCells } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import type { CommittedChange } from "./CommandManager.ts";

/** What a change has done to cells and sheets, as far as the page didn't know it before. */
export function stepsOf({ origin, reasons, cmd }: CommittedChange): readonly EditInstruction[] {
  return origin === "remote" ? reasons.flatMap(({ bundle }) => bundle) : cmd.bundle;
}

/** Where some cells are after a change: nowhere if they are gone. */
export function cellsAfter(path: RangePath, change: CommittedChange): RangePath[] {
  let after: RangePath | null = path;
  for (const step of stepsOf(change)) after &&= cellsAfterStep(after, step);
  return after ? [after] : [];
}

/** Where some cells are after a change, or the place that they had if they are gone. */
export function placeAfter(path: RangePath, change: CommittedChange): RangePath {
  return placeAfterSteps(path, stepsOf(change));
}

/** Where some lines are after a change, or the place that they had if they are gone. Whoever sorts cells leaves them there. */
export function linesAfter(path: RangePath, change: CommittedChange): RangePath {
  return placeAfterSteps(path, stepsOf(change).filter(movesCells));
}

function placeAfterSteps(path: RangePath, steps: readonly EditInstruction[]): RangePath {
  return steps.reduce((at, step) => cellsAfterStep(at, step) ?? at, path);
}
