import { countLeading } from "@zorvy/utils";
import { action } from "../state/action.ts";
import { observable } from "../state/observable.ts";

/** Stands for one state of the document: it is the same again when undo or redo come back to that state. */
export type HistoryPoint = symbol;

/** A change as the history needs to know it. `Command` is the form in which changes come from elsewhere. */
export interface HistoryEntry<Command> {
  /** Several changes of one nature in a row are one step of undo. */
  readonly nature?: string;
  /** How much memory it takes, in the unit of the history's `maxSize`. */
  readonly size?: number;
  /** Makes the change that came next a part of this one. */
  absorb(next: this): void;
  /**
   * Moves the command that is applied next over one of another user. Returns that command as it would be on the far
   * side of this entry, for the entry that lies there. Only a history of a shared document needs it.
   */
  transformBy?(remote: Command, next: "command" | "rollback"): Command;
}

/** One step of undo. */
interface HistoryEdit<Entry> {
  readonly entry: Entry;
  readonly point: HistoryPoint;
}

/** The steps that can be undone and redone. It only keeps them; a command manager applies them. */
export class EditHistory<Entry extends HistoryEntry<Command>, Command> {
  @observable.ref accessor #edits: readonly HistoryEdit<Entry>[] = [];
  /** The last edit that is applied. */
  @observable.ref accessor index = -1;
  @observable.ref accessor basePoint: HistoryPoint = Symbol("history base");
  /** The edit that further entries may join. */
  #open: HistoryEdit<Entry> | undefined;

  /** A limit of 0 keeps every edit. The oldest ones go while all together are larger than `maxSize`. */
  constructor(
    private limit = 50,
    private readonly maxSize = Number.POSITIVE_INFINITY,
  ) {}

  get currentPoint(): HistoryPoint {
    return this.#edits[this.index]?.point ?? this.basePoint;
  }

  /** Those that are undone too, oldest first. */
  get entries(): Entry[] {
    return this.#edits.map(({ entry }) => entry);
  }

  /** The steps that are left to undo, or to redo, beginning with the next one. */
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

  /** Whether the next entry can be told to join the last edit. */
  get isOpen(): boolean {
    return this.#open !== undefined;
  }

  /** An entry joins the open edit when both are of one nature, or when it is told to. */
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

  /**
   * Goes a step back once `apply` has undone the entry. Returns the number of steps, which is 0 where there is none.
   */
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

  /** Makes an entry the next one to undo, and leaves those that can be redone. */
  @action insert(entry: Entry): void {
    this.#edits = this.#edits.toSpliced(++this.index, 0, { entry, point: Symbol("history edit") });
    this.renewPoints();
  }

  /** Makes the step that lies so many beyond the next one come first. */
  @action bringForward(way: "undo" | "redo", distance: number): void {
    const next = way === "undo" ? this.index : this.index + 1;
    const from = way === "undo" ? next - distance : next + distance;
    this.#edits = this.#edits.toSpliced(from, 1).toSpliced(next, 0, this.#edits[from]!);
    this.renewPoints();
  }

  /** The document has changed in a way that no step takes back, so none leads to a state that was there before. */
  @action renewPoints(): void {
    this.finishGrouping();
    this.#edits = this.#edits.map(({ entry }) => ({ entry, point: Symbol("history edit") }));
    this.basePoint = Symbol("history base");
  }

  finishGrouping(): void {
    this.#open = undefined;
  }

  /** Forgets the oldest steps as far as the test holds. Where that is a step that could be redone, none is left. */
  @action forgetOldest(isGone: (entry: Entry) => boolean): void {
    const count = countLeading(this.#edits, ({ entry }) => isGone(entry));
    const applied = Math.min(count, this.index + 1);
    if (applied) this.basePoint = this.#edits[applied - 1]!.point;
    this.#edits = count > applied ? [] : this.#edits.slice(count);
    this.index -= applied;
  }

  /** Forgets steps between others, since what they have changed is there for good. */
  @action forget(isGone: (entry: Entry) => boolean): void {
    const isLeft = ({ entry }: HistoryEdit<Entry>) => !isGone(entry);
    this.index = this.#edits.slice(0, this.index + 1).filter(isLeft).length - 1;
    this.#edits = this.#edits.filter(isLeft);
    this.renewPoints();
  }

  /** Keeps so many steps from now on; 0 stands for all. */
  setLimit(limit: number): void {
    this.limit = limit;
    const surplus = limit > 0 ? this.#edits.length - limit : 0;
    const gone = new Set(this.entries.slice(0, Math.max(surplus, 0)));
    this.forgetOldest((entry) => gone.has(entry));
  }

  /** Forgets the steps that could be redone. */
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
   * Makes the entries fit a document that another user has changed. That command was made for the document as it is
   * now, so it is carried along, down the steps of undo and up those of redo.
   */
  transform(remote: Command): void {
    this.entriesTo("undo").reduce((carried, entry) => entry.transformBy!(carried, "rollback"), remote);
    this.entriesTo("redo").reduce((carried, entry) => entry.transformBy!(carried, "command"), remote);
  }
}
