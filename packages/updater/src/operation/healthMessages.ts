/*
 * Defines the two JSON messages with which a new version and the coordinator settle whether it
 * works, and a reader for each. Both readers check the size first, then UTF-8, JSON and the
 * schema.
 */
import * as v from "valibot";
import { digestSchema, operationIdSchema, versionSchema } from "../values.ts";
import { documentReader } from "./readDocument.ts";
import { processIdentitySchema } from "./SourceApplicationIdentity.ts";

export const MAX_ACKNOWLEDGEMENT_BYTES = 4096;
export const MAX_HEALTH_RESPONSE_BYTES = 1024;

const healthAcknowledgement = v.strictObject({
  schemaVersion: v.literal(1),
  operationId: operationIdSchema,
  healthNonce: digestSchema,
  runningVersion: versionSchema,
  process: processIdentitySchema,
});

/**
 * Unknown keys are refused, so a field added on one side alone makes the other side reject the
 * whole message.
 */
const healthResponse = v.strictObject({
  schemaVersion: v.literal(1),
  status: v.picklist(["ACCEPTED", "REJECTED", "PROGRESS"]),
});

/** The message with which a new version confirms to the coordinator that it works. */
export type HealthAcknowledgement = v.InferOutput<typeof healthAcknowledgement>;
export type HealthResponse = v.InferOutput<typeof healthResponse>;

export const readHealthAcknowledgement = documentReader(healthAcknowledgement, MAX_ACKNOWLEDGEMENT_BYTES);
export const readHealthResponse = documentReader(healthResponse, MAX_HEALTH_RESPONSE_BYTES);
