import type { EditInstruction } from "@zorvy/instructions";
import { isCellMove } from "../rebasing/cellMoves.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import type { Reason } from "../rebasing/Reason.ts";
import type { KeptInstruction } from "./namedItems.ts";

type Steps = readonly KeptInstruction[];

/** An edit that waiting steps have come behind, and what has to be done if it is taken back. */
export interface Meeting {
  readonly reason: Reason;
  /** The same behind the steps. */
  readonly behind: Reason;
  /** What takes it back behind the steps, as they are then, for what is `hurt` to be done. */
  readonly back: readonly EditInstruction[];
  readonly hurt: Steps;
  /** The same in front of other own steps, if it has taken something from these. */
  readonly taker?: Reason | undefined;
  /** Whether it has moved cells or sheets, before own edits had left it anything to do. */
  readonly isMoving: boolean;
  /** Whether it lies below the edit that the steps take back, or bring back. */
  readonly isBelow: boolean;
  /** Whether it has left to the steps what it couldn't do itself. */
  readonly hasGiven?: boolean;
  /** Whether it has taken something from the edit that the steps take back. */
  readonly hasTaken?: boolean;
  /** What the steps were, if it has made all of them impossible. */
  readonly refused?: Steps | undefined;
  /** Whether the user has been told that it has refused something new. That stays so, whoever takes back what. */
  readonly isFinal?: boolean;
}

/** Whether an edit has done nothing to the steps but to hide some of their cells. */
export function isCover({ hurt, isMoving, refused, hasGiven, hasTaken }: Meeting): boolean {
  return !hurt.length && !isMoving && !refused && !hasGiven && !hasTaken;
}

/**
 * Whether the edit of the steps has replaced an order that it has given to rows, or deleted cells that it has cut. Only steps that were made
 * since then lead back to that.
 */
export function isReplaced({ reason, behind }: Meeting): boolean {
  const isSorted = behind.bundle.some(isSorting) && !reason.bundle.some(isSorting);
  return isSorted || cutBy(behind) > cutBy(reason);
}

/** How many cells an edit has cut. */
function cutBy({ bundle }: Reason): number {
  const moves = bundle.flatMap((step) => (isCellMove(step) ? step.moves : []));
  return moves.reduce((count, { srcPath: [, top, left, bottom, right] }) => {
    return count + (bottom - top + 1) * (right - left + 1);
  }, 0);
}
