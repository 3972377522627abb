/**
 * Tells one run of a process from another, or is a secret of an installation. Neither helps to understand a failure.
 */
const PRIVATE_KEYS = ["startIdentity", "healthNonce"];

/** The lines of a log's end. The first one may have been cut, and is dropped before the rest is decoded. */
export function linesOf(bytes: Uint8Array, isTruncated: boolean): string[] {
  const begin = isTruncated ? bytes.indexOf(0x0a) + 1 || bytes.length : 0;
  return Buffer.from(bytes.subarray(begin)).toString().split("\n").filter(Boolean);
}

/** A line of JSON as an object, if it is one. */
export function parseLine(line: string): Record<string, any> | undefined {
  try {
    const value = JSON.parse(line);
    return typeof value === "object" && value !== null ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Lines of JSON as a report may have them. What isn't JSON is left out, since nobody can tell what is in it. */
export function withoutPrivateValues(lines: readonly string[]): Buffer {
  const keep = (key: string, value: unknown) => (PRIVATE_KEYS.includes(key) ? undefined : value);
  return Buffer.from(
    lines
      .flatMap((line) => parseLine(line) ?? [])
      .map((value) => `${JSON.stringify(value, keep)}\n`)
      .join(""),
  );
}
