import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { gunzipSync } from "node:zlib";
import { replayTrace } from "@zorvy/document-editor/testing";

/** Types the recorded sessions of a folder through the editor's commands, those of one author: traces FROM. */
export default async function traces([from]: string[]): Promise<void> {
  if (!from) throw new Error("usage: npm run corpus -- traces FROM");
  for (const name of readdirSync(from).filter((name) => name.endsWith(".json.gz"))) {
    const trace = JSON.parse(gunzipSync(readFileSync(join(from, name))).toString());
    if (trace.kind === "concurrent") continue;
    const start = performance.now();
    await replayTrace(trace);
    console.log(`${((performance.now() - start) / 1000).toFixed(1).padStart(6)} s  ${name}`);
  }
}
