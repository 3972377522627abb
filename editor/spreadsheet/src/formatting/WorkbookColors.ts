/*
 * Feeds the colours that a workbook already uses to the shared custom colour store. A reaction
 * watches the style sheet and the tab colours of the model; its effect collects the colours afresh
 * and adds them.
 */
import { customColorStore } from "@zorvy/design-system/core";
import { hexOfColor } from "@zorvy/sheet-operations";
import { Initable, reaction, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";

/** Adds the colours of the workbook's fonts, fills and tabs to the colour pickers. */
export class WorkbookColors extends Initable {
  override init(): void {
    super.init();
    reaction(
      () => {
        // The returned list is only a trigger, since the effect ignores it and reads the model
        // again.
        const { styleSheet, worksheet } = commandManager.model;
        return [styleSheet, ...worksheet.map((sheet) => sheet?.sheetPr?.tabColor)];
      },
      () => customColorStore.addColors(this.#colors()),
      { fireImmediately: true },
    );
  }

  #colors(): string[] {
    const { model } = commandManager;
    const { fonts, fills } = model.styleSheet;
    const used = [
      ...model.worksheet.map((sheet) => sheet?.sheetPr?.tabColor),
      ...fills.fill.map(({ patternFill }) => patternFill?.fgColor),
      ...fonts.font.map(({ color }) => color),
    ];
    // A missing colour, or one without a hex value, becomes an empty array, which flatMap drops.
    return used.flatMap((color) => (color && hexOfColor(model, color)) || []).map((hex) => `#${hex}`);
  }
}

export const workbookColors = service(WorkbookColors);
