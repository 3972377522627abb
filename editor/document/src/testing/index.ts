/** The editor without a window: for tests, benchmarks and scripts. */

export { editAtRandom } from "./editAtRandom.ts";
export { assertSame, openEditor, placesIn, stateOf, TestEditor } from "./openEditor.ts";
export { replayTrace, type Trace } from "./replayTrace.ts";
