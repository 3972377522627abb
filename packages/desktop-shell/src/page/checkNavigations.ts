import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import type { FrameTree } from "./FrameTree.ts";

export interface NavigationDestination {
  url: string;
  isMainFrame: boolean;
}

export interface NavigationRules {
  mayNavigate(destination: NavigationDestination): boolean;
  /** Called when a server redirects the page. */
  mayRedirect(destination: NavigationDestination): boolean;
  /** Called when the main frame is about to show a response with this status. */
  onAnswer(httpStatus: number): void;
  /** Called when a download was refused. */
  onDownload(): void;
}

/** Headers that are added to those of a website: its pages can't open windows, download files or access devices. */
const RULES = [
  { name: "Content-Security-Policy", value: "sandbox allow-scripts allow-same-origin allow-forms allow-modals" },
  {
    name: "Permissions-Policy",
    value: ["camera", "microphone", "geolocation", "display-capture", "clipboard-read", "local-fonts", "midi", "usb"]
      .map((feature) => `${feature}=()`)
      .join(", "),
  },
];

/** Checks every document that a web page is about to load, before its address is requested. */
export function checkNavigations(session: DevtoolsSession, frames: FrameTree, judge: NavigationRules): void {
  session.on("Page.frameRequestedNavigation", ({ frameId, url }) => {
    // Other addresses can't lead to documents. The sandbox in `RULES` keeps the browser from passing them on to other
    // programs.
    if (!/^(https?|about|data|blob):/.test(url)) judge.mayNavigate({ url, isMainFrame: frames.isMainFrame(frameId) });
  });
  session.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type === "beforeunload") session.tell("Page.handleJavaScriptDialog", { accept: true });
  });
  session.on("Fetch.requestPaused", (event) => {
    const { requestId, request, frameId, responseStatusCode: status, responseHeaders = [] } = event;
    const isMainFrame = frames.isMainFrame(frameId);
    const refuse = () => session.tell("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    if (event.responseErrorReason) {
      session.tell("Fetch.continueResponse", { requestId });
    } else if (status === undefined) {
      // The target of a redirect was checked when the server responded with it.
      const isAllowed = event.redirectedRequestId || judge.mayNavigate({ url: request.url, isMainFrame });
      if (isAllowed) session.tell("Fetch.continueRequest", { requestId });
      else refuse();
    } else {
      const location = responseHeaders.find(({ name }) => name.toLowerCase() === "location")?.value;
      if (status >= 300 && status < 400 && location) {
        const { href: url } = new URL(location, request.url);
        if (judge.mayRedirect({ url, isMainFrame })) session.tell("Fetch.continueResponse", { requestId });
        else refuse();
        return;
      }
      const disposition = responseHeaders.find(({ name }) => name.toLowerCase() === "content-disposition")?.value;
      if (disposition?.trimStart().toLowerCase().startsWith("attachment")) {
        judge.onDownload();
        refuse();
        return;
      }
      if (isMainFrame) judge.onAnswer(status);
      const headers = [...responseHeaders, ...RULES];
      session.tell("Fetch.continueResponse", { requestId, responseCode: status, responseHeaders: headers });
    }
  });
  const stages = ["Request", "Response"] as const;
  session.tell("Fetch.enable", {
    patterns: stages.map((requestStage) => ({ resourceType: "Document" as const, requestStage })),
  });
}
