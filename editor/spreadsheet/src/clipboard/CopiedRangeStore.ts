import type { RangePath } from "@zorvy/ranges";
import { action, autorun, Initable, observable, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { pathAfterChange } from "./pathAfterChange.ts";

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
    const path = copied && pathAfterChange(copied.path, change);
    if (path !== copied?.path) this.set(path && { ...copied!, path });
  }
}

export const copiedRangeStore = service(CopiedRangeStore);
