import { compareStructural, Initable, observable, reaction } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { leavesIn } from "../positions/selectedNodes.ts";

/** Number of nodes up to which a selection is read synchronously. */
const MAX_SYNC_NODES = 100;
/** A longer selection is read after it has been unchanged for this time, in slices of `RECORDS_PER_SLICE` records. */
const READ_DELAY_MS = 120;
const RECORDS_PER_SLICE = 300;

/** Computes the values that all records have in common. Values that differ are absent. */
class CommonValues<Values extends object> {
  common: Partial<Values> = {};
  #last: Values | undefined;

  constructor(private readonly records: Iterator<Values>) {}

  /** Reads up to `count` more records. Returns whether all have been read. */
  read(count: number): boolean {
    for (let left = count; left > 0; left--) {
      const { done, value } = this.records.next();
      if (done) return true;
      if (value === this.#last) continue;
      if (!this.#last) this.common = { ...value };
      const { common } = this;
      for (const key in common) if (!compareStructural(common[key], value[key])) delete common[key];
      this.#last = value;
    }
    return false;
  }
}

/** Returns the values that all records have in common. */
export function commonValues<Values extends object>(records: Iterator<Values>): Partial<Values> {
  const agreement = new CommonValues(records);
  agreement.read(Infinity);
  return agreement.common;
}

/**
 * The values that all selected items have in common, for display in controls. Long selections are read in the
 * background, so `values` can be outdated for a moment. Commands therefore use `commonValues` instead.
 */
export abstract class SelectionSummary<Values extends object> extends Initable {
  /** Values that differ are absent. The object is only replaced when its contents change. */
  @observable.ref accessor values: Partial<Values> = {};
  #stop = () => {};

  /** Returns one record for each selected item. */
  protected abstract read(): Iterator<Values>;

  override init(): void {
    super.init();
    this.onDestroy(() => this.#stop());
    reaction(
      () => {
        const { document } = fileStore;
        return (
          document && [document.observeChanges(), editorSelection.formattedRanges, editorSelection.typingState.runProps]
        );
      },
      (hasDocument) => {
        this.#stop();
        if (!hasDocument) return;
        const begin = () => this.#readSlice(new CommonValues(this.read()));
        if (isSelectionShort()) begin();
        else this.#stop = startTimer(begin, READ_DELAY_MS);
      },
      { fireImmediately: true },
    );
  }

  #readSlice(agreement: CommonValues<Values>): void {
    if (!agreement.read(RECORDS_PER_SLICE)) this.#stop = startTimer(() => this.#readSlice(agreement), 0);
    else if (!compareStructural(agreement.common, this.values)) this.values = agreement.common;
  }
}

function isSelectionShort(): boolean {
  let count = 0;
  for (const range of editorSelection.ranges)
    for (const _ of leavesIn(range)) if (++count > MAX_SYNC_NODES) return false;
  return true;
}
