import type { CellPath } from "@zorvy/ranges";
import { CalculationStore } from "@zorvy/spreadsheet-editor/shared";
import type { SharedChange } from "../SharedCommandManager.ts";

/** Calculates the results of other users' edits only for display: their web pages send them. */
export class SharedCalculationStore extends CalculationStore {
  /** Whether this web page has to send the results of the current calculation. */
  #isOurs = true;

  /** Only the web page that made the edit requests results from the server. */
  override isNew(cell: CellPath): boolean {
    return this.#isOurs && super.isNew(cell);
  }

  /** The web page that requests a result also sends it. */
  override recalculate(cells: readonly CellPath[]): void {
    this.#isOurs = true;
    super.recalculate(cells);
  }

  protected override follow(change: SharedChange | undefined): void {
    this.#isOurs = change?.origin !== "remote" || !!change.isOurs || (this.#isOurs && this.isCalculating);
    super.follow(change);
  }

  protected override bringIn(...[context, results, update]: Parameters<CalculationStore["bringIn"]>): void {
    super.bringIn(context, results, { ...update, isOthers: !this.#isOurs });
  }
}
