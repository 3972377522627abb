/** Exports for tests and benchmarks that use the editor without a window. */

export { caretNodesIn } from "../testApi/StoryText.ts";
export { stateOf } from "../testApi/stateOf.ts";
export { assertSame, openEditor, TestEditor } from "./openEditor.ts";
