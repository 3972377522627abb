/** Sees to it that those who import ranges of this workbook hear of its edits. */
export interface ImportersNews {
  /** Asks who imports from here. */
  refresh(): Promise<void>;
  /** The workbook has changed: by an edit, or by the results of one. */
  follow(isEdit: boolean): void;
  /** Imported data are about to change it, which have come over so many other spreadsheets. */
  followImport(recursionIndex: number): void;
  destroy(): void;
}
