import type { FormattedText } from "@zorvy/grid";
import { action, observable } from "@zorvy/signals";

/** The selected characters of a text. For a caret, `start` equals `end`. */
export interface TextSelection {
  readonly start: number;
  readonly end: number;
  readonly isBackward?: boolean;
}

export interface TextSnapshot extends TextSelection {
  readonly text: FormattedText;
}

/** Characters that are typed with shorter pauses are undone together. */
const PAUSE_MS = 200;

/** The undo history of one edit of a cell. */
export class TextInputHistory {
  @observable.ref accessor #index = 0;
  readonly #edits: TextSnapshot[];
  #changedAt = 0;

  constructor(readonly initial: TextSnapshot) {
    this.#edits = [initial];
  }

  get canUndo(): boolean {
    return this.#index > 0;
  }
  get canRedo(): boolean {
    return this.#index < this.#edits.length - 1;
  }

  /** A change of the selection alone isn't a step. */
  @action add(snapshot: TextSnapshot): void {
    if (this.#edits[this.#index]!.text === snapshot.text) return;
    const now = Date.now();
    const isGoingOn = this.canUndo && !this.canRedo && now - this.#changedAt < PAUSE_MS;
    this.#changedAt = now;
    this.#edits.splice(this.#index + (isGoingOn ? 0 : 1), Infinity, snapshot);
    this.#index = this.#edits.length - 1;
  }

  /** Returns the text before the last step, or `undefined` if there is none. */
  undo(): TextSnapshot | undefined {
    return this.#go(-1);
  }

  redo(): TextSnapshot | undefined {
    return this.#go(1);
  }

  @action #go(step: 1 | -1): TextSnapshot | undefined {
    const snapshot = this.#edits[this.#index + step];
    if (!snapshot) return undefined;
    this.#index += step;
    this.#changedAt = 0;
    return snapshot;
  }
}
