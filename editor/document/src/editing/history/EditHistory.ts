import { appStore } from "@zorvy/editor-shared";
import { action, observable } from "@zorvy/signals";
import type { Command, Instruction } from "../instructions/Instruction.ts";
import type { HistoryCommand } from "./HistoryCommand.ts";

/** Stands for one state of the document: it is the same again when undo or redo come back to that state. */
export type HistoryPoint = symbol;

/** One step of undo. */
interface HistoryEdit {
  readonly entry: HistoryCommand;
  readonly point: HistoryPoint;
}

/** The steps that can be undone and redone. It only keeps them; the command manager applies them. */
export class EditHistory {
  @observable.ref accessor #edits: readonly HistoryEdit[] = [];
  /** The last edit that is applied. */
  @observable.ref accessor index = -1;
  @observable.ref accessor basePoint: HistoryPoint = Symbol("history base");
  /** The edit that further entries may join. */
  #open: HistoryEdit | undefined;

  /** A limit of 0 keeps every edit. */
  constructor(private readonly limit = 50) {}

  get currentPoint(): HistoryPoint {
    return this.#edits[this.index]?.point ?? this.basePoint;
  }

  get canUndo(): boolean {
    return this.index >= 0 && !appStore.isReadonly;
  }

  get canRedo(): boolean {
    return this.index < this.#edits.length - 1 && !appStore.isReadonly;
  }

  /** An entry joins the open edit when both are of one nature, or when it is told to. */
  @action add(entry: HistoryCommand, forceGroup = false): void {
    const open = this.#open?.entry;
    if (open && (forceGroup || (entry.nature && entry.nature === open.nature))) {
      open.absorb(entry);
      return;
    }
    this.#open = { entry, point: Symbol("history edit") };
    const edits = [...this.#edits.slice(0, this.index + 1), this.#open];
    if (this.limit > 0 && edits.length > this.limit) this.basePoint = edits.shift()!.point;
    this.#edits = edits;
    this.index = edits.length - 1;
  }

  /** Goes a step back once `apply` has undone the entry. Answers the number of steps, which is 0 where there is none. */
  @action undo(apply: (entry: HistoryCommand) => void): number {
    return this.canUndo ? this.#step(this.index, -1, apply) : 0;
  }

  @action redo(apply: (entry: HistoryCommand) => void): number {
    return this.canRedo ? this.#step(this.index + 1, 1, apply) : 0;
  }

  #step(index: number, steps: number, apply: (entry: HistoryCommand) => void): number {
    this.finishGrouping();
    apply(this.#edits[index]!.entry);
    this.index += steps;
    return steps;
  }

  finishGrouping(): void {
    this.#open = undefined;
  }

  @action resetState(): void {
    this.#edits = [];
    this.index = -1;
    this.basePoint = Symbol("history base");
    this.finishGrouping();
  }

  /** Puts other instructions in the place of the stored ones. */
  patch(replace: (instruction: Instruction) => Instruction): void {
    for (const { entry } of this.#edits) {
      for (const way of ["command", "rollback"] as const) entry[way] = { bundle: entry[way].bundle.map(replace) };
    }
  }

  /**
   * Makes the entries fit a document that another user has changed. That command was made for the document as it is now, so it
   * is carried along, down the steps of undo and up those of redo.
   */
  transform(remote: Command): void {
    this.finishGrouping();
    const entries = this.#edits.map(({ entry }) => entry);
    entries.slice(0, this.index + 1).reduceRight((carried, entry) => entry.transformBy(carried, "rollback"), remote);
    entries.slice(this.index + 1).reduce((carried, entry) => entry.transformBy(carried, "command"), remote);
  }
}
