import type { LogLine } from "@zorvy/desktop-ipc";
import type { CapturedLog, CapturedLogEntry } from "@zorvy/desktop-ipc/devtools";
import { boundedJson } from "@zorvy/utils";

const MAX_ENTRIES = 500;
const MAX_BYTES = 3900;

/** Keeps the latest log lines for the developer tools. */
export class DevtoolsLogCapture {
  /** Recording starts before the settings are loaded, so that the first lines aren't lost. */
  #isRecording = true;
  #isConfigured = false;
  #entries: CapturedLogEntry[] = [];
  #sequence = 0;
  #clearedAt = 0;
  #generation = 0;

  setRecording(isRecording: boolean): void {
    if (!this.#isConfigured && !isRecording) this.clear();
    this.#isConfigured = true;
    this.#isRecording = isRecording;
  }

  clear(): void {
    this.#entries = [];
    this.#clearedAt = this.#sequence;
    this.#generation++;
  }

  readonly capture = ({ level, text, record: { process, ...record } = {} }: LogLine): void => {
    if (!this.#isRecording) return;
    const details = toText(record);
    this.#entries.push({
      sequence: ++this.#sequence,
      timestamp: new Date().toISOString(),
      level,
      source: process === "renderer" ? process : "main",
      text: cutText(details ? `${text} ${details}` : text),
    });
    if (this.#entries.length > MAX_ENTRIES) this.#entries.shift();
  };

  /** Returns the lines after the sequence number `after`. */
  read(after: number): CapturedLog {
    const log = { generation: this.#generation, cursor: this.#sequence };
    if (!this.#isConfigured) return { ...log, dropped: 0, entries: [] };
    const first = this.#entries[0]?.sequence ?? this.#sequence + 1;
    const dropped = Math.max(0, first - Math.max(after, this.#clearedAt) - 1);
    return { ...log, dropped, entries: this.#entries.filter(({ sequence }) => sequence > after) };
  }
}

/** A record that can't be serialised must not make logging fail. */
function toText(record: object): string {
  try {
    const told = Object.entries(record).filter(([, value]) => value !== undefined);
    return told.length ? JSON.stringify(boundedJson(Object.fromEntries(told))) : "";
  } catch {
    return "[unavailable log data]";
  }
}

/** Returns the longest beginning of `text` that is within the limit when encoded as JSON. */
function cutText(text: string): string {
  const fits = (length: number) => Buffer.byteLength(JSON.stringify(text.slice(0, length))) <= MAX_BYTES;
  let [most, tooMany] = [0, Math.min(text.length, MAX_BYTES) + 1];
  if (fits(tooMany - 1)) most = tooMany - 1;
  while (tooMany - most > 1) {
    const middle = (most + tooMany) >> 1;
    if (fits(middle)) most = middle;
    else tooMany = middle;
  }
  // Drops half a surrogate pair at the end.
  return text.slice(0, most).replace(/[\uD800-\uDBFF]$/, "");
}
