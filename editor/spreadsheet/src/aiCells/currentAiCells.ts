import { observable, service } from "@zorvy/signals";
import type { AiCellsStore } from "./AiCellsStore.ts";

/** Who answers the formulas of the open workbook that ask the AI. Nobody does without a server. */
export class CurrentAiCells {
  @observable.ref accessor store: AiCellsStore | undefined;
}

export const currentAiCells = service(CurrentAiCells);
