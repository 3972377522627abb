/** Names an operation and the very request that it carries out. */
export interface OperationReference {
  operationId: string;
  /** SHA-256 of the bytes of the request. */
  requestDigest: string;
}

/** Whether two documents belong to the same operation. */
export function operationBindingMatches(a: OperationReference, b: OperationReference): boolean {
  return a.operationId === b.operationId && a.requestDigest === b.requestDigest;
}
