import { documentHost } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";
import { hostFrame } from "../hostFrame/HostFrame.ts";

/** Leaves this page for the viewer of the page around, as soon as nothing of the user's work is on its way to the server. */
export async function redirectToPagora(): Promise<void> {
  await when(() => documentHost.saveState !== "saving");
  await hostFrame().api?.handleRedirectToPagora();
}
