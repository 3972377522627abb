/*
 * Supplies the sheet scene with a coloured frame for the range that each AI formula on the active
 * sheet has filled. The scene gets a function rather than a list, so the frames follow the switch,
 * the model and the active sheet whenever it is called.
 */
import { AI_FUNCTION } from "@zorvy/formulas";
import { type FramedRange, referenceColors } from "@zorvy/grid";
import { rangeOf } from "@zorvy/ranges";
import { action, Initable, observable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { cellsCallingFunction } from "../outside/CalculatedWorkbook.ts";
import { rangeFilledBy } from "../outside/rangeFilledBy.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** Frames the cells that AI formulas have filled, while the user has this turned on. */
export class AiHighlight extends Initable {
  @observable.ref accessor isOn = false;

  override init(): void {
    super.init();
    // What addFrames returns is handed to onDestroy, which ties the registration to the life of
    // this service.
    this.onDestroy(sheetScene.addFrames(() => this.framed));
  }

  get framed(): readonly FramedRange[] {
    // While the switch is off, the workbook isn't searched at all.
    const cells = this.isOn
      ? cellsCallingFunction(commandManager.model, AI_FUNCTION, sheetsStore.activeSheetIndex)
      : [];
    return cells.map((cell) => ({ range: rangeOf(rangeFilledBy(cell)), color: referenceColors[1] }));
  }

  @action toggle(): void {
    this.isOn = !this.isOn;
  }
}

export const aiHighlight = service(AiHighlight);
