/** The editor without a window: for tests, benchmarks and scripts. */

export { assertSame, openEditor, placesIn, stateOf, TestEditor } from "./openEditor.ts";
