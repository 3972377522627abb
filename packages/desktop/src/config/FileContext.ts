import type { SaveFilters } from "../ZorvyDialog.ts";

/** The names of files of one kind. */
export interface FileContext extends SaveFilters {
  /** The name of a new document without a file. */
  emptyFileName: string;
}
