/** The editor without a window: for tests and benchmarks. */

export { placesIn } from "../testApi/StoryText.ts";
export { assertSame, openEditor, TestEditor } from "./openEditor.ts";
export { stateOf } from "./stateOf.ts";
