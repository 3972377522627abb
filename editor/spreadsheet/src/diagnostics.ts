/** The objects that developer tools inspect. Never loaded in a window of a user. */

export { calculationStore } from "./calculation/CalculationStore.ts";
export { clipboardService } from "./clipboard/ClipboardService.ts";
export { scrollStore } from "./grid/ScrollStore.ts";
export { sheetScene } from "./grid/SheetScene.ts";
