/** The editor without a window: for tests and benchmarks. */

export { placesIn } from "../testApi/StoryText.ts";
export { assertSame, openEditor, stateOf, TestEditor } from "./openEditor.ts";
