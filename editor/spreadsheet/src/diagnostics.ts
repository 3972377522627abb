/** For the tools of developers, which look at everything. No window of a user loads it. */

export { calculationStore } from "./calculation/CalculationStore.ts";
export { clipboardService } from "./clipboard/ClipboardService.ts";
export { scrollStore } from "./grid/ScrollStore.ts";
export { sheetScene } from "./grid/SheetScene.ts";
