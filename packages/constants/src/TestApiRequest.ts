/** The messages by which a test works with the page of an editor. */
export enum TestApiRequest {
  DocumentSelect = "document-select",
  DocumentSelectLastParagraph = "document-select-last-paragraph",
  DocumentSetXY = "document-set-xy",
  DocumentGetSelect = "document-get-select",
  /** Scrolls to a place in the text, and answers where it is in the window. */
  DocumentFindText = "document-find-text",
  /** Answers all that the document says, with the ids of its nodes. */
  DocumentDescribe = "document-describe",
  /** Switches all the others on. */
  InitDebugService = "init-debug-service",
  /** Answers the names of all actions that a menu or a key can run now. */
  ListActions = "list-actions",
  /** Runs an action by its name, as its key does, and answers when what that opens is there. */
  RunAction = "run-action",
  FindNodeById = "canvas-debug-find-node-by-id",
  FindNodesByExtraData = "canvas-debug-find-nodes-by-extra-data",
  /** The answer to `DocumentGetDrawings`. */
  DocumentSendDrawings = "document-send-drawings",
  DocumentGetDrawings = "document-get-drawings",
  /** Calls a method of a workbook's command manager. */
  WorkbookCommand = "workbook-command",
  WorkbookGetCell = "workbook-get-cell",
  /** Answers where a cell of the active sheet is in the window, and what it shows. */
  WorkbookFindCell = "workbook-find-cell",
  /** Answers a number for each part of the workbook, which is another one when the part says something else. */
  WorkbookDescribe = "workbook-describe",
  /** Says which other users have the workbook open, and what they select. */
  WorkbookSetCollaborators = "workbook-set-collaborators",
}
