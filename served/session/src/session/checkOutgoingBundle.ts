import type { SessionStore, UpdatePayload } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { walkStrings } from "@zorvy/utils";

/** Characters that XML can't contain: control characters, lone surrogates and two noncharacters. */
const NO_XML = "\\0-\\x08\\x0B\\x0C\\x0E-\\x1F\\uD800-\\uDFFF\\uFFFE\\uFFFF";
/**
 * Also rejected in text documents, where these control characters would be invisible. Cells of a workbook may contain
 * them.
 */
const MORE_CONTROLS = "\\x7F-\\x9F";

const xmlPlusControl = new RegExp(`[${NO_XML}]`, "u");
const xmlMinusControl = new RegExp(`[${NO_XML}${MORE_CONTROLS}]`, "u");

/** The sessions with a logged error. Otherwise a single invalid string would fill the log. */
const reported = new Set<string | undefined>();

/** Logs an error if a bundle contains a character that the document's file can't contain. The bundle is sent anyway. */
export function checkOutgoingBundle({ bundle, bundleId }: UpdatePayload, session: SessionStore): void {
  const { resourceType, sessionId } = session;
  const isText = resourceType === "DOCUMENT" || resourceType === "PRESENTATION";
  const unsafe = isText ? xmlMinusControl : xmlPlusControl;
  walkStrings(bundle, (text, _, path) => {
    if (!unsafe.test(text)) return true;
    const isDebugging = new URLSearchParams(location.search).get("debug") === "true";
    if (isDebugging || !reported.has(sessionId)) {
      reported.add(sessionId);
      const source = bundleId === undefined ? "sendBundleNC" : "sendBundle";
      const additional = { source, path: formatBundlePath(path), sessionId, bundleId };
      logger.error("Unsafe characters in outgoing bundle", "command", { additional });
    }
    return false;
  });
}

/** Formats the path to a string within a bundle. Keys that may be text of the user are left out of the log. */
export function formatBundlePath(path: readonly string[]): string {
  const steps = path.map((key) => (/^\d+$/.test(key) ? `[${key}]` : /^[\w$]{1,64}$/.test(key) ? `.${key}` : ".<key>"));
  return steps.join("");
}
