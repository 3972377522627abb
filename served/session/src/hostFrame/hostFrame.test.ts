import { sleep } from "@zorvy/utils";
import { expose, wrap } from "comlink";
import { expect, onTestFinished, test, vi } from "vitest";
import { BridgeError } from "./BridgeError.ts";
import type { FrameApi } from "./HostApi.ts";
import { HostFrame } from "./HostFrame.ts";
import { isTelemetryOrigin } from "./TelemetryChannel.ts";
import { windowEndpoint } from "./windowEndpoint.ts";

/** Two windows that reach each other, as a page and its host do. */
function openWindows() {
  const host = new EventTarget() as Window;
  const page = new EventTarget() as Window;
  const connect = (target: Window, source: Window, origin: string) => {
    target.postMessage = (data: unknown) => {
      const event = new MessageEvent("message", { data: structuredClone(data), origin });
      target.dispatchEvent(Object.defineProperty(event, "source", { value: source }));
    };
  };
  connect(page, host, "https://host.example");
  connect(host, page, "https://page.example");
  return { host, page };
}

test("a page and its host call each other, and failures keep their type", async () => {
  const { host, page } = openWindows();
  const posted: string[] = [];
  const frameApi = { postSettings: (value: string) => void posted.push(value) };
  const hostApi = {
    save: (name: string) => `saved ${name}`,
    fail: (): string => {
      throw new BridgeError("FILE_LOCKED", { by: "Anna" });
    },
  };
  const pageSide = windowEndpoint(host, "https://host.example", frameApi, { own: page });
  const hostSide = windowEndpoint(page, "https://page.example", hostApi, { own: host });
  expose(frameApi, pageSide);
  expose(hostApi, hostSide);
  const [hostOfPage, pageOfHost] = [wrap<typeof hostApi>(pageSide), wrap<typeof frameApi>(hostSide)];

  await pageOfHost.postSettings("one");
  expect([await hostOfPage.save("lease"), posted]).toEqual(["saved lease", ["one"]]);
  const failure = await hostOfPage.fail().catch((error) => error);
  expect(failure).toBeInstanceOf(BridgeError);
  expect([failure.type, failure.details]).toEqual(["FILE_LOCKED", { by: "Anna" }]);
});

test("what the host tells the page reaches those who listen, until the page is left", async () => {
  const { host, page } = openWindows();
  vi.stubGlobal("window", Object.assign(page, { parent: host }));
  vi.stubGlobal("location", { ancestorOrigins: ["https://host.example"] });
  vi.stubGlobal("AppSettings", { hostOrigins: ["https://host.example"] });
  onTestFinished(() => void vi.unstubAllGlobals());
  const frame = new HostFrame();
  const told = wrap<FrameApi>(windowEndpoint(page, "https://page.example", {}, { own: host }));
  const heard: unknown[] = [];
  const stop = frame.on("isAdmin", (isAdmin) => heard.push("first", isAdmin));
  frame.on("isAdmin", (isAdmin) => heard.push("second", isAdmin));
  frame.on("discoveryServices", (services) => heard.push(services));
  await told.postIsAdmin(true);
  stop();
  await told.postIsAdmin(false);
  await told.postDiscoveryServices(["mail"]);
  expect(heard).toEqual(["first", true, "second", true, "second", false, ["mail"]]);
  page.dispatchEvent(new Event("pagehide"));
  void told.postIsAdmin(true);
  await sleep(0);
  expect(heard).toHaveLength(7);
});

test("nobody else reaches the page, and the host only what it offers", async () => {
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
  host.postMessage = (message: unknown) => void answers.push(message);
  expose(frameApi, windowEndpoint(host, "https://host.example", frameApi, { own: page }));

  send(page, apply(["postSettings"]));
  send(host, apply(["postSettings"]), "another");
  send(host, apply(["postSettings"]), undefined, "https://host.example.net");
  send(host, apply(["constructor", "constructor"]));
  send(host, apply(["toString"]));
  send(host, apply(["postSettings"], "SET"));
  send(host, { type: "ENDPOINT", id: "1" });
  await sleep(0);
  expect([posted, answers]).toEqual([[], []]);
  send(host, apply(["postSettings"]));
  await sleep(0);
  expect([posted, answers.length]).toEqual([["x"], 1]);
});

test.each([
  ["https://zorvy.ru", true],
  ["https://docs.zorvy.com.tr:8443", true],
  ["http://zorvy.ru", false],
  ["https://notzorvy.ru", false],
  ["https://zorvy.ru.example.com", false],
  ["https://zorvy.com.example", false],
  ["https://zorvy.net", false],
])("the page at %s may read telemetry: %s", (origin, isAllowed) => {
  expect(isTelemetryOrigin(origin, ["zorvy"])).toBe(isAllowed);
  expect(isTelemetryOrigin(origin)).toBe(false);
});
