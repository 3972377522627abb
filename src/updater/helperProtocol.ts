/**
 * The messages between the coordinator and the install helper. Each command and each answer is a line of JSON. The
 * helper sends an additional answer first, when it has been authorized.
 */
import type { OperationFailure } from "@zorvy/updater";
import * as v from "valibot";

/** The two releases of an operation: the one to install, and the one to restore if that fails. */
export const RELEASES = ["target", "rollback"] as const;
export type ReleaseRole = (typeof RELEASES)[number];

const release = v.object({ version: v.string(), manifestBytes: v.pipe(v.number(), v.integer(), v.minValue(1)) });

export const helperCommandSchema = v.variant("command", [
  /** Continues with the packages that an earlier helper has received for this operation. */
  v.object({ command: v.literal("resume"), operationId: v.string() }),
  /**
   * Receives the packages of an operation. For each release, the bytes of its manifest and of its package follow. The
   * manifest contains the size of the package.
   */
  v.object({
    command: v.literal("prepare"),
    operationId: v.string(),
    releases: v.object({ target: release, rollback: release }),
  }),
  v.object({ command: v.literal("install"), release: v.picklist(RELEASES) }),
  /** Deletes the packages. */
  v.object({ command: v.literal("finish") }),
]);
export type HelperCommand = v.InferOutput<typeof helperCommandSchema>;

export type HelperAnswer = (
  | { isDone: true }
  | { isDone: false; code: OperationFailure["code"]; diskSpace: OperationFailure["diskSpace"] }
) & {
  /** The output of the system's installer. */
  output?: string;
};
