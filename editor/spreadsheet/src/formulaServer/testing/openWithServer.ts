/*
 * Opens a test workbook whose formulas are calculated against a fake server, and returns helpers
 * to write cells and read their values. A test provider replaces the usual one and connects the
 * workbook with the fake requester and small limits. Connecting also fills `currentAiCells` and
 * `currentImportRanges`, from which the returned stores are taken, so they are read after the
 * first calculation has finished.
 */
import { fromA1Text } from "@zorvy/ranges";
import { setCellValues } from "@zorvy/sheet-operations";
import { service } from "@zorvy/signals";
import { currentAiCells } from "../../aiCells/currentAiCells.ts";
import { calculationStore } from "../../calculation/CalculationStore.ts";
import { commandManager } from "../../editing/CommandManager.ts";
import { currentImportRanges } from "../../importRanges/currentImportRanges.ts";
import { RangeSender } from "../../importRanges/RangeSender.ts";
import type { CalculatedWorkbook } from "../../outside/CalculatedWorkbook.ts";
import { externalValueProvider } from "../../outside/externalValueProvider.ts";
import { openInPage } from "../../testing/openInPage.ts";
import { connectToFormulaServer } from "../connectToFormulaServer.ts";
import { ServerValueProvider } from "../ServerValueProvider.ts";
import type { FakeServer } from "./startFakeServer.ts";

/**
 * Small values let a test reach a limit with little data: a third file is already more than
 * `maxFiles`.
 */
const OPTIONS = { pollingInterval: 5, limits: { maxFiles: 2, maxRangesPerFile: 2, maxCells: 6 } };

/** Opens a workbook with one sheet whose formulas get values from a server. */
export async function openWithServer(server: FakeServer, rows = "") {
  class TestAnswers extends ServerValueProvider {
    override connect(workbook: CalculatedWorkbook) {
      return (this.current = connectToFormulaServer(
        workbook,
        server.requester,
        new RangeSender(workbook, server.requester),
        OPTIONS,
      ));
    }
  }
  // Must come before the workbook opens and the calculation store is created, or they could
  // connect the usual provider instead of this one.
  service.override(externalValueProvider, TestAnswers);
  await openInPage({ sheets: { Data: `<sheetData>${rows}</sheetData>` } });
  service.instantiate(calculationStore);
  await calculationStore.finish();

  // Looks the cell up in the model at each call, so it shows the state after the latest change.
  const cell = (text: string) => {
    const [row, column] = fromA1Text(text)!;
    return commandManager.model.worksheet[0]!.sheetData.cell(row, column);
  };
  return {
    aiCells: currentAiCells.store!,
    importRanges: currentImportRanges.store!,
    cell,
    /** Writes values into cells (formulas with their "="), and waits for the calculation. */
    async set(cells: Readonly<Record<string, string | number>>): Promise<void> {
      // "=A1" becomes `{ formula: "=A1" }` with its sign, while 5 or "text" is passed as it is.
      // The 0 in the path is the index of the only sheet.
      const entries = Object.entries(cells).map(([name, value]) => {
        const [row, column] = fromA1Text(name)!;
        const isFormula = typeof value === "string" && value.startsWith("=");
        return { path: [0, row, column] as const, value: isFormula ? { formula: value } : value };
      });
      commandManager.change({}, (context) => setCellValues(context, entries));
      await calculationStore.finish();
    },
    /** Returns the stored values of cells. */
    values: (...names: string[]) => names.map((name) => cell(name)?.v?.v_),
  };
}
