import type { SessionStore, UpdatePayload } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { walkStrings } from "@zorvy/utils";

/** What XML can't hold: control characters, halves of characters, and two codes that are none. */
const NO_XML = "\\0-\\x08\\x0B\\x0C\\x0E-\\x1F\\uD800-\\uDFFF\\uFFFE\\uFFFF";
/** Texts of a document are shown as they are, and these show nothing. Cells of a workbook keep them. */
const MORE_CONTROLS = "\\x7F-\\x9F";

const xmlPlusControl = new RegExp(`[${NO_XML}]`, "u");
const xmlMinusControl = new RegExp(`[${NO_XML}${MORE_CONTROLS}]`, "u");

/** The sessions of which the log has heard. One faulty text would otherwise fill it. */
const reported = new Set<string | undefined>();

/** Tells the log of a text that the document's file can't hold. The bundle is sent all the same. */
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

/** The way to a text within a bundle. What the user may have written stays out of the log. */
export function formatBundlePath(path: readonly string[]): string {
  const steps = path.map((key) => (/^\d+$/.test(key) ? `[${key}]` : /^[\w$]{1,64}$/.test(key) ? `.${key}` : ".<key>"));
  return steps.join("");
}
