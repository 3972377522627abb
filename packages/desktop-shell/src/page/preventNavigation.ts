import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import type { FrameTree } from "./FrameTree.ts";

export interface AddressRules {
  /** Whether the page may load this address. */
  isOwn(address: string): boolean;
  /** Whether the page has loaded, and isn't just the empty document that its window starts with. */
  hasCome(): boolean;
  /** Called when the browser is about to close the page. */
  mayClose(): boolean;
}

/** Prevents a page from being replaced by any link, script or dropped file, and asks before it closes. */
export function preventNavigation(session: DevtoolsSession, frames: FrameTree, rules: AddressRules): void {
  const { isOwn, hasCome, mayClose } = rules;
  // The browser shows the same dialog before it replaces a page and before it closes it. Only a page that is being
  // replaced has just reported a destination.
  let destination: string | undefined;
  const stay = () => (destination = undefined);
  session.on("Page.frameRequestedNavigation", ({ frameId, url, disposition }) => {
    if (frames.isMainFrame(frameId) && disposition === "currentTab") destination = url;
  });
  session.on("Page.frameStartedNavigating", ({ frameId, url, navigationType }) => {
    if (frames.isMainFrame(frameId) && !/sameDocument/i.test(navigationType)) destination = url;
  });
  session.on("Page.frameClearedScheduledNavigation", stay);
  session.on("Page.frameStoppedLoading", stay);
  session.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type !== "beforeunload") return;
    const accept = destination === undefined ? mayClose() : isOwn(destination);
    stay();
    session.tell("Page.handleJavaScriptDialog", { accept });
  });
  session.on("Fetch.requestPaused", ({ requestId, request, frameId }) => {
    if (!frames.isMainFrame(frameId) || isOwn(request.url)) session.tell("Fetch.continueRequest", { requestId });
    else session.tell("Fetch.failRequest", { requestId, errorReason: "Aborted" });
  });
  // Interception delays every request of the page, so it starts only after the page's own scripts have loaded. They
  // can't navigate before that.
  session.on("Page.loadEventFired", () => {
    if (hasCome()) session.tell("Fetch.enable", { patterns: [{ resourceType: "Document" }] });
  });
}
