/** What was being done when a file operation failed. Callers may add details of their own. */
export interface FileErrorContext {
  path?: string;
  /** "read", "stat" and "watch" count as reading, "write" and "move" as writing. */
  operation?: string;
  metadata?: Record<string, unknown>;
  /** In bytes, as the available space is. */
  requiredSpace?: number;
  availableSpace?: number;
  /** The system's own code, such as "ENOENT". */
  systemErrorCode?: string;
  [detail: string]: unknown;
}

export function isReadLike(operation: string | undefined): boolean {
  return operation === "read" || operation === "stat" || operation === "watch";
}

export function isWriteLike(operation: string | undefined): boolean {
  return operation === "write" || operation === "move";
}
