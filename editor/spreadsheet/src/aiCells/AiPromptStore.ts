import { actionTable, localSession } from "@zorvy/editor-shared";
import { AI_FUNCTION, formulaSeparatorsOf, localFunctionName } from "@zorvy/formulas";
import { FormattedText } from "@zorvy/grid";
import { getLocale } from "@zorvy/i18n";
import { toA1Text } from "@zorvy/ranges";
import { action, observable, service } from "@zorvy/signals";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { findTotals } from "../totals/findTotals.ts";
import { currentAiCells } from "./currentAiCells.ts";
import { t } from "./messages.ts";

/** The suggestion to use the AI, shown when only "=" has been typed into a cell. */
export class AiPromptStore {
  /** The state of the edit in which the user closed the suggestion. It is shown again for the next "=". */
  @observable.ref accessor #closedAt: number | undefined;

  get isOpen(): boolean {
    const { editMode, textInput, currentCell } = formulaBarStore;
    return (
      !!currentAiCells.store?.canAsk &&
      editMode === "textComponent" &&
      textInput === "=" &&
      currentCell[0] === sheetsStore.activeSheetIndex &&
      this.#closedAt !== formulaBarStore.changedAt &&
      !localSession.isGuest
    );
  }

  @action close(): void {
    this.#closedAt = formulaBarStore.changedAt;
    actionTable.count("AIFunctionPromoClose", "Popup");
  }

  /**
   * Inserts the AI formula, with the numbers above or to the left of the cell as an argument. The placeholder request
   * is selected, so typing replaces it.
   */
  complete(source: "Tab" | "Click"): void {
    actionTable.count("AIFunctionInsertPromo", "Popup", { additionalTallyoValue: `Manual${source}` });
    const [sheet, row, column] = formulaBarStore.currentCell;
    const [neighbours] = findTotals(commandManager.model, sheet, [row, column, row, column]);
    const start = `=${localFunctionName(AI_FUNCTION, getLocale())}("`;
    const request = t("request");
    const { argument } = formulaSeparatorsOf(getLocale());
    const end = `"${neighbours ? `${argument}${toA1Text(neighbours.range)}` : ""})`;
    formulaBarStore.setText(FormattedText.of(start + request + end), {
      start: start.length,
      end: start.length + request.length,
    });
  }
}

export const aiPromptStore = service(AiPromptStore);
