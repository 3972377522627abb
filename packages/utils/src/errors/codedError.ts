/** Whether a value is an error with a `code`, like file and network errors of Node.js. */
export function isCodedError(value: unknown): value is Error & { code: unknown } {
  return value instanceof Error && "code" in value;
}

/** Whether a value is a system error with this code, such as "ENOENT". */
export function hasErrorCode(value: unknown, code: string): boolean {
  return isCodedError(value) && value.code === code;
}
