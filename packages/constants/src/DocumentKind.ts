/** What a file is edited as. The values travel between processes. */
export enum DocumentKind {
  /** A text document. */
  DOC = 0,
  /** A spreadsheet. */
  XLS = 1,
}
