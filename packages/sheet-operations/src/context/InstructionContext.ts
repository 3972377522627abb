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
 * One bundle while operations put it together. Each instruction runs at once, on a draft, so the next operation finds
 * the workbook as the bundle so far leaves it. A context that isn't finished has changed nothing.
 */
export class InstructionContext {
  readonly #draft: WorkbookDraft;
  readonly #bundle: EditInstruction[] = [];
  readonly #rollbacks: EditInstruction[][] = [];

  constructor(
    /** The workbook that the bundle is for. */
    readonly before: SpreadsheetModel,
    readonly host: SheetContext,
  ) {
    this.#draft = new WorkbookDraft(before);
  }

  /** Read it anew after each instruction. Its lists and cells may change under a loop that adds instructions. */
  get model(): SpreadsheetModel {
    return this.#draft.model;
  }

  /** The instructions so far. Those that delete an element have it with them. */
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

  /** Lets the last instruction insert its element as that is by now. */
  #complete(path: ModelPath): void {
    const content = valueAt(this.model, path);
    this.#draft.freeze(content);
    for (const steps of [this.#bundle, this.#rollbacks.at(-1)!])
      steps.push({ ...steps.pop(), content } as EditInstruction);
  }

  /** Sets a field of a node, or an item of a list. Without a value it removes it. */
  update(path: ModelPath, prop: string | number, value?: unknown): void {
    this.add({ t: SheetOp.UpdateElement, path, prop: `${prop}`, ...(value !== undefined && { v: value }) });
  }

  /** Adds an item at the end of a list, and returns its index. */
  append(list: ModelPath, content: unknown): number {
    const { length } = valueAt(this.model, list) as readonly unknown[];
    this.add({ t: SheetOp.InsertElement, path: [...list, length], content });
    return length;
  }

  /** Removes the item of a list that the path ends at. */
  remove(path: ModelPath): void {
    this.add({ t: SheetOp.DeleteElement, path });
  }

  /** What the bundle has made of the workbook. Nothing if that is as it was. */
  finish(): AppliedBundle | undefined {
    if (!this.#rollbacks.some((steps) => steps.length)) return undefined;
    const rollback = { bundle: this.#rollbacks.toReversed().flat() };
    return { model: this.#draft.finish(), cmd: { bundle: [...this.#bundle] }, rollback };
  }
}

/** Whether an instruction goes on with the element at a path. */
function completes(instruction: EditInstruction, path: ModelPath): boolean {
  return instruction.t === SheetOp.UpdateElement && path.every((step, at) => `${step}` === `${instruction.path[at]}`);
}
