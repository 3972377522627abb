import { type EditInstruction, isSheetChange, sheetIndexAfter } from "@zorvy/instructions";
import { intersectRanges, type RangePath, rangeOf, transformRangeForCellShift } from "@zorvy/ranges";
import { action, autorun, Initable, observable, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";

/** What has been copied last in this window. */
export interface CopiedRange {
  /** The clipboard has it as long as nothing else has been copied anywhere. */
  readonly token: string;
  readonly path: RangePath;
  readonly isCut: boolean;
}

const STEP_MS = 120;

/**
 * The range that was copied in this window, as long as its cells are the same as on the clipboard. It moves with its cells. A
 * frame shows it.
 */
export class CopiedRangeStore extends Initable {
  @observable.ref accessor copied: CopiedRange | undefined;
  /** How far the dashes of the frame have marched, in pixels. */
  @observable.ref accessor phase = 0;

  override init(): void {
    super.init();
    commandManager.onDocumentUpdated((change) => this.#follow(change));
    let timer: ReturnType<typeof setInterval> | undefined;
    const stop = () => clearInterval(timer);
    const march = autorun(() => {
      stop();
      const isStill = !this.copied || matchMedia("(prefers-reduced-motion: reduce)").matches;
      if (!isStill) timer = setInterval(() => document.hidden || this.phase++, STEP_MS);
    });
    this.onDestroy(march);
    this.onDestroy(stop);
  }

  @action set(copied: CopiedRange | undefined): void {
    this.copied = copied;
  }

  #follow(change: CommittedChange | undefined): void {
    const { copied } = this;
    if (!copied) return;
    let path: RangePath | null | undefined = change && copied.path;
    for (const step of change?.cmd.bundle ?? []) path = path && pathAfter(path, step);
    if (!isEqual(path, copied.path)) this.set(path ? { ...copied, path } : undefined);
  }
}

/** Where the same cells are after an instruction. Nothing if they have changed. */
function pathAfter(path: RangePath, step: EditInstruction): RangePath | null {
  if (isSheetChange(step)) {
    const sheet = sheetIndexAfter(path[0], step);
    return sheet === undefined ? null : [sheet, ...rangeOf(path)];
  }
  if (step.t === "ac" || step.t === "dc") {
    const moved = transformRangeForCellShift(path, step);
    return moved && isEqual(sizeOf(moved), sizeOf(path)) ? moved : null;
  }
  const isWritten = step.t === "uc" && !step.sideEffect && step.path[0] === path[0];
  return isWritten && intersectRanges(rangeOf(path), rangeOf(step.path)) ? null : path;
}

function sizeOf([, top, left, bottom, right]: RangePath): readonly number[] {
  return [bottom - top, right - left];
}

export const copiedRangeStore = service(CopiedRangeStore);
