import {
  type CoordinatorInspection,
  initialOperationState,
  isCoordinatorAlive,
  type OperationReference,
  operationPaths,
  readCoordinatorResult,
  readOperationRequestFile,
} from "@zorvy/updater";
import { unwrap } from "@zorvy/utils";
import { readLastState } from "./Journal.ts";

/** Tells whether an operation has ended, is being worked on, or waits for a coordinator to go on with it. */
export async function inspectOperation(
  userDataPath: string,
  operation: OperationReference,
): Promise<CoordinatorInspection> {
  const isAlive = await isCoordinatorAlive(userDataPath, operation.operationId);
  // Looked for last: a coordinator may have ended since.
  const result = await readCoordinatorResult({ userDataPath, operation });
  if (result.ok && result.payload) return { status: "COMPLETED" };
  const { request } = unwrap(await readOperationRequestFile({ userDataPath, operation }), (error) => error);
  return {
    status: isAlive ? "LIVE" : "RESUMABLE",
    coordinatorSha256: request.coordinatorSha256,
    state:
      (await readLastState(operationPaths(userDataPath, operation.operationId), operation)) ??
      initialOperationState(operation, request.createdAt),
  };
}
