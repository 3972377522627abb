import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import type { FrameTree } from "./FrameTree.ts";

export interface AddressRules {
  /** Whether the page may show this address. */
  isOwn(address: string): boolean;
  /** Whether the page is there, and not just the empty document with which its window begins. */
  hasCome(): boolean;
  /** Asked when the browser is about to close the page. */
  mayClose(): boolean;
}

/** Keeps a page where it is, whatever link, script or dropped file would replace it, and asks before it closes. */
export function keepAtAddress(session: DevtoolsSession, frames: FrameTree, rules: AddressRules): void {
  const { isOwn, hasCome, mayClose } = rules;
  // The browser asks in the same way before it leaves a page for another and before it closes it. But only a page that
  // is left has just been told where it goes.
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
  // From then on every request of the page makes a detour, so its own scripts come first. Nothing leads elsewhere
  // before.
  session.on("Page.loadEventFired", () => {
    if (hasCome()) session.tell("Fetch.enable", { patterns: [{ resourceType: "Document" }] });
  });
}
