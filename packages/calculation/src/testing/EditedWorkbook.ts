import { type AppliedBundle, applyBundle, type InstructionCommand } from "@zorvy/instructions";
import { type CellPath, fromA1Text } from "@zorvy/ranges";
import { InstructionContext, processCalculationResult, setCellValues } from "@zorvy/sheet-operations";
import { testHost } from "@zorvy/sheet-operations/testing";
import { isPlainObject, unwrap } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { Calculation, type CalculationOptions } from "../engine/Calculation.ts";

/** A workbook that is recalculated after each edit, like that of an editor. */
export class EditedWorkbook {
  readonly calculation: Calculation;

  constructor(
    public model: SpreadsheetModel,
    options: Partial<CalculationOptions> = {},
  ) {
    this.calculation = new Calculation(model, { locale: "en", now: () => 46_000, ...options });
    this.#calculate();
  }

  /** Runs an operation, and recalculates. Returns `undefined` if the operation was refused or changed nothing. */
  edit(operate: (context: InstructionContext) => unknown): AppliedBundle | undefined {
    const context = new InstructionContext(this.model, testHost);
    const answer = operate(context);
    const applied = isPlainObject(answer) && answer.ok === false ? undefined : context.finish();
    if (applied) this.#take(applied.model);
    return applied;
  }

  /** Applies a command, like undo, and recalculates. */
  apply(command: InstructionCommand): void {
    this.#take(unwrap(applyBundle(this.model, command), (error) => error).model);
  }

  #take(model: SpreadsheetModel): void {
    this.model = model;
    this.calculation.update(model);
    this.#calculate();
  }

  /** Sets cells of the first sheet. Formulas begin with "=", and `null` clears a cell. */
  set(cells: Readonly<Record<string, number | string | boolean | null>>): this {
    const entries = Object.entries(cells).map(([cell, value]) => ({
      path: [0, ...fromA1Text(cell)!.slice(0, 2)] as unknown as CellPath,
      value: typeof value === "string" && value.startsWith("=") ? { formula: value } : (value ?? ""),
    }));
    this.edit((context) => setCellValues(context, entries));
    return this;
  }

  /** Returns the stored values of cells on the first sheet. */
  values(...cells: string[]): (string | undefined)[] {
    return cells.map((cell) => {
      const [row, column] = fromA1Text(cell)!;
      const { t, v, is } = this.model.worksheet[0]!.sheetData.cell(row, column) ?? {};
      return t === "s" ? (this.model.sst.si.at(Number(v!.v_)) as string) : (v?.v_ ?? is?.t?.v_);
    });
  }

  #calculate(): void {
    this.calculation.run();
    const context = new InstructionContext(this.model, testHost);
    processCalculationResult(context, this.calculation.takeResults());
    this.model = context.finish()?.model ?? this.model;
    this.calculation.accept(this.model);
  }
}
