/** Whether a value is an error with a `code`, as the system's file and network errors have. */
export function isCodedError(value: unknown): value is Error & { code: unknown } {
  return value instanceof Error && "code" in value;
}

/** Whether a value is a system error with exactly this code, such as "ENOENT". */
export function hasErrorCode(value: unknown, code: string): boolean {
  return isCodedError(value) && value.code === code;
}
