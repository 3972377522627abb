import { documentHost } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";
import { hostFrame } from "../hostFrame/HostFrame.ts";

const PATIENCE_MS = 10_000;

/**
 * Leaves this page for the viewer of the page around. That shows what the server has, so what is on its way there gets
 * a moment to arrive. What the server doesn't take stays in this browser.
 */
export async function redirectToPagora(): Promise<void> {
  await when(() => documentHost.saveState !== "saving", { timeout: PATIENCE_MS }).catch(() => {});
  await hostFrame().api?.handleRedirectToPagora();
}
