/** The entry of the window that shows text documents. It is this small so that the page shows something at once. */
const { startDocumentEditor } = await import("@zorvy/document-editor");
startDocumentEditor(document.getElementById("root")!);

export {};
