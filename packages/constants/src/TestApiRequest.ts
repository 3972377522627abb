/** The messages with which tests control an editor's renderer. */
export enum TestApiRequest {
  DocumentSelect = "document-select",
  DocumentSelectLastParagraph = "document-select-last-paragraph",
  DocumentSetXY = "document-set-xy",
  DocumentGetSelect = "document-get-select",
  /** Scrolls to a position in the text, and responds with its coordinates in the window. */
  DocumentFindText = "document-find-text",
  /** Responds with the text of the document and the ids of its nodes. */
  DocumentDescribe = "document-describe",
  /** Enables all other requests. */
  InitDebugService = "init-debug-service",
  /** Responds with the names of all actions that a menu or a key can run now. */
  ListActions = "list-actions",
  /** Runs an action by its name, as its key does, and responds when whatever it opens is visible. */
  RunAction = "run-action",
  FindNodeById = "canvas-debug-find-node-by-id",
  FindNodesByExtraData = "canvas-debug-find-nodes-by-extra-data",
  /** The response to `DocumentGetDrawings`. */
  DocumentSendDrawings = "document-send-drawings",
  DocumentGetDrawings = "document-get-drawings",
  /** Calls a method of a workbook's command manager. */
  WorkbookCommand = "workbook-command",
  WorkbookGetCell = "workbook-get-cell",
  /** Responds with the coordinates of a cell of the active sheet in the window, and its displayed text. */
  WorkbookFindCell = "workbook-find-cell",
  /** Responds with a hash of each part of the workbook, so that tests can compare two copies. */
  WorkbookDescribe = "workbook-describe",
  /** Sets the other users who have the workbook open, and their selections. */
  WorkbookSetCollaborators = "workbook-set-collaborators",
}
