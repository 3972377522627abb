export { startDocumentEditor, useDesktopApplication } from "./startDocumentEditor.tsx";
