/** Process identities and secrets, which are removed from reports. They don't help to diagnose a failure. */
const PRIVATE_KEYS = ["startIdentity", "healthNonce"];

/** Splits the end of a log into lines. Drops the first line if it may be incomplete, before decoding the text. */
export function linesOf(bytes: Uint8Array, isTruncated: boolean): string[] {
  const begin = isTruncated ? bytes.indexOf(0x0a) + 1 || bytes.length : 0;
  return Buffer.from(bytes.subarray(begin)).toString().split("\n").filter(Boolean);
}

/** Parses a line as a JSON object, or returns `undefined`. */
export function parseLine(line: string): Record<string, any> | undefined {
  try {
    const value = JSON.parse(line);
    return typeof value === "object" && value !== null ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Returns lines of JSON without private values. Drops other lines, because they can't be checked. */
export function withoutPrivateValues(lines: readonly string[]): Buffer {
  const keep = (key: string, value: unknown) => (PRIVATE_KEYS.includes(key) ? undefined : value);
  return Buffer.from(
    lines
      .flatMap((line) => parseLine(line) ?? [])
      .map((value) => `${JSON.stringify(value, keep)}\n`)
      .join(""),
  );
}
