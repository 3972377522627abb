import { appStore } from "@zorvy/editor-shared";
import { type ClipboardContent, type CopyOfCells, cellsOnClipboard, isFromCopy } from "@zorvy/editor-shared/clipboard";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { clearAll, filteredRows, KeptCells } from "@zorvy/sheet-operations";
import { action, Initable, observable, reaction, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { pathAfterChange } from "./pathAfterChange.ts";
import { forgetSharedCells } from "./sharedCells.ts";

/** The latest copy of cells in this window. */
export interface CopiedRange {
  /** Identifies the copy on the clipboard. */
  readonly token: string;
  /** One range, or several ranges in the same rows or columns. */
  readonly paths: readonly RangePath[];
  readonly isCut: boolean;
}

/**
 * The ranges that were copied in this window, until their cells differ from the clipboard. They move with their cells.
 */
export class CopiedRangeStore extends Initable {
  @observable.ref accessor copied: CopiedRange | undefined;
  /** The contents of the last copy, which the clipboard may still have after the cells have changed. */
  #kept: { readonly token: string; readonly cells: KeptCells } | undefined;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => {
      this.set(undefined);
      this.#kept = undefined;
    });
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    reaction(
      () => cellsOnClipboard.copy,
      (copy) => this.#obey(copy),
    );
  }

  /**
   * Removes the copied ranges after a copy elsewhere. If cells that were cut here have been pasted elsewhere, clears
   * them.
   */
  #obey(copy: CopyOfCells | undefined): void {
    if (!copy) void forgetSharedCells();
    const { copied } = this;
    if (!copied || (copied.token === copy?.token && copied.isCut === copy.isCut)) return;
    this.set(undefined);
    if (copied.token === copy?.token && !appStore.isReadonly) changeCells("cut", copied.paths, clearAll);
  }

  @action set(copied: CopiedRange | undefined): void {
    if (copied) this.#kept = undefined;
    else if (this.copied)
      this.#kept = { token: this.copied.token, cells: new KeptCells(commandManager.model, this.copied.paths) };
    this.copied = copied;
  }

  /** Returns the cells on the clipboard as they were when copied, if they come from this window. */
  originalCopyOf(content: ClipboardContent): KeptCells | undefined {
    return this.#kept && isFromCopy(content, this.#kept.token) ? this.#kept.cells : undefined;
  }

  #follow(change: CommittedChange): void {
    const { copied } = this;
    if (copied) {
      const paths = copied.paths.map((path) => this.pathAfter(path, change)).filter((path) => path !== undefined);
      const hasSameRows = (path: RangePath, at: number) =>
        isEqual(rowsLeftOut(change.model, path), rowsLeftOut(change.before, copied.paths[at]!));
      if (paths.length === copied.paths.length && (copied.isCut || paths.every(hasSameRows))) {
        if (paths.some((path, at) => path !== copied.paths[at])) this.set({ ...copied, paths });
        return;
      }
      this.set(undefined);
      this.#kept = {
        token: copied.token,
        cells: new KeptCells(change.before, copied.paths, copied.isCut ? "here" : undefined),
      };
    }
    this.#kept?.cells.note(change.before, { bundle: change.steps });
  }

  /**
   * Returns the range of the copied cells after a change, or `undefined` once their contents differ from the clipboard.
   */
  protected pathAfter(path: RangePath, change: CommittedChange): RangePath | undefined {
    return pathAfterChange(path, change);
  }
}

/** Returns the filtered-out rows of a range, relative to its top. They aren't part of a copy. */
function rowsLeftOut({ worksheet }: SpreadsheetModel, path: RangePath): number[][] {
  const [top, , bottom] = limitRangeToGrid(rangeOf(path));
  return filteredRows(worksheet[path[0]]!, [top, bottom]).map((run) => run.map((row) => row - top));
}

export const copiedRangeStore = service(CopiedRangeStore);
