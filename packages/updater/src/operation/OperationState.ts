/*
 * Describes the state document that records how far an operation has come, including its failure,
 * and supplies the first such state. The phase and failure lists feed both the runtime schemas and
 * the derived types, so a new value is added in one place. `operationFailureSchema` is shared with
 * the results, and `operationStateSchema` is embedded in the coordinator's inspection response.
 */
import * as v from "valibot";
import { countSchema, digestSchema, operationIdSchema, positiveCountSchema } from "../values.ts";
import type { OperationReference } from "./OperationReference.ts";
import { documentReader } from "./readDocument.ts";
import { processIdentitySchema } from "./SourceApplicationIdentity.ts";

/**
 * The size limit for inspections is computed from this one, because an inspection can contain a
 * whole state.
 */
export const MAX_STATE_BYTES = 64 * 1024;

/**
 * The last six phases have the same names as the `status` values of an operation's result.
 */
const PHASES = [
  "PREPARE_TO_QUIT",
  "WAIT_FOR_PROCESS_EXIT",
  "INSTALL",
  "RECONCILE_INSTALL",
  "VERIFY_INSTALLED_VERSION",
  "LAUNCH",
  "HEALTH_CHECK",
  "COMMIT",
  "ROLLBACK",
  "RECONCILE_ROLLBACK",
  "VERIFY_ROLLBACK",
  "LAUNCH_LKG",
  "RESTART_REQUIRED",
  "ROLLBACK_RESTART_REQUIRED",
  "COMMITTED",
  "RETRY_READY",
  "AUTHORIZATION_CANCELLED",
  "ROLLED_BACK",
  "REPAIR_REQUIRED",
  "TERMINAL_FAILURE",
] as const;

/**
 * A full disk is missing here on purpose of the schema below: listed here,
 * "INSUFFICIENT_DISK_SPACE" would also be accepted without its numbers.
 */
const FAILURE_CODES = [
  "INVALID_REQUEST",
  "INVALID_STATE",
  "REQUEST_SUBSTITUTION",
  "OPERATION_REPLAY",
  "OPERATION_LOCKED",
  "UNSUPPORTED_PLATFORM",
  "UNSUPPORTED_ARCHITECTURE",
  "UNSUPPORTED_INSTALLATION",
  "BOOTSTRAP_REQUIRED",
  "AUTHORIZATION_REQUIRED",
  "COORDINATOR_INTEGRITY_FAILURE",
  "PROCESS_EXIT_TIMEOUT",
  "PROCESS_IDENTITY_MISMATCH",
  "HELPER_UNAVAILABLE",
  "HELPER_AUTHENTICATION_FAILED",
  "HELPER_PROTOCOL_FAILURE",
  "HELPER_FAILURE",
  "MANIFEST_VERIFICATION_FAILED",
  "ARTIFACT_VERIFICATION_FAILED",
  "INSTALLER_START_FAILED",
  "INSTALLER_FAILED",
  "INSTALLED_VERSION_MISMATCH",
  "APPLICATION_LAUNCH_FAILED",
  "HEALTH_CHECK_FAILED",
  "ROLLBACK_INSTALLER_FAILED",
  "ROLLBACK_VERSION_MISMATCH",
  "ROLLBACK_LAUNCH_FAILED",
  "INTERNAL_FAILURE",
] as const;

const phase = v.picklist(PHASES);
/**
 * Installing and rolling back are each recorded at most once per operation.
 */
const attempts = v.picklist([0, 1]);

/**
 * `diskSpace` must be present in both variants, as null or with numbers. If 10 bytes are
 * available, 11 required bytes are accepted, but 10 are rejected because they would have fitted.
 */
export const operationFailureSchema = v.variant("code", [
  v.strictObject({ code: v.picklist(FAILURE_CODES), phase, diskSpace: v.null() }),
  v.strictObject({
    code: v.literal("INSUFFICIENT_DISK_SPACE"),
    phase,
    diskSpace: v.pipe(
      v.strictObject({
        volume: v.picklist(["cache", "staging", "destination"]),
        requiredBytes: positiveCountSchema,
        availableBytes: countSchema,
      }),
      v.check(({ requiredBytes, availableBytes }) => requiredBytes > availableBytes, "There is space enough"),
    ),
  }),
]);

/**
 * The attempts can be 0 and 0, 1 and 0, or 1 and 1. A rollback count of 1 with an install count of
 * 0 is rejected.
 */
export const operationStateSchema = v.pipe(
  v.strictObject({
    schemaVersion: v.literal(1),
    operationId: operationIdSchema,
    requestDigest: digestSchema,
    /** Incremented with each state that is written. */
    sequence: countSchema,
    phase,
    installAttempts: attempts,
    rollbackAttempts: attempts,
    /** The process of the new version, once it was started. */
    targetProcess: v.nullable(processIdentitySchema),
    /** The process of the old version, once it was started again. */
    rollbackProcess: v.nullable(processIdentitySchema),
    failure: v.nullable(operationFailureSchema),
    updatedAt: countSchema,
  }),
  v.check((state) => state.rollbackAttempts <= state.installAttempts, "Rolled back without an installation"),
);

export type OperationPhase = (typeof PHASES)[number];
/**
 * Taken from the union rather than from `FAILURE_CODES`, so that it includes the disk space code.
 */
export type OperationFailureCode = OperationFailure["code"];
export type OperationFailure = v.InferOutput<typeof operationFailureSchema>;
/** The progress of an operation. */
export type OperationState = v.InferOutput<typeof operationStateSchema>;

export const readOperationState = documentReader(operationStateSchema, MAX_STATE_BYTES);

/** Returns the first state of an operation, which the application writes. */
export function initialOperationState(
  { operationId, requestDigest }: OperationReference,
  createdAt: number,
): OperationState {
  // The empty members are null rather than left out, because the strict schema requires their
  // keys.
  return {
    schemaVersion: 1,
    operationId,
    requestDigest,
    sequence: 0,
    phase: "PREPARE_TO_QUIT",
    installAttempts: 0,
    rollbackAttempts: 0,
    targetProcess: null,
    rollbackProcess: null,
    failure: null,
    updatedAt: createdAt,
  };
}
