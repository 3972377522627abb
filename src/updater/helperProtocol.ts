/**
 * What the coordinator and the install helper say to each other. Each command and each answer is a line of JSON, and
 * one answer more comes first, once the helper has been allowed to run.
 */
import type { OperationFailure } from "@zorvy/updater";
import * as v from "valibot";

/** The two releases of an operation: the one to install, and the one to go back to. */
export const RELEASES = ["target", "rollback"] as const;
export type ReleaseRole = (typeof RELEASES)[number];

const release = v.object({ version: v.string(), manifestBytes: v.pipe(v.number(), v.integer(), v.minValue(1)) });

export const helperCommand = v.variant("command", [
  /** Goes on with the packages that an earlier helper has taken for this operation. */
  v.object({ command: v.literal("resume"), operationId: v.string() }),
  /**
   * Takes the packages of an operation. For each release there follow the bytes of its manifest and those of its
   * package, whose number stands in the manifest.
   */
  v.object({
    command: v.literal("prepare"),
    operationId: v.string(),
    releases: v.object({ target: release, rollback: release }),
  }),
  v.object({ command: v.literal("install"), release: v.picklist(RELEASES) }),
  /** Forgets the packages. */
  v.object({ command: v.literal("finish") }),
]);
export type HelperCommand = v.InferOutput<typeof helperCommand>;

export type HelperAnswer = (
  | { isDone: true }
  | { isDone: false; code: OperationFailure["code"]; diskSpace: OperationFailure["diskSpace"] }
) & {
  /** What the system's installer has printed. */
  output?: string;
};
