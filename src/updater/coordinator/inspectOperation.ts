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

/** Returns whether an operation has ended, is running, or can be continued by a coordinator. */
export async function inspectOperation(
  userDataPath: string,
  operation: OperationReference,
): Promise<CoordinatorInspection> {
  const isAlive = await isCoordinatorAlive(userDataPath, operation.operationId);
  // This comes last, because the coordinator may have ended in the meantime.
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
