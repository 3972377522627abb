import { toastStore } from "@zorvy/design-system/core";
import { type FramedRange, referenceColors } from "@zorvy/grid";
import { rangeOf } from "@zorvy/ranges";
import { unlinkImportRangeCell } from "@zorvy/sheet-operations";
import { action, computed, logger, observable, service } from "@zorvy/signals";
import { changeCells } from "../editing/changeCells.ts";
import { rangeFilledBy } from "../outside/rangeFilledBy.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { currentImportRanges } from "./currentImportRanges.ts";
import type { LinkedFile } from "./ImportRangesStore.ts";
import { t } from "./messages.ts";

/** The linked files of the workbook, for their panel. */
export class LinkedFilesStore {
  @observable.ref accessor isUpdating = false;
  /** The address of the file whose cells are framed on the sheet. */
  @observable.ref accessor highlighted: string | undefined;

  get files(): readonly LinkedFile[] {
    return currentImportRanges.store?.linkedFiles ?? [];
  }

  /** The cells of the active sheet that the highlighted file fills. */
  @computed get framed(): readonly FramedRange[] {
    const file = this.files.find(({ url }) => url === this.highlighted);
    return (file?.cells ?? [])
      .filter(([sheet]) => sheet === sheetsStore.activeSheetIndex)
      .map((cell) => ({ range: rangeOf(rangeFilledBy(cell)), color: referenceColors[2] }));
  }

  /** Frames the cells of a file, or removes the frames. */
  @action highlight(url: string | undefined): void {
    this.highlighted = url;
    for (const { cell } of currentImportRanges.store?.unreadCells.filter((link) => link.url === url) ?? []) {
      logger.warn("[ImportRange] Not spilled cell in sidebar", "service", { additional: { cellId: cell.join() } });
    }
  }

  /** Reads the files again. Shows a notice with those that can't be read. */
  async update(files: readonly LinkedFile[]): Promise<void> {
    this.#setUpdating(true);
    try {
      const failed = await currentImportRanges.store?.forceUpdate(files.map(({ url }) => url));
      if (!failed?.size) return;
      const title = t("not_updated", { files: [...failed].join(", ") });
      toastStore.create({ id: "linked-files", feedback: "danger", title });
    } finally {
      this.#setUpdating(false);
    }
  }

  /** Replaces the imported data with plain values, in one undo step. */
  unlink(files: readonly LinkedFile[]): void {
    const cells = files.flatMap((file) => file.cells);
    changeCells("UnlinkFiles", cells.map(rangeFilledBy), (context) => {
      for (const cell of cells) unlinkImportRangeCell(context, cell);
    });
  }

  @action #setUpdating(isUpdating: boolean): void {
    this.isUpdating = isUpdating;
  }
}

export const linkedFilesStore = service(LinkedFilesStore);
