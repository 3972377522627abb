import { observable, service } from "@zorvy/signals";
import type { AiCellsStore } from "./AiCellsStore.ts";

/** The AI formulas of the open workbook; `undefined` without a server. */
export class CurrentAiCells {
  @observable.ref accessor store: AiCellsStore | undefined;
}

export const currentAiCells = service(CurrentAiCells);
