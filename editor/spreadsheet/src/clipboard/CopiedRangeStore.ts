import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import type { RangePath } from "@zorvy/ranges";
import { action, Initable, observable, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { CopiedFormulas } from "./CopiedFormulas.ts";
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
  /** Of the last copy, which the clipboard may still have when its cells have changed. */
  #last: { readonly token: string; readonly formulas: CopiedFormulas } | undefined;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => {
      this.set(undefined);
      this.#last = undefined;
    });
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
  }

  @action set(copied: CopiedRange | undefined): void {
    this.copied = copied;
    if (copied && copied.token !== this.#last?.token)
      this.#last = { token: copied.token, formulas: new CopiedFormulas(copied.paths) };
  }

  /** The formulas on the clipboard, if they come from this window. */
  formulasOf(content: ClipboardContent): CopiedFormulas | undefined {
    return this.#last && isOfCopy(content, this.#last.token) ? this.#last.formulas : undefined;
  }

  #follow(change: CommittedChange): void {
    this.#last?.formulas.follow(change);
    const { copied } = this;
    if (!copied) return;
    const paths = copied.paths.map((path) => pathAfterChange(path, change)).filter((path) => path !== undefined);
    if (paths.length < copied.paths.length) {
      this.#last!.formulas.isOfLostCut = copied.isCut;
      this.set(undefined);
    } else if (paths.some((path, at) => path !== copied.paths[at])) this.set({ ...copied, paths });
  }
}

/** Whether the clipboard has the copy with this token. */
export function isOfCopy({ lmScrivo, html }: ClipboardContent, token: string): boolean {
  return lmScrivo === token || !!html?.includes(token);
}

export const copiedRangeStore = service(CopiedRangeStore);
