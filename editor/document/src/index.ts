export { startDocumentEditor } from "./startDocumentEditor.tsx";
