import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { gunzipSync } from "node:zlib";
import { replayTrace } from "@zorvy/document-editor/testing";
import { checkEvents } from "./common/checkEvents.ts";

/**
 * Replays the recorded sessions of a folder as events that replicas merge, and those with one author also with the
 * editor's commands: traces FROM [events]
 */
export default async function replayRecordedSessions([from, only]: string[]): Promise<void> {
  if (!from) throw new Error("usage: npm run corpus -- traces FROM [events]");
  for (const name of readdirSync(from).filter((name) => name.endsWith(".json.gz"))) {
    const trace = JSON.parse(gunzipSync(readFileSync(join(from, name))).toString());
    console.log(name);
    await checkEvents(trace);
    if (trace.kind === "concurrent" || only === "events") continue;
    const start = performance.now();
    await replayTrace(trace);
    console.log(`  in the editor: ${((performance.now() - start) / 1000).toFixed(1)} s`);
  }
}
