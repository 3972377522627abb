import { compareStructural, Initable, observable, reaction } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { leavesIn } from "../places/selectedNodes.ts";

/** A selection of no more nodes than this is read while a key waits. */
const AT_ONCE = 100;
/** A longer selection is read when it has rested this long, in slices of that many records. */
const REST_MS = 120;
const IN_A_SLICE = 300;

/** Finds what some records have in common. A value in which they differ is absent. */
class Agreement<Values extends object> {
  common: Partial<Values> = {};
  #last: Values | undefined;

  constructor(private readonly records: Iterator<Values>) {}

  /** Looks at so many more, and returns whether those were the last. */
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

/** What all of some records agree on. */
export function commonValues<Values extends object>(records: Iterator<Values>): Partial<Values> {
  const agreement = new Agreement(records);
  agreement.read(Infinity);
  return agreement.common;
}

/**
 * What all of the selection agrees on, for controls to show. No key waits for a long selection to be read: what one
 * agrees on comes a moment later. Commands therefore don't ask this, but `commonValues`.
 */
export abstract class SelectionSummary<Values extends object> extends Initable {
  /** A mixed value is absent. It stays the same object while it says the same. */
  @observable.ref accessor values: Partial<Values> = {};
  #stop = () => {};

  /** One record for each thing that is selected. */
  protected abstract read(): Iterator<Values>;

  override init(): void {
    super.init();
    this.onDestroy(() => this.#stop());
    reaction(
      () => {
        const { document } = fileStore;
        return document && [document.observeChanges(), editorSelection.described, editorSelection.next.look];
      },
      (hasDocument) => {
        this.#stop();
        if (!hasDocument) return;
        const begin = () => this.#goOn(new Agreement(this.read()));
        if (isSelectionShort()) begin();
        else this.#stop = startTimer(begin, REST_MS);
      },
      { fireImmediately: true },
    );
  }

  #goOn(agreement: Agreement<Values>): void {
    if (!agreement.read(IN_A_SLICE)) this.#stop = startTimer(() => this.#goOn(agreement), 0);
    else if (!compareStructural(agreement.common, this.values)) this.values = agreement.common;
  }
}

function isSelectionShort(): boolean {
  let count = 0;
  for (const range of editorSelection.ranges) for (const _ of leavesIn(range)) if (++count > AT_ONCE) return false;
  return true;
}
