import * as v from "valibot";
import { countSchema, digestSchema, operationIdSchema, versionSchema } from "../values.ts";
import { artifactPairSchema } from "./OperationRequest.ts";
import { operationFailureSchema } from "./OperationState.ts";
import { documentReader } from "./readDocument.ts";
import { processIdentitySchema } from "./SourceApplicationIdentity.ts";

export const MAX_RESULT_BYTES = 64 * 1024;

const common = {
  schemaVersion: v.literal(1),
  operationId: operationIdSchema,
  requestDigest: digestSchema,
  completedAt: countSchema,
};

const operationResult = v.variant("status", [
  v.strictObject({
    ...common,
    status: v.literal("COMMITTED"),
    installedVersion: versionSchema,
    targetProcess: processIdentitySchema,
  }),
  /** Nothing was changed, and the update may be tried again. */
  v.strictObject({ ...common, status: v.literal("RETRY_READY"), failure: operationFailureSchema }),
  v.strictObject({ ...common, status: v.literal("AUTHORIZATION_CANCELLED"), phase: v.literal("INSTALL") }),
  v.strictObject({
    ...common,
    status: v.literal("ROLLED_BACK"),
    restoredVersion: versionSchema,
    rollbackProcess: processIdentitySchema,
    failure: operationFailureSchema,
  }),
  /** No complete version is installed. `recoveryArtifact` is the one that the user can install manually. */
  v.strictObject({
    ...common,
    status: v.literal("REPAIR_REQUIRED"),
    failure: operationFailureSchema,
    recoveryArtifact: artifactPairSchema,
  }),
  v.strictObject({ ...common, status: v.literal("TERMINAL_FAILURE"), failure: operationFailureSchema }),
]);

/** The outcome of an operation, written once by the coordinator. */
export type OperationResult = v.InferOutput<typeof operationResult>;

export const readOperationResult = documentReader(operationResult, MAX_RESULT_BYTES);
