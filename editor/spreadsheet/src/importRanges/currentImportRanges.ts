import { observable, service } from "@zorvy/signals";
import type { ImportRangesStore } from "./ImportRangesStore.ts";

/** Who brings ranges of other spreadsheets into the open workbook. Nobody does without a server. */
export class CurrentImportRanges {
  @observable.ref accessor store: ImportRangesStore | undefined;
}

export const currentImportRanges = service(CurrentImportRanges);
