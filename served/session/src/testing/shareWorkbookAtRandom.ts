/*
 * Builds replicas of one workbook for testRandomEdits, which gets the seed, the count and a
 * function that opens a replica. Each replica has a zone of its own, and whatever touches
 * commandManager or the exchange runs inside it, so that users in one process keep their state
 * apart.
 */
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { type TestReplica, testRandomEdits } from "@zorvy/session-client/testing";
import { findFaults } from "@zorvy/sheet-operations/testing";
import { createZone, service } from "@zorvy/signals";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { shareWorkbook } from "../spreadsheet/shareWorkbook.ts";
import { WorkbookExchange } from "../spreadsheet/WorkbookExchange.ts";
import { editWorkbookAtRandom } from "./editWorkbookAtRandom.ts";
import { isolateDocument } from "./isolateDocument.ts";

/** Lets several users run random operations in a workbook over an unreliable network. */
export function shareWorkbookAtRandom(model: SpreadsheetModel, seed: number, count = 40): Promise<void> {
  // Taken before any edit, so that check throws only for faults which the workbook did not have
  // from the start.
  const oldFaults = findFaults(model);
  service.override(fontRuler, FileRuler);
  shareWorkbook();
  const open = (onChange: () => void): TestReplica => {
    const zone = createZone();
    const run = <Result>(work: () => Result) => zone.isolate(work);
    // The model is loaded and the app marked as complete before the exchange is created, all
    // within the replica's zone.
    const exchange = run(() => {
      commandManager.load(model);
      appStore.appLoadingState = AppLoadingState.Complete;
      return new WorkbookExchange(onChange);
    });
    return {
      document: isolateDocument(run, exchange),
      edit: (dice, say) => run(() => editWorkbookAtRandom(dice, say)),
      get state() {
        return run(() => JSON.stringify(commandManager.model));
      },
      check() {
        const faults = run(() => findFaults(commandManager.model));
        for (const fault of faults) if (!oldFaults.has(fault)) throw new Error(`Afterwards ${fault}`);
      },
      close() {
        // The exchange is destroyed inside its zone, so this has to come before the zone itself
        // goes.
        run(() => exchange.destroy());
        zone.destroy();
      },
    };
  };
  return testRandomEdits({ seed, count, begin: () => open });
}
