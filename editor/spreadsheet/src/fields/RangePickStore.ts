import { runningEdits } from "@zorvy/editor-shared";
import { type FramedRange, referenceColors } from "@zorvy/grid";
import { type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { action, computed, Initable, observable, service } from "@zorvy/signals";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { cellsAfter } from "../editing/cellsAfter.ts";
import { othersEdits } from "../editing/OthersEdits.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { rangesText, readRanges } from "./rangeTexts.ts";

/** A field that wants ranges. It gets them when it is left, with Enter, and after each drag over the sheet. */
export interface RangeReceiver {
  apply(paths: readonly RangePath[]): void;
}

/**
 * What stands in the range field that has the focus. Meanwhile a press on the sheet writes cells there and selects
 * none.
 */
export class RangePickStore extends Initable {
  @observable.ref accessor receiver: RangeReceiver | undefined;
  @observable.ref accessor text = "";
  /** The text has been given and names no cells. */
  @observable.ref accessor isRefused = false;
  #applied = "";
  #homeId = 0;

  override init(): void {
    super.init();
    sheetScene.addFrames(() => this.framed);
    runningEdits.onFinish(() => this.apply());
    othersEdits.changed((change) => this.#follow(change));
  }

  /** The cells that the text names on the active sheet. */
  @computed get framed(): readonly FramedRange[] {
    const paths = this.receiver ? (readRanges(this.text, this.#home) ?? []) : [];
    return paths
      .filter(([sheet]) => sheet === sheetsStore.activeSheetIndex)
      .map((path) => ({ range: rangeOf(path), color: referenceColors[0]! }));
  }

  /** Whether the text has yet to be given to the field. */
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

  point(range: Range): void {
    this.type(rangesText([[sheetsStore.activeSheetIndex, ...range]], this.#home));
  }

  @action apply(): void {
    const { text, receiver } = this;
    if (!receiver || !this.isChanged) return;
    const paths = readRanges(text, this.#home);
    this.isRefused = !paths;
    if (!paths) return;
    this.#applied = text;
    receiver.apply(paths);
  }

  /** The field has lost the focus, or is gone. The user is back on the sheet where he began. */
  end(receiver: RangeReceiver): void {
    if (this.receiver !== receiver) return;
    if (sheetsStore.activeSheetId !== this.#homeId) sheetsStore.setActiveSheetByIndex(this.#home);
    this.receiver = undefined;
  }

  /** The text still means the same cells after an edit has moved them. A defined name does so by itself. */
  @action #follow(change: CommittedChange): void {
    const paths = (this.receiver && readRanges(this.text, this.#home)) ?? [];
    if (rangesText(paths, this.#home) !== this.text) return;
    const { sheet: sheets } = change.before.workbook.sheets;
    const after = paths.flatMap(([sheet, ...range]) => {
      const before = sheets.findIndex(({ sheetId }) => sheetId === sheetsStore.sheets[sheet]!.sheetId);
      return cellsAfter([before, ...range], change);
    });
    const text = rangesText(after, this.#home);
    if (!this.isChanged) this.#applied = text;
    this.text = text;
  }

  get #home(): number {
    return sheetsStore.indexOf(this.#homeId);
  }
}

export const rangePickStore = service(RangePickStore);
