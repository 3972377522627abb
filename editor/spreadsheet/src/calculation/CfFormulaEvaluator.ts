import { FormulaError } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import { Initable, logger, service } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { commandManager } from "../editing/CommandManager.ts";
import { calculationStore } from "./CalculationStore.ts";

/** What a rule can use of a formula's result. An error is none. */
export type RuleValue = number | string | boolean | null;

/**
 * Works out the formulas of conditional formats, without their "=" and as they read from the cell that is formatted. It
 * remembers the answers until the workbook changes.
 */
export class CfFormulaEvaluator extends Initable {
  readonly #cache = new Map<string, RuleValue>();
  readonly #loggedErrorKeys = new Set<string>();

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => this.#cache.clear());
    commandManager.emitter.subscribe("afterModelChange", () => this.#cache.clear());
  }

  evaluate(formula: string, cell: CellPath): RuleValue {
    const key = `${cell.join()} ${formula}`;
    let value = this.#cache.get(key);
    if (value === undefined) this.#cache.set(key, (value = this.#calculate(formula, cell)));
    return value;
  }

  #calculate(formula: string, cell: CellPath): RuleValue {
    try {
      const value = calculationStore.evaluate(formula, cell) ?? null;
      return value instanceof FormulaError ? null : value;
    } catch (thrown) {
      this.#logOnce(toError(thrown), formula, cell);
      return null;
    }
  }

  #logOnce(error: Error, formula: string, cell: CellPath): void {
    const key = `${error.message}|${formula}|${cell.join()}`;
    if (this.#loggedErrorKeys.has(key)) return;
    this.#loggedErrorKeys.add(key);
    const additional = { formula, cellPath: cell.join() };
    logger.error("CF formula evaluation error (sync)", "conditional-formatting", { error, additional });
  }
}

export const cfFormulaEvaluator = service(CfFormulaEvaluator);
