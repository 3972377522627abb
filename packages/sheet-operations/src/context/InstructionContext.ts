import {
  type AppliedBundle,
  type EditInstruction,
  executeInstruction,
  SheetOp,
  withSectionIds,
} from "@zorvy/instructions";
import { VError } from "@zorvy/utils";
import { type ModelPath, type SpreadsheetModel, valueAt, WorkbookDraft, type WorksheetNode } from "@zorvy/workbook";
import type { SheetContext } from "./SheetContext.ts";

/**
 * Collects the instructions of operations in a bundle. Each instruction is applied to a draft immediately, so that the
 * next operation sees its result. The workbook doesn't change before the context is finished.
 */
export class InstructionContext {
  readonly #draft: WorkbookDraft;
  readonly #bundle: EditInstruction[] = [];
  readonly #rollbacks: EditInstruction[][] = [];

  constructor(
    /** The workbook before the first instruction. */
    readonly before: SpreadsheetModel,
    readonly host: SheetContext,
  ) {
    this.#draft = new WorkbookDraft(before);
  }

  /**
   * The current state. Read it again after each instruction, because its lists and cells may change while a loop adds
   * instructions.
   */
  get model(): SpreadsheetModel {
    return this.#draft.model;
  }

  /** The instructions so far. An instruction that deletes an element includes the element. */
  get steps(): readonly EditInstruction[] {
    return this.#bundle.map((step, at) => {
      const [restore] = this.#rollbacks[at]!;
      const isDeletion = step.t === SheetOp.DeleteElement && restore?.t === SheetOp.InsertElement;
      return isDeletion ? { ...step, content: restore.content } : step;
    });
  }

  worksheet(sheetIndex: number): WorksheetNode {
    const worksheet = this.model.worksheet[sheetIndex];
    if (!worksheet) throw new VError("Worksheet {sheetIndex} not found", { additional: { sheetIndex } });
    return worksheet;
  }

  add(...instructions: EditInstruction[]): void {
    for (const instruction of instructions) {
      const last = this.#bundle.at(-1);
      const step = withSectionIds(this.model, instruction);
      const rollback = executeInstruction(this.#draft, instruction);
      if (last?.t === SheetOp.InsertElement && completes(instruction, last.path)) this.#complete(last.path);
      else {
        this.#bundle.push(step);
        this.#rollbacks.push(rollback);
      }
    }
  }

  /** Updates the content of the last instruction, which inserts an element that was changed since then. */
  #complete(path: ModelPath): void {
    const content = valueAt(this.model, path);
    this.#draft.freeze(content);
    for (const steps of [this.#bundle, this.#rollbacks.at(-1)!])
      steps.push({ ...steps.pop(), content } as EditInstruction);
  }

  /** Sets a field of a node, or an item of a list. Without `value`, removes it. */
  update(path: ModelPath, prop: string | number, value?: unknown): void {
    this.add({ t: SheetOp.UpdateElement, path, prop: `${prop}`, ...(value !== undefined && { v: value }) });
  }

  /** Adds an item at the end of a list, and returns its index. */
  append(list: ModelPath, content: unknown): number {
    const { length } = valueAt(this.model, list) as readonly unknown[];
    this.add({ t: SheetOp.InsertElement, path: [...list, length], content });
    return length;
  }

  /** Removes the list item at `path`. */
  remove(path: ModelPath): void {
    this.add({ t: SheetOp.DeleteElement, path });
  }

  /** Returns the result of the bundle, or `undefined` if the workbook hasn't changed. */
  finish(): AppliedBundle | undefined {
    if (!this.#rollbacks.some((steps) => steps.length)) return undefined;
    const rollback = { bundle: this.#rollbacks.toReversed().flat() };
    return { model: this.#draft.finish(), cmd: { bundle: [...this.#bundle] }, rollback };
  }
}

/** Whether an instruction changes the element at a path. */
function completes(instruction: EditInstruction, path: ModelPath): boolean {
  return instruction.t === SheetOp.UpdateElement && path.every((step, at) => `${step}` === `${instruction.path[at]}`);
}
