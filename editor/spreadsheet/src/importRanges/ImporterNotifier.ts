/** Notifies workbooks that import ranges of this workbook about its changes. */
export interface ImporterNotifier {
  /** Updates the list of imported ranges. */
  refresh(): Promise<void>;
  /** Called when the workbook has changed: by an edit, or by the results of a calculation. */
  follow(isEdit: boolean): void;
  /**
   * Called before imported data changes the workbook. `recursionIndex` is the number of workbooks that the data has
   * passed through.
   */
  followImport(recursionIndex: number): void;
  destroy(): void;
}
