import { countLeading } from "@zorvy/utils";
import { action } from "../state/action.ts";
import { observable } from "../state/observable.ts";

/** Identifies a state of the document: undo and redo restore the same value. */
export type HistoryPoint = symbol;

/** A change in the history. `Command` is the type of remote changes. */
export interface HistoryEntry<Command> {
  /** Consecutive changes of the same nature are one undo step. */
  readonly nature?: string;
  /** The memory that the entry takes, in the unit of the history's `maxSize`. */
  readonly size?: number;
  /** Merges the following change into this one. */
  absorb(next: this): void;
  /**
   * Transforms a remote command past this entry, and adjusts the entry to it. `next` is the command of the entry that
   * would be applied next. Returns the remote command for the next entry in that direction. Only needed for shared
   * documents.
   */
  transformBy?(remote: Command, next: "command" | "rollback"): Command;
}

/** One undo step. */
interface HistoryEdit<Entry> {
  readonly entry: Entry;
  readonly point: HistoryPoint;
}

/** Stores the steps that can be undone and redone. A command manager applies them. */
export class EditHistory<Entry extends HistoryEntry<Command>, Command> {
  @observable.ref accessor #edits: readonly HistoryEdit<Entry>[] = [];
  /** The index of the last applied edit. */
  @observable.ref accessor index = -1;
  @observable.ref accessor basePoint: HistoryPoint = Symbol("history base");
  /** The edit that the next entries may be merged into. */
  #open: HistoryEdit<Entry> | undefined;

  /** A `limit` of 0 keeps all edits. The oldest edits are dropped while the total size exceeds `maxSize`. */
  constructor(
    private limit = 50,
    private readonly maxSize = Number.POSITIVE_INFINITY,
  ) {}

  get currentPoint(): HistoryPoint {
    return this.#edits[this.index]?.point ?? this.basePoint;
  }

  /** All entries, including undone ones, oldest first. */
  get entries(): Entry[] {
    return this.#edits.map(({ entry }) => entry);
  }

  /** Returns the entries that can be undone or redone, beginning with the next one. */
  entriesTo(way: "undo" | "redo"): Entry[] {
    const { entries, index } = this;
    return way === "undo" ? entries.slice(0, index + 1).reverse() : entries.slice(index + 1);
  }

  get lastEntry(): Entry | undefined {
    return this.#edits.at(-1)?.entry;
  }

  get canUndo(): boolean {
    return this.index >= 0;
  }

  get canRedo(): boolean {
    return this.index < this.#edits.length - 1;
  }

  /** Whether the next entry can be merged into the last edit. */
  get isOpen(): boolean {
    return this.#open !== undefined;
  }

  /** Adds an entry. Merges it into the open edit if both have the same nature, or with `forceGroup`. */
  @action add(entry: Entry, forceGroup = false): void {
    const open = this.#open?.entry;
    if (open && (forceGroup || (entry.nature && entry.nature === open.nature))) {
      open.absorb(entry);
      return;
    }
    this.#open = { entry, point: Symbol("history edit") };
    const edits = [...this.#edits.slice(0, this.index + 1), this.#open];
    if (this.limit > 0 && edits.length > this.limit) this.basePoint = edits.shift()!.point;
    let size = edits.reduce((sum, edit) => sum + (edit.entry.size ?? 0), 0);
    while (size > this.maxSize && edits.length > 1) {
      const [oldest] = edits.splice(0, 1);
      size -= oldest!.entry.size ?? 0;
      this.basePoint = oldest!.point;
    }
    this.#edits = edits;
    this.index = edits.length - 1;
  }

  /** Calls `apply` with the entry to undo, then moves back one step. Returns the number of undone steps, 0 or 1. */
  @action undo(apply: (entry: Entry) => void): number {
    return this.canUndo ? this.#step(this.index, -1, apply) : 0;
  }

  @action redo(apply: (entry: Entry) => void): number {
    return this.canRedo ? this.#step(this.index + 1, 1, apply) : 0;
  }

  #step(index: number, steps: number, apply: (entry: Entry) => void): number {
    this.finishGrouping();
    apply(this.#edits[index]!.entry);
    this.index += steps;
    return steps;
  }

  /** Adds an entry as the next one to undo, without dropping the entries that can be redone. */
  @action insert(entry: Entry): void {
    this.#edits = this.#edits.toSpliced(++this.index, 0, { entry, point: Symbol("history edit") });
    this.renewStateIdentities();
  }

  /** Moves the step that is `distance` steps after the next one to the front, so that it is undone or redone next. */
  @action moveToFront(way: "undo" | "redo", distance: number): void {
    const next = way === "undo" ? this.index : this.index + 1;
    const from = way === "undo" ? next - distance : next + distance;
    this.#edits = this.#edits.toSpliced(from, 1).toSpliced(next, 0, this.#edits[from]!);
    this.renewStateIdentities();
  }

  /** Gives all states new identities, because the document has changed in a way that undo can't revert. */
  @action renewStateIdentities(): void {
    this.finishGrouping();
    this.#edits = this.#edits.map(({ entry }) => ({ entry, point: Symbol("history edit") }));
    this.basePoint = Symbol("history base");
  }

  finishGrouping(): void {
    this.#open = undefined;
  }

  /**
   * Drops the oldest steps as long as they pass the test. If this reaches the steps that can be redone, drops all
   * steps.
   */
  @action forgetOldest(isGone: (entry: Entry) => boolean): void {
    const count = countLeading(this.#edits, ({ entry }) => isGone(entry));
    const applied = Math.min(count, this.index + 1);
    if (applied) this.basePoint = this.#edits[applied - 1]!.point;
    this.#edits = count > applied ? [] : this.#edits.slice(count);
    this.index -= applied;
  }

  /** Drops any steps that pass the test. Their changes become permanent. */
  @action forget(isGone: (entry: Entry) => boolean): void {
    const isLeft = ({ entry }: HistoryEdit<Entry>) => !isGone(entry);
    this.index = this.#edits.slice(0, this.index + 1).filter(isLeft).length - 1;
    this.#edits = this.#edits.filter(isLeft);
    this.renewStateIdentities();
  }

  /** Changes the maximum number of steps; 0 means unlimited. */
  setLimit(limit: number): void {
    this.limit = limit;
    const surplus = limit > 0 ? this.#edits.length - limit : 0;
    const gone = new Set(this.entries.slice(0, Math.max(surplus, 0)));
    this.forgetOldest((entry) => gone.has(entry));
  }

  /** Drops the steps that could be redone. */
  @action dropUndone(): void {
    this.#edits = this.#edits.slice(0, this.index + 1);
  }

  @action resetState(): void {
    this.#edits = [];
    this.index = -1;
    this.basePoint = Symbol("history base");
    this.finishGrouping();
  }

  /**
   * Adjusts all entries to a change by another user. `remote` applies to the current document, so it is transformed
   * step by step through the undo entries, and separately through the redo entries.
   */
  transform(remote: Command): void {
    this.entriesTo("undo").reduce((carried, entry) => entry.transformBy!(carried, "rollback"), remote);
    this.entriesTo("redo").reduce((carried, entry) => entry.transformBy!(carried, "command"), remote);
  }
}
