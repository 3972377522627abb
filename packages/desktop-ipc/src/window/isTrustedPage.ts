import type { FrameHost, PageHost } from "./PageHost.ts";

/**
 * Whether a page shows the address that its window is meant to show; only its query and fragment may differ. Given a
 * frame, also whether that is the page's main frame: what a page embeds is never trusted.
 */
export function isTrustedPage(page: PageHost, address: string | undefined, frame?: FrameHost | null): boolean {
  if (address === undefined || page.isDestroyed()) return false;
  const { mainFrame } = page;
  if (frame !== undefined && frame !== mainFrame) return false;
  if (mainFrame.isDetached() || !URL.canParse(mainFrame.url) || !URL.canParse(address)) return false;
  const shown = new URL(mainFrame.url);
  const expected = new URL(address);
  return shown.protocol === expected.protocol && shown.host === expected.host && shown.pathname === expected.pathname;
}
