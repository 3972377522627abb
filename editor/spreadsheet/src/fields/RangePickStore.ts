import { pendingEdits } from "@zorvy/editor-shared";
import { type FramedRange, referenceColors } from "@zorvy/grid";
import { type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { action, computed, Initable, observable, service } from "@zorvy/signals";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { cellsAfterChange } from "../editing/cellsAfterChange.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { formatRanges, parseRanges } from "./rangeTexts.ts";

/** A field for ranges. `apply` is called when the field loses the focus, on Enter, and after each drag on the sheet. */
export interface RangeReceiver {
  apply(paths: readonly RangePath[]): void;
}

/**
 * The text of the focused range field. While there is one, a click on the sheet inserts cells into the field instead of
 * selecting them.
 */
export class RangePickStore extends Initable {
  @observable.ref accessor receiver: RangeReceiver | undefined;
  @observable.ref accessor text = "";
  /** Whether the text was applied but isn't a valid range. */
  @observable.ref accessor isRefused = false;
  #applied = "";
  #homeId = 0;

  override init(): void {
    super.init();
    sheetScene.addFrames(() => this.framed);
    pendingEdits.onFinish(() => this.apply());
    remoteEdits.changed((change) => this.#follow(change));
  }

  /** The ranges of the text on the active sheet. */
  @computed get framed(): readonly FramedRange[] {
    const paths = this.receiver ? (parseRanges(this.text, this.#home) ?? []) : [];
    return paths
      .filter(([sheet]) => sheet === sheetsStore.activeSheetIndex)
      .map((path) => ({ range: rangeOf(path), color: referenceColors[0]! }));
  }

  /** Whether the text has changed since it was last applied. */
  get isChanged(): boolean {
    return this.text !== this.#applied;
  }

  @action begin(receiver: RangeReceiver, text: string): void {
    this.receiver = receiver;
    this.#homeId = sheetsStore.activeSheetId;
    this.#applied = text;
    this.type(text);
  }

  @action type(text: string): void {
    this.text = text;
    this.isRefused = false;
  }

  insertRange(range: Range): void {
    this.type(formatRanges([[sheetsStore.activeSheetIndex, ...range]], this.#home));
  }

  @action apply(): void {
    const { text, receiver } = this;
    if (!receiver || !this.isChanged) return;
    const paths = parseRanges(text, this.#home);
    this.isRefused = !paths;
    if (!paths) return;
    this.#applied = text;
    receiver.apply(paths);
  }

  /** Called when the field loses the focus or is removed. Returns to the sheet on which the user began. */
  end(receiver: RangeReceiver): void {
    if (this.receiver !== receiver) return;
    if (sheetsStore.activeSheetId !== this.#homeId) sheetsStore.setActiveSheetByIndex(this.#home);
    this.receiver = undefined;
  }

  /** Adjusts the ranges in the text to an edit that has moved their cells. Defined names need no adjustment. */
  @action #follow(change: CommittedChange): void {
    const paths = (this.receiver && parseRanges(this.text, this.#home)) ?? [];
    if (formatRanges(paths, this.#home) !== this.text) return;
    const { sheet: sheets } = change.before.workbook.sheets;
    const after = paths.flatMap(([sheet, ...range]) => {
      const before = sheets.findIndex(({ sheetId }) => sheetId === sheetsStore.sheets[sheet]!.sheetId);
      return cellsAfterChange([before, ...range], change);
    });
    const text = formatRanges(after, this.#home);
    if (!this.isChanged) this.#applied = text;
    this.text = text;
  }

  get #home(): number {
    return sheetsStore.indexOf(this.#homeId);
  }
}

export const rangePickStore = service(RangePickStore);
