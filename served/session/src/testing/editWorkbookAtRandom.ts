/*
 * Takes one random step in a workbook: a sheet operation inside a change, or an undo or redo.
 */
import { randomOperations, SheetDice } from "@zorvy/sheet-operations/testing";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import type { SeededRandom } from "@zorvy/utils/testing";

const NAMES = Object.keys(randomOperations);

/** Runs a random operation in the workbook, after calling `say` with its name. */
export function editWorkbookAtRandom(dice: SeededRandom, say: (what: string) => void = () => {}): void {
  // Only a roll of 0 out of 0 to 3 leads to undo or redo.
  const name = dice.below(4) ? dice.pick(NAMES) : dice.pick(["undo", "undo", "redo"]);
  say(name);
  if (name === "undo" || name === "redo") commandManager[name]();
  else {
    // Uses up one number of `dice`, however many the operation draws from `places`.
    const places = new SheetDice(dice.below(1e9));
    commandManager.change({}, (context) => randomOperations[name]!(context, places));
  }
}
