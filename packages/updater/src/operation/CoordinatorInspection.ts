import * as v from "valibot";
import { digestSchema } from "../values.ts";
import { MAX_STATE_BYTES, operationStateSchema } from "./OperationState.ts";
import { documentReader } from "./readDocument.ts";

const coordinatorInspection = v.variant("status", [
  v.strictObject({
    status: v.picklist(["LIVE", "RESUMABLE"]),
    coordinatorSha256: digestSchema,
    state: operationStateSchema,
  }),
  v.strictObject({ status: v.literal("COMPLETED") }),
]);

/** Whether a coordinator is working on an operation, the operation can be resumed, or it has a result. */
export type CoordinatorInspection = v.InferOutput<typeof coordinatorInspection>;

export const MAX_INSPECTION_BYTES = MAX_STATE_BYTES + 1024;

/** Reads the coordinator's response to "inspect-operation". */
export const readCoordinatorInspection = documentReader(coordinatorInspection, MAX_INSPECTION_BYTES);
