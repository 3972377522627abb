import type { RangePath } from "@zorvy/ranges";
import { action, Initable, observable, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { pathAfterChange } from "./pathAfterChange.ts";

/** What has been copied last in this window. */
export interface CopiedRange {
  /** The clipboard has it as long as nothing else has been copied anywhere. */
  readonly token: string;
  /** One, or several that lie in line. */
  readonly paths: readonly RangePath[];
  readonly isCut: boolean;
}

/**
 * The ranges that were copied in this window, as long as their cells are the same as on the clipboard. They move with their
 * cells.
 */
export class CopiedRangeStore extends Initable {
  @observable.ref accessor copied: CopiedRange | undefined;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => this.set(undefined));
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
  }

  @action set(copied: CopiedRange | undefined): void {
    this.copied = copied;
  }

  #follow(change: CommittedChange): void {
    const { copied } = this;
    if (!copied) return;
    const paths = copied.paths.map((path) => pathAfterChange(path, change)).filter((path) => path !== undefined);
    if (paths.length < copied.paths.length) this.set(undefined);
    else if (paths.some((path, at) => path !== copied.paths[at])) this.set({ ...copied, paths });
  }
}

export const copiedRangeStore = service(CopiedRangeStore);
