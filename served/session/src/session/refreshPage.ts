import { logger } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { hostFrame } from "../hostFrame/HostFrame.ts";

const HOST_LIMIT = 10_000;

/** Reloads the document, through the host if there is one. */
export async function refreshPage(): Promise<void> {
  const { api } = hostFrame();
  try {
    if (api) return await withTimeout(api.handlePageRefresh(), HOST_LIMIT, () => new VError("The host doesn't answer"));
  } catch (error) {
    logger.warn("The host doesn't load the page anew", "service", { error });
  }
  // The permissions in the address are outdated. Without them, the web page joins the session again.
  const address = new URL(location.href);
  address.searchParams.delete("json");
  location.replace(address);
}
