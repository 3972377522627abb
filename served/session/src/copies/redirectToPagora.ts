import { documentHost } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";
import { hostFrame } from "../hostFrame/HostFrame.ts";

const MAX_SAVING_MS = 10_000;

/**
 * Opens the document in the host's viewer instead of this web page. The viewer shows the server's version, so edits
 * that are being sent get some time to arrive. Edits that the server refuses stay stored in this browser.
 */
export async function redirectToPagora(): Promise<void> {
  await when(() => documentHost.saveState !== "saving", { timeout: MAX_SAVING_MS }).catch(() => {});
  await hostFrame().api?.handleRedirectToPagora();
}
