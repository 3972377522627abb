import { logger } from "@zorvy/signals";
import { sleep, VError, withTimeout } from "@zorvy/utils";
import * as v from "valibot";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import type { SavedCopy } from "../hostFrame/HostApi.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";

const LIMIT = 30_000;
const ATTEMPTS = 2;
const PAUSE = 500;
/** Reasons that may no longer apply after a short pause. */
const PASSING_REASONS = ["LOCAL_TIMEOUT", "TIMEOUT", "UNKNOWN"];

const text = v.fallback(v.string(), "");
/**
 * The copy exists even if the host returns no details. Only web addresses are accepted, because others could run a
 * script.
 */
const savedCopy = v.object({ name: text, url: v.fallback(v.pipe(v.string(), v.regex(/^https?:/)), ""), path: text });

/**
 * Asks the host to save the file at `address` as a copy in the user's cloud drive, and to open it in a new tab if
 * `isOpened`. Fails with a `BridgeError` whose type is the host's reason, "LOCAL_TIMEOUT" or "LOCAL_UNKNOWN".
 */
export async function saveToStowly(fileName: string, address: string, isOpened = false): Promise<SavedCopy> {
  const operation = isOpened ? "saveToStowlyAndRedirect" : "saveToStowly";
  for (let attempt = 1; ; attempt++) {
    try {
      const { api } = hostFrame();
      if (!api) throw new VError("Only a host has a cloud drive");
      const saving = isOpened
        ? api.saveToStowlyAndRedirect(fileName, address, true)
        : api.saveToStowly(fileName, address);
      const answer = await withTimeout(saving, LIMIT, () => new BridgeError("LOCAL_TIMEOUT"));
      // A host that has opened the copy may return `undefined`.
      return v.parse(savedCopy, isOpened ? (answer ?? {}) : answer);
    } catch (error) {
      logger.warn(`StowlyService: ${operation} failed`, "service", { error, additional: { attempt } });
      const failure = error instanceof BridgeError ? error : new BridgeError("LOCAL_UNKNOWN");
      if (attempt === ATTEMPTS || !PASSING_REASONS.includes(failure.type)) throw failure;
      await sleep(PAUSE);
    }
  }
}
