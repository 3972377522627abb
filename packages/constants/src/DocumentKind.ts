/** The kinds of documents. The values are sent between processes. */
export enum DocumentKind {
  DOC = 0,
  XLS = 1,
}
