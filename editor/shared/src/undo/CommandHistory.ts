import type { HistoryPoint } from "@zorvy/signals";

/** The maximum number of undo steps. */
export const HISTORY_LIMIT = 1_000;

/** The common interface of the command managers of all editors. Its properties are observable. */
export interface CommandHistory {
  /** Fires when a change has failed and the document is unchanged. */
  readonly emitter: { subscribe(name: "failure", listener: () => void): unknown };
  readonly isEGWalkerCommandManager: boolean;
  /** Both are `false` while the document is read-only. */
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  /**
   * Identifies the current state. It stays the same while further changes are merged into the last undo step; call
   * `finishGrouping` before storing it for a later comparison.
   */
  readonly currentPoint: HistoryPoint;
  undo(): void;
  redo(): void;
  /** Makes the next change a separate undo step. */
  finishGrouping(): void;
}
