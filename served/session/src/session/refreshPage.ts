import { logger } from "@zorvy/signals";
import { VError, withTimeout } from "@zorvy/utils";
import { hostFrame } from "../hostFrame/HostFrame.ts";

const HOST_LIMIT = 10_000;

/** Loads the document anew, by the host of the page where there is one. */
export async function refreshPage(): Promise<void> {
  const { api } = hostFrame();
  try {
    if (api) return await withTimeout(api.handlePageRefresh(), HOST_LIMIT, () => new VError("The host doesn't answer"));
  } catch (error) {
    logger.warn("The host doesn't load the page anew", "service", { error });
  }
  // The rights in the address are those from before. Without them the page asks for its place anew.
  const address = new URL(location.href);
  address.searchParams.delete("json");
  location.replace(address);
}
