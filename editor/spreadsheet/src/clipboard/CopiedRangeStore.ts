import type { ClipboardContent } from "@zorvy/editor-shared/clipboard";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { filteredRows, KeptCells } from "@zorvy/sheet-operations";
import { action, Initable, observable, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { cellsAfter } from "../editing/cellsAfter.ts";
import { LostCells } from "./LostCells.ts";
import { cutAfterChange, pathAfterChange } from "./pathAfterChange.ts";

/** What has been copied last in this window. */
export interface CopiedRange {
  /** The clipboard has it as long as nothing else has been copied anywhere. */
  readonly token: string;
  /** One, or several that lie in line. */
  readonly paths: readonly RangePath[];
  readonly isCut: boolean;
}

/**
 * The ranges that were copied in this window, as long as their cells are the same as on the clipboard, and as many. They move with their
 * cells. Those of a cut stay, whatever others do to them, until they are gone.
 */
export class CopiedRangeStore extends Initable {
  @observable.ref accessor copied: CopiedRange | undefined;
  /** What was copied last, which the clipboard may still have when its cells have changed. */
  #kept: { readonly token: string; readonly cells: KeptCells } | undefined;

  /** What others have kept from moving, and may let move again. */
  #lost: { readonly cut: CopiedRange; readonly cells: LostCells | undefined } | undefined;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => {
      this.set(undefined);
      this.#kept = undefined;
      this.#lost = undefined;
    });
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
  }

  @action set(copied: CopiedRange | undefined): void {
    this.#lost = undefined;
    if (copied) this.#kept = undefined;
    else if (this.copied)
      this.#kept = { token: this.copied.token, cells: new KeptCells(commandManager.model, this.copied.paths) };
    this.copied = copied;
  }

  /** The cells on the clipboard as they were, if they come from this window. */
  keptOf(content: ClipboardContent): KeptCells | undefined {
    return this.#kept && isOfCopy(content, this.#kept.token) ? this.#kept.cells : undefined;
  }

  #follow(change: CommittedChange): void {
    const returned = this.#lost?.cells?.after(change);
    if (returned) {
      this.set({ ...this.#lost!.cut, paths: returned });
      return;
    }
    const { copied } = this;
    if (copied) {
      // Others don't know of it. A user who writes there himself still wants what he has cut.
      const staysCut = copied.isCut && change.origin === "remote";
      const pathAfter = staysCut ? cutAfterChange : pathAfterChange;
      const paths = copied.paths.map((path) => pathAfter(path, change)).filter((path) => path !== undefined);
      const hasSameRows = (path: RangePath, at: number) =>
        isEqual(rowsLeftOut(change.model, path), rowsLeftOut(change.before, copied.paths[at]!));
      if (paths.length === copied.paths.length && (copied.isCut || paths.every(hasSameRows))) {
        if (paths.some((path, at) => path !== copied.paths[at])) this.set({ ...copied, paths });
        return;
      }
      this.set(undefined);
      this.#kept = { token: copied.token, cells: new KeptCells(change.before, copied.paths, copied.isCut) };
      this.#lost = staysCut ? { cut: copied, cells: LostCells.by(change, copied.paths) } : undefined;
      // What is pasted then is a copy beside them.
      if (staysCut && copied.paths.some((path) => cellsAfter(path, change).length > 0))
        commandManager.emitter.emit("lostStep", { thing: "cells", act: "moved", cause: "moved" });
    }
    const { before, cmd, origin, reasons } = change;
    this.#kept?.cells.note(before, cmd, origin === "remote" ? reasons : undefined);
  }
}

/** Which rows of a range a copy lacks, since a filter hides them. */
function rowsLeftOut({ worksheet }: SpreadsheetModel, path: RangePath): number[][] {
  const [top, , bottom] = limitRangeToGrid(rangeOf(path));
  return filteredRows(worksheet[path[0]]!, [top, bottom]).map((run) => run.map((row) => row - top));
}

/** Whether the clipboard has the copy with this token. */
export function isOfCopy({ lmScrivo, html }: ClipboardContent, token: string): boolean {
  return lmScrivo === token || !!html?.includes(token);
}

export const copiedRangeStore = service(CopiedRangeStore);
