/*
 * Shows the web page named by the "page" query parameter in an iframe and answers its calls. Each
 * listed operation becomes a POST to `/host/<name>` with the arguments as JSON, and the reply's
 * `answer` or `failure` goes back to the frame.
 */
import { expose, wrap } from "comlink";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import { createWindowEndpoint } from "../hostFrame/createWindowEndpoint.ts";
import type { FrameApi, HostApi } from "../hostFrame/HostApi.ts";

/** The script of the host page that embeds a web page. `TestHost` handles all of its calls. */
const OPERATIONS: readonly (keyof HostApi)[] = [
  "notifyReady",
  "handleOnboardingClose",
  "handleOnboardingReset",
  "preventWindowClose",
  "handleShare",
  "requestChangeMode",
  "postChangeMode",
  "handleRename",
  "handleRedirectToPagora",
  "requestPagoraRedirect",
  "saveToStowly",
  "saveToStowlyAndRedirect",
  "switch",
  "getPgrToken",
  "getUserInfo",
];

const address = new URL(new URLSearchParams(location.search).get("page")!);
const frame = document.createElement("iframe");
document.body.append(frame);

const api = Object.fromEntries(
  OPERATIONS.map((name) => [
    name,
    async (...args: unknown[]) => {
      const response = await fetch(`/host/${name}`, { method: "POST", body: JSON.stringify(args) });
      const { answer, failure } = await response.json();
      if (failure) throw new BridgeError(failure);
      return answer;
    },
  ]),
);
Object.assign(api, {
  handlePageRefresh() {
    // Assigning the address again loads the page anew, although the value is the same.
    frame.src = address.href;
  },
});
const endpoint = createWindowEndpoint(frame.contentWindow!, address.origin, api);
expose(api, endpoint);
Object.assign(window, { frameApi: wrap<FrameApi>(endpoint) });
// Comes last, so that the endpoint is already exposed when the page's first call arrives.
frame.src = address.href;
