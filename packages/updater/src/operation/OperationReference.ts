/** Identifies an operation and its exact request. */
export interface OperationReference {
  operationId: string;
  /** SHA-256 of the request file. */
  requestDigest: string;
}

/** Whether two documents belong to the same operation. */
export function operationBindingMatches(a: OperationReference, b: OperationReference): boolean {
  return a.operationId === b.operationId && a.requestDigest === b.requestDigest;
}
