/** For who loads documents in another way. */

export { fileStore } from "../FileStore.ts";
export { editorTextInput } from "../typing/EditorTextInput.ts";
export { documentView } from "./DocumentView.ts";
export { renderDocument } from "./renderDocument.ts";
