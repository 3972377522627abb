/*
 * Tests the connection between a web page and its host on two fake windows, without a browser. The
 * first two tests run comlink over real endpoints at both ends, and so cover calls, answers,
 * errors and closing. The third writes comlink's messages by hand, because a regular client
 * wouldn't send the ones that the endpoint has to drop. The last checks which origins may read the
 * telemetry.
 */
import { sleep } from "@zorvy/utils";
import { expose, wrap } from "comlink";
import { expect, onTestFinished, test, vi } from "vitest";
import { BridgeError } from "./BridgeError.ts";
import { createWindowEndpoint } from "./createWindowEndpoint.ts";
import type { FrameApi } from "./HostApi.ts";
import { HostFrame } from "./HostFrame.ts";
import { isTelemetryOrigin } from "./TelemetryChannel.ts";

/** Returns fake windows for a web page and its host that can send each other messages. */
function openWindows() {
  const host = new EventTarget() as Window;
  const page = new EventTarget() as Window;
  const connect = (target: Window, source: Window, origin: string) => {
    // Delivers synchronously and ignores the target origin that the endpoint passes. Cloning makes
    // the data cross as it would between real windows: no shared objects, and an error for
    // functions.
    target.postMessage = (data: unknown) => {
      const event = new MessageEvent("message", { data: structuredClone(data), origin });
      // The constructor of `MessageEvent` doesn't accept a plain `EventTarget` as its `source`, so
      // it is defined afterwards. The endpoint compares it by identity with the window it talks
      // to.
      target.dispatchEvent(Object.defineProperty(event, "source", { value: source }));
    };
  };
  // The origin is the sender's: what arrives at the page seems to come from the host, and the
  // reverse.
  connect(page, host, "https://host.example");
  connect(host, page, "https://page.example");
  return { host, page };
}

test("the web page and its host can call each other, and errors keep their type", async () => {
  const { host, page } = openWindows();
  const posted: string[] = [];
  const frameApi = { postSettings: (value: string) => void posted.push(value) };
  const hostApi = {
    save: (name: string) => `saved ${name}`,
    fail: (): string => {
      throw new BridgeError("FILE_LOCKED", { by: "Anna" });
    },
  };
  const pageSide = createWindowEndpoint(host, "https://host.example", frameApi, { own: page });
  const hostSide = createWindowEndpoint(page, "https://page.example", hostApi, { own: host });
  expose(frameApi, pageSide);
  expose(hostApi, hostSide);
  // Each endpoint both serves its own methods and carries the calls to the other side.
  const [hostOfPage, pageOfHost] = [wrap<typeof hostApi>(pageSide), wrap<typeof frameApi>(hostSide)];

  await pageOfHost.postSettings("one");
  expect([await hostOfPage.save("lease"), posted]).toEqual(["saved lease", ["one"]]);
  const failure = await hostOfPage.fail().catch((error) => error);
  expect(failure).toBeInstanceOf(BridgeError);
  expect([failure.type, failure.details]).toEqual(["FILE_LOCKED", { by: "Anna" }]);
});

test("calls of the host reach all listeners until the web page is closed", async () => {
  const { host, page } = openWindows();
  // The globals have to be in place before `HostFrame` is constructed, because it connects while
  // its fields are initialized.
  vi.stubGlobal("window", Object.assign(page, { parent: host }));
  vi.stubGlobal("location", { ancestorOrigins: ["https://host.example"] });
  vi.stubGlobal("AppSettings", { hostOrigins: ["https://host.example"] });
  onTestFinished(() => void vi.unstubAllGlobals());
  const frame = new HostFrame();
  // The host's end offers no methods, so its `api` is empty; answers still pass.
  const told = wrap<FrameApi>(createWindowEndpoint(page, "https://page.example", {}, { own: host }));
  const heard: unknown[] = [];
  const stop = frame.on("isAdmin", (isAdmin) => heard.push("first", isAdmin));
  frame.on("isAdmin", (isAdmin) => heard.push("second", isAdmin));
  frame.on("discoveryServices", (services) => heard.push(services));
  await told.postIsAdmin(true);
  stop();
  await told.postIsAdmin(false);
  await told.postDiscoveryServices(["mail"]);
  // Each listener adds two entries per call. The first hears only `true`, the second both values,
  // and the services add one entry: 2 + 2 + 2 + 1 = 7.
  expect(heard).toEqual(["first", true, "second", true, "second", false, ["mail"]]);
  // A plain `Event` has no `persisted`, so this counts as closing for good and ends the
  // connection.
  page.dispatchEvent(new Event("pagehide"));
  // Not awaited, because no answer comes any more.
  void told.postIsAdmin(true);
  await sleep(0);
  expect(heard).toHaveLength(7);
});

test("only the trusted host can call the web page, and only the methods that it exposes", async () => {
  const { host, page } = openWindows();
  const posted: string[] = [];
  const frameApi = { postSettings: (value: string) => void posted.push(value) };
  const apply = (path: string[], type = "APPLY") => ({
    type,
    id: "1",
    path,
    argumentList: [{ type: "RAW", value: "x" }],
  });
  const send = (from: Window, payload: object, channel = "zorvy-host-frame", origin = "https://host.example") => {
    const event = new MessageEvent("message", { data: { channel, payload }, origin });
    page.dispatchEvent(Object.defineProperty(event, "source", { value: from }));
  };
  const answers: unknown[] = [];
  // Collects the answers instead of delivering them, so that a dropped message shows as an empty
  // list.
  host.postMessage = (message: unknown) => void answers.push(message);
  expose(frameApi, createWindowEndpoint(host, "https://host.example", frameApi, { own: page }));

  // Each message differs from the accepted one below in one respect: the source window, the
  // channel, an origin that only starts like the right one, a path of two steps, an inherited
  // method, or the type.
  send(page, apply(["postSettings"]));
  send(host, apply(["postSettings"]), "another");
  send(host, apply(["postSettings"]), undefined, "https://host.example.net");
  send(host, apply(["constructor", "constructor"]));
  send(host, apply(["toString"]));
  send(host, apply(["postSettings"], "SET"));
  send(host, { type: "ENDPOINT", id: "1" });
  await sleep(0);
  expect([posted, answers]).toEqual([[], []]);
  // Shows that the silence above is due to the checks: the same call in its correct form runs once
  // and is answered once.
  send(host, apply(["postSettings"]));
  await sleep(0);
  expect([posted, answers.length]).toEqual([["x"], 1]);
});

// The name directly before the top-level domain decides: `docs.zorvy.com.tr` gives `zorvy`, but
// `zorvy.ru.example.com` gives `example`.
test.each([
  ["https://zorvy.ru", true],
  ["https://docs.zorvy.com.tr:8443", true],
  ["http://zorvy.ru", false],
  ["https://notzorvy.ru", false],
  ["https://zorvy.ru.example.com", false],
  ["https://zorvy.com.example", false],
  ["https://zorvy.net", false],
])("isTelemetryOrigin(%j) returns %s", (origin, isAllowed) => {
  expect(isTelemetryOrigin(origin, ["zorvy"])).toBe(isAllowed);
  expect(isTelemetryOrigin(origin)).toBe(false);
});
