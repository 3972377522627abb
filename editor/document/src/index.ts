export { restartDocumentEditor, startDocumentEditor, useDesktopApplication } from "./startDocumentEditor.tsx";
