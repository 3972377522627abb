import { logger } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { slowOpeningNotice } from "./SlowOpeningNotice.ts";

const REDIRECT_LIMIT = 10_000;

/**
 * Asks the host to open the document in the viewer, because this web page can't show it. Returns whether the host does
 * so.
 */
export async function requestViewerRedirect(reason: string, fields: Readonly<Record<string, unknown>>) {
  slowOpeningNotice.complete(slowOpeningNotice.opening);
  const additional = { ...fields, redirectReason: reason };
  logger.info("The document goes to the viewer", "service", { additional });
  try {
    const { api } = hostFrame();
    if (!api) throw new VError("The page isn't in the frame of a trusted host");
    const late = () => new VError("Pagora redirect request timed out");
    await withTimeout(api.requestPagoraRedirect(reason, fields), REDIRECT_LIMIT, late);
    return true;
  } catch (error) {
    logger.warn("Can't redirect to old Pagora", "service", { error, additional });
    return false;
  }
}
