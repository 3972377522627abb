import type { CellPath } from "@zorvy/ranges";
import { CalculationStore } from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";

/** Leaves it to the pages of others to write what follows from their edits. */
export class SharedCalculationStore extends CalculationStore {
  /** Whether the results are for this page to write, as for any edit of its own. */
  #isOurs = true;

  /** One page asks for all. */
  override isNew(cell: CellPath): boolean {
    return this.#isOurs && super.isNew(cell);
  }

  /** Whoever has an answer writes it. */
  override demand(cells: readonly CellPath[]): void {
    this.#isOurs = true;
    super.demand(cells);
  }

  protected override follow(change: SharedChange | undefined): void {
    this.#isOurs = change?.origin !== "remote" || !!change.isOurs || (this.#isOurs && this.isCalculating);
    super.follow(change);
  }

  protected override bringIn(...[context, results, update]: Parameters<CalculationStore["bringIn"]>): void {
    super.bringIn(context, results, { ...update, isOthers: !this.#isOurs });
  }
}
