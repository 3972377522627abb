import type { SaveFilters } from "../ZorvyDialog.ts";

/** How files of one kind are named. */
export interface FileContext extends SaveFilters {
  /** The name of a document that has no file yet. */
  emptyFileName: string;
}
