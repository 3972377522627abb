import type { HistoryPoint } from "@zorvy/signals";

/** How many steps an editor can undo. */
export const HISTORY_LIMIT = 1_000;

/** What the command managers of all editors have in common. What they return is observable. */
export interface CommandHistory {
  /** Tells of a change that has failed, and has left the document as it was. */
  readonly emitter: { subscribe(name: "failure", listener: () => void): unknown };
  readonly isEGWalkerCommandManager: boolean;
  /** Neither holds while the document is read-only. */
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  /** Whoever notes it to compare it later calls `finishGrouping`: it stays the same while a step of undo grows. */
  readonly currentPoint: HistoryPoint;
  undo(): void;
  redo(): void;
  /** The next change is a step of undo of its own. */
  finishGrouping(): void;
}
