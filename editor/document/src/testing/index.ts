/** The editor without a window: for tests and benchmarks. */

export { placesIn } from "../testApi/StoryText.ts";
export { stateOf } from "../testApi/stateOf.ts";
export { assertSame, openEditor, TestEditor } from "./openEditor.ts";
