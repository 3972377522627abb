/*
 * Binds an editor window's endpoints on both sides of one test window and sends requests in both
 * directions. The order of the steps matters, as it covers requests made before the other side is
 * ready.
 */
import { service } from "@zorvy/signals";
import { ok } from "@zorvy/utils";
import { afterEach, expect, it, vi } from "vitest";
import { bridgeScript } from "../bridge/bridgeScript.ts";
import { bindPageTable, pageConnection } from "../page/bindPageTable.ts";
import { editorWindowChannels } from "../tables/editorWindowChannels.ts";
import { TestWindow } from "../testing/TestWindow.ts";
import { editorWindowAPI, windowPorts } from "./windowAPI.ts";

afterEach(() => {
  service.destroy(pageConnection);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("the endpoints of an editor window are bound in both processes", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const window = new TestWindow();
  windowPorts.configure(window, window.address);
  const main = editorWindowAPI(window);
  const status = { revision: 1, kind: "ready" } as const;
  main.GetRecoveryStatus.handle(() => ok(status));

  vi.stubGlobal("window", window.makeGlobal());
  bridgeScript()({
    arguments: [],
    expose: () => {},
    sendPort: (channel, message, port) => window.sendPorts(channel, message, [port]),
  });
  const page = bindPageTable(editorWindowChannels());
  const pushed = vi.fn(() => ok());
  page.RecoveryStatusChanged.handle(pushed);

  // The page hasn't asked for the status yet, so this push is confirmed without reaching its
  // handler. Once the snapshot has been fetched, revision 2 gets through.
  expect(await main.RecoveryStatusChanged.ask(status)).toEqual(ok());
  expect(pushed).not.toHaveBeenCalled();
  expect(await page.GetRecoveryStatus.ask()).toEqual(ok(status));
  await main.RecoveryStatusChanged.ask({ ...status, revision: 2 });
  expect(pushed).toHaveBeenCalledOnce();

  // Asked before the page has a handler, the request waits for the one added next.
  const id = main.Id.ask("abc123");
  page.Id.handle((payload) => (payload === "abc123" ? ok() : { ok: false, error: "late" }));
  expect(await id).toEqual(ok());

  // Nothing answers, so the request fails at the 60,000 ms set for it in `editorWindowAPI`.
  // Catching at once turns the rejection into a value to inspect.
  const capture = main.CaptureRecoverySnapshot.ask(false).catch((error) => error);
  vi.advanceTimersByTime(60_000);
  expect((await capture).additional).toMatchObject({ eventName: "file-recovery:capture", timeoutMs: 60_000 });
  window.emit("destroyed");
});
