import {
  cellsOf,
  type EditInstruction,
  movesCells,
  SheetOp,
  type UpdateCells,
  type Withheld,
} from "@zorvy/instructions";
import { intersectRanges, rangeOf } from "@zorvy/ranges";
import { ALL_PARTS } from "../rebasing/CellFormats.ts";
import { isCellMove } from "../rebasing/cellMoves.ts";
import { isCutting, movesOf } from "../rebasing/cutCells.ts";
import { areHidden } from "../rebasing/hiddenCells.ts";
import { changesLeft, hold, isYielding, release, withChanged } from "../rebasing/newerCells.ts";
import { commonCells, isMergesOnly, withSeparateMerges } from "../rebasing/overCells.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { transformInstructionByReason } from "../rebasing/transformInstructionByReason.ts";
import type { KeptInstruction } from "./namedItems.ts";

type Steps = readonly KeptInstruction[];

/** Cells that another user's edit has written. */
interface Cover {
  /** The id of the edit, or of the last undo or redo that has taken it back or brought it back. */
  readonly id: string;
  readonly isUndone: boolean;
  readonly cells: readonly UpdateCells[];
}

interface Parts<Below> {
  readonly open: Steps;
  /** What lies below other cells, as it is behind all of the steps. */
  readonly hidden: readonly Below[];
}

/**
 * What other users have written above the cells of an edit since that was made, oldest first. Undo and redo of the edit change nothing
 * there before it is taken back, and it is above them again once it is redone.
 */
export class Covers {
  static readonly none = new Covers([]);

  private constructor(private readonly list: readonly Cover[]) {}

  get size(): number {
    return this.list.length;
  }

  get oldest(): Covers {
    return new Covers(this.list.slice(0, 1));
  }

  get withoutOldest(): Covers {
    return new Covers(this.list.slice(1));
  }

  includes(id: string): boolean {
    return this.list.some((cover) => cover.id === id);
  }

  /** Whether an edit is undo or redo of something else, which lies below. Cells that are cut again are taken from above. */
  isAbove(reason: Reason): boolean {
    return this.#takesBackOther(reason) && !reason.bundle.some((step) => movesCells(step) || isCut(step));
  }

  /** Whether an edit writes above all others. */
  isNew(reason: Reason): boolean {
    return !reason.mark?.takesBack?.length || (this.#takesBackOther(reason) && reason.bundle.some(isCut));
  }

  #takesBackOther({ mark }: Reason): boolean {
    return !!mark?.takesBack?.length && !mark.takesBack.some((id) => this.includes(id));
  }

  /** The same once another edit has moved their cells, undone one of them, or redone it. */
  behind(reason: Reason): Covers {
    const isMoving = !reason.bundle.every(writesCells);
    const list = this.list.map((cover): Cover => {
      const cells = isMoving ? rebaseEdits(cover.cells.map(hold), reason).bundle.map(release) : cover.cells;
      const moved = { ...cover, cells: cells as readonly UpdateCells[] };
      const isTaken = reason.mark?.takesBack?.includes(cover.id);
      return isTaken ? { ...moved, id: reason.mark!.id, isUndone: !cover.isUndone } : moved;
    });
    return new Covers(list);
  }

  /** The same with what a new edit has written into the cells of these steps. What also moves cells is left to other rules. */
  with({ bundle, mark }: Reason, steps: Steps): Covers {
    const cells = bundle.filter(writesCells);
    const isMet = cells.length > 0 && !bundle.some(movesCells) && partBy(steps, cells).hidden.length > 0;
    return isMet ? new Covers([...this.list, { id: mark?.id ?? "", isUndone: false, cells }]) : this;
  }

  /** The same where `others` know better. */
  updatedBy(others: Covers): Covers {
    return new Covers(this.list.map((cover) => others.list.find(({ id }) => id === cover.id) ?? cover));
  }

  /** The same with what only `others` know of. */
  and(others: Covers): Covers {
    const more = others.list.filter(({ id }) => !this.includes(id));
    return more.length ? new Covers([...more, ...this.list]) : this;
  }

  /** Parts what steps write below the lowest of them that isn't undone from the rest. */
  part(steps: Steps): Parts<Withheld> {
    let open = steps;
    const hidden: Withheld[] = [];
    for (const { id, isUndone, cells } of this.list) {
      if (isUndone) continue;
      const parts = partBy(open, cells);
      open = parts.open;
      if (parts.hidden.length) hidden.push({ by: id, back: [], steps: parts.hidden });
    }
    return { open, hidden };
  }
}

function isCut(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!step.cutOptions;
}

/** Whether a step does nothing but replace what stands in cells. */
export function writesCells(step: EditInstruction): step is UpdateCells {
  return (
    step.t === SheetOp.UpdateCells &&
    !isSorting(step) &&
    !isMergesOnly(step) &&
    !isCellMove(step) &&
    !movesOf(step).length
  );
}

/** The steps for a time when their covers tell what other users have written above them. Cut cells take that along instead. */
export function held(steps: Steps): Steps {
  return steps.some(isCutting) ? steps : steps.map(hold);
}

export function released(steps: Steps): Steps {
  return steps.some(isCutting) ? steps : steps.map(release);
}

/** Parts what steps write below the given cells from the rest. */
export function partBy(steps: Steps, cells: readonly UpdateCells[]): Parts<EditInstruction> {
  if (steps.some(isCutting)) return { open: steps, hidden: [] };
  const open: KeptInstruction[] = [];
  let hidden: EditInstruction[] = [];
  let above: EditInstruction[] = [...cells];
  for (const step of steps.flatMap(withSeparateMerges)) {
    if (areHidden(step)) open.push(step);
    else if (writesCells(step)) {
      let pieces: EditInstruction[] = [step];
      for (const cover of above as UpdateCells[]) {
        hidden.push(...(pieces as UpdateCells[]).flatMap((piece) => cellsBelow(piece, cover)));
        pieces = pieces.flatMap((piece) => transformInstructionByReason(piece, cover, true) ?? []);
      }
      open.push(...pieces.filter((piece) => piece === step || !isEmpty(piece as UpdateCells)));
    } else {
      const moved = (target: EditInstruction) => transformInstructionByReason(target, step, false) ?? [];
      [hidden, above] = [hidden.flatMap(moved), above.flatMap(moved)];
      open.push(step);
    }
  }
  return { open, hidden };
}

function cellsBelow(target: UpdateCells, cover: UpdateCells): UpdateCells[] {
  const isMet = target.path[0] === cover.path[0] && intersectRanges(rangeOf(target.path), rangeOf(cover.path));
  const [own, others] = [target, cover].map((step) => (isYielding(step) ? step.changed : ALL_PARTS));
  const left = changesLeft(own!, others!);
  if (!isMet || left === own) return [];
  const { cutOptions: _, cutBack: __, ...plain } = target;
  const pieces = commonCells(plain, cover).filter((piece) => !isEmpty(piece));
  return left ? pieces.map((piece) => withChanged(piece, own! & others!)) : pieces;
}

function isEmpty({ sparse, rows }: UpdateCells): boolean {
  return !!sparse && !cellsOf(rows).usedArea;
}
