/** The editor without a window: for tests and benchmarks. */

export { assertSame, openEditor, placesIn, stateOf, TestEditor } from "./openEditor.ts";
