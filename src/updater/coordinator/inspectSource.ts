/*
 * Decodes base64url JSON, checks its shape and looks up each reported process ID among the running
 * processes.
 */
import type { SourceApplicationIdentity } from "@zorvy/updater";
import * as v from "valibot";
import { identifyProcess } from "../processes.ts";

const described = v.object({ pid: v.pipe(v.number(), v.integer(), v.minValue(1)) });
const source = v.object({ schemaVersion: v.literal(1), mainProcess: described, relatedProcesses: v.array(described) });

/**
 * Returns the identities of an application's processes. `description` contains the process IDs that the application has
 * reported.
 */
export function inspectSource(description: string): SourceApplicationIdentity {
  // Malformed JSON or a wrong shape throws here, before any process is looked up.
  const { mainProcess, relatedProcesses } = v.parse(
    source,
    JSON.parse(Buffer.from(description, "base64url").toString()),
  );
  const main = identifyProcess(mainProcess.pid);
  if (!main) throw new Error("The application has ended");
  // Related processes that can't be identified are dropped: of three with one gone, two remain. A
  // missing main process has already thrown above.
  return {
    principal: { kind: "posix", uid: process.getuid!() },
    mainProcess: main,
    relatedProcesses: relatedProcesses.flatMap(({ pid }) => identifyProcess(pid) ?? []),
  };
}
