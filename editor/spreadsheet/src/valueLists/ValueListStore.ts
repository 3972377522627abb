import { appStore, lazyComponent, openHoldingInput } from "@zorvy/editor-shared";
import type { Box } from "@zorvy/graphics";
import { findListButton } from "@zorvy/grid";
import type { Range } from "@zorvy/ranges";
import {
  InstructionContext,
  type ListChoice,
  type ListSource,
  listSourceAt,
  mergeIndexOf,
  type ValidationNode,
  validationAt,
  validationIndexOf,
  writeListChoice,
} from "@zorvy/sheet-operations";
import { computed, observable, service } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { conditionalStylesStore } from "../conditionalFormats/ConditionalStylesStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { TrackedCells } from "../selection/TrackedCells.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

export const ValueList = lazyComponent(() => import("./ValueList.tsx"), "ValueList");

/** The drop-down list of the active cell, whose validation allows only certain values. */
export class ValueListStore {
  @observable.ref accessor #opened: TrackedCells | undefined;
  /** Changes of the validations that the grid shows before they are saved. */
  @observable.ref accessor preview: ((context: InstructionContext) => void) | undefined;

  /** The workbook with the preview applied. */
  @computed get modelWithDraft(): SpreadsheetModel | undefined {
    if (!this.preview) return undefined;
    const context = new InstructionContext(commandManager.model, sheetContext);
    this.preview(context);
    return context.finish()?.model;
  }

  /** The validation of the list, with its view type and colours. */
  get validation(): ValidationNode | undefined {
    return this.source && validationAt(commandManager.model, formulaBarStore.currentCell)?.node;
  }

  /** `undefined` for a cell without a list, and during an edit. */
  @computed get source(): ListSource | undefined {
    if (appStore.isReadonly || formulaBarStore.isEditing || drawingsStore.selectedDrawing || !sheetsStore.worksheet)
      return undefined;
    return listSourceAt(commandManager.model, formulaBarStore.currentCell, sheetContext);
  }

  /**
   * Returns the position of the drop-down button that the grid shows in a cell, in sheet coordinates, or `undefined` if
   * the value needs the space.
   */
  buttonOf(cell: Range): Box | undefined {
    return this.#markerOf(cell)?.listButton;
  }

  /** The drop-down button under the pointer, or its whole chip. */
  @computed.struct get hoveredMarker(): (Box & { readonly isChip: boolean }) | undefined {
    const { hovered, dataX, dataY, isTouch } = pointerStore;
    const { worksheet } = sheetsStore;
    if (!worksheet || !hovered || hovered.row < 0 || hovered.column < 0 || isTouch) return undefined;
    const { row, column } = hovered;
    const { listButton, chip } =
      this.#markerOf(mergeIndexOf(worksheet).at(row, column)?.range ?? [row, column, row, column]) ?? {};
    if (!listButton) return undefined;
    const { x, y, width, height } = chip ?? listButton;
    const isOn = dataX >= x && dataX < x + width && dataY >= y && dataY < y + height;
    return isOn ? { x, y, width, height, isChip: !!chip } : undefined;
  }

  #markerOf(cell: Range): ReturnType<typeof findListButton> {
    const [{ model }, { activeSheetIndex: sheet }, { geometry }] = [commandManager, sheetsStore, gridDataStore];
    if (!validationIndexOf(model.worksheet[sheet]!).intersects(cell)) return undefined;
    return findListButton({ model, sheet, geometry, conditionAt: conditionalStylesStore.shownConditionAt }, cell);
  }

  get isOpen(): boolean {
    const [sheet, row, column] = formulaBarStore.currentCell;
    return this.source !== undefined && `${this.#opened?.path}` === `${[sheet, row, column, row, column]}`;
  }

  open(): Promise<void> {
    return openHoldingInput(ValueList, () => {
      const [, row, column] = formulaBarStore.currentCell;
      // The cell may be scrolled away.
      scrollStore.updateScroll([row, column]);
      this.close();
      this.#opened = new TrackedCells([row, column, row, column]);
    });
  }

  close(): void {
    this.#opened?.stop();
    this.#opened = undefined;
  }

  choose(choice: ListChoice): void {
    const path = formulaBarStore.currentCell;
    const [sheet, row, column] = path;
    this.close();
    changeCells("ChooseFromList", [[sheet, row, column, row, column]], (context) =>
      writeListChoice(context, path, choice),
    );
  }
}

export const valueListStore = service(ValueListStore);
