import * as v from "valibot";
import { count, digest, operationId, version } from "../values.ts";
import { artifactPair } from "./OperationRequest.ts";
import { operationFailure } from "./OperationState.ts";
import { documentReader } from "./readDocument.ts";
import { processIdentity } from "./SourceApplicationIdentity.ts";

export const MAX_RESULT_BYTES = 64 * 1024;

const common = { schemaVersion: v.literal(1), operationId, requestDigest: digest, completedAt: count };

const operationResult = v.variant("status", [
  v.strictObject({
    ...common,
    status: v.literal("COMMITTED"),
    installedVersion: version,
    targetProcess: processIdentity,
  }),
  /** Nothing was changed, and the update may be tried again. */
  v.strictObject({ ...common, status: v.literal("RETRY_READY"), failure: operationFailure }),
  v.strictObject({ ...common, status: v.literal("AUTHORIZATION_CANCELLED"), phase: v.literal("INSTALL") }),
  v.strictObject({
    ...common,
    status: v.literal("ROLLED_BACK"),
    restoredVersion: version,
    rollbackProcess: processIdentity,
    failure: operationFailure,
  }),
  /** No complete version is installed. `recoveryArtifact` is the one that the user can install manually. */
  v.strictObject({
    ...common,
    status: v.literal("REPAIR_REQUIRED"),
    failure: operationFailure,
    recoveryArtifact: artifactPair,
  }),
  v.strictObject({ ...common, status: v.literal("TERMINAL_FAILURE"), failure: operationFailure }),
]);

/** The outcome of an operation, written once by the coordinator. */
export type OperationResult = v.InferOutput<typeof operationResult>;

export const readOperationResult = documentReader(operationResult, MAX_RESULT_BYTES);
