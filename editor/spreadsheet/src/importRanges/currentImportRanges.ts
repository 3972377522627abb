import { observable, service } from "@zorvy/signals";
import type { ImportRangesStore } from "./ImportRangesStore.ts";

/** The imported ranges of the open workbook; `undefined` without a server. */
export class CurrentImportRanges {
  @observable.ref accessor store: ImportRangesStore | undefined;
}

export const currentImportRanges = service(CurrentImportRanges);
