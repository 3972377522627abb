/** Details of a failed file operation. Callers may add their own. */
export interface FileErrorContext {
  path?: string;
  /** "read", "stat" and "watch" are read operations, "write" and "move" are write operations. */
  operation?: string;
  metadata?: Record<string, unknown>;
  /** In bytes, like `availableSpace`. */
  requiredSpace?: number;
  availableSpace?: number;
  /** The error code of the system, such as "ENOENT". */
  systemErrorCode?: string;
  [detail: string]: unknown;
}

export function isReadLike(operation: string | undefined): boolean {
  return operation === "read" || operation === "stat" || operation === "watch";
}

export function isWriteLike(operation: string | undefined): boolean {
  return operation === "write" || operation === "move";
}
