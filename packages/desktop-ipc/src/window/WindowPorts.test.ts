/*
 * Runs both ends of a window's port connection in one process, with a test window in place of the
 * browser. `loadPage` sends a port through the bridge script as a page would, while `isAccepted`
 * offers raw ports directly to show how the intake judges them. The window and the main adapter
 * are new for every test. A page must be left before the next one is loaded, because `leavePage`
 * only knows the latest.
 */
import { DocumentKind } from "@zorvy/constants";
import { ok } from "@zorvy/utils";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { rendererStateBootstrap } from "../bootstrap/rendererStateBootstrap.ts";
import { bridgeScript } from "../bridge/bridgeScript.ts";
import { PageConnection } from "../page/PageConnection.ts";
import type { ChannelAdapter } from "../peer/ChannelAdapter.ts";
import { ChannelClosedError } from "../peer/PortPeer.ts";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import { makeFrame, TestWindow } from "../testing/TestWindow.ts";
import { WindowPorts } from "./WindowPorts.ts";
import { WINDOW_PORT_CHANNEL } from "./windowPortChannel.ts";

let window: TestWindow;
let main: ChannelAdapter;
const { timeOrigin } = performance;

beforeEach(() => {
  window = new TestWindow();
  const ports = new WindowPorts();
  ports.configure(window, window.address);
  main = ports.makeAdapter(window);
  main.handle("echo", (payload) => ok(payload));
});
afterEach(() => {
  leavePage();
  window.emit("destroyed");
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Does nothing until the first `loadPage`, and keeps its last value between tests.
 */
let leavePage = () => {};

/** Loads a document with its bridge script and connects it. */
function loadPage(kind?: DocumentKind) {
  const global = window.makeGlobal();
  vi.stubGlobal("window", global);
  leavePage = () => global.dispatchEvent(new Event("pagehide"));
  const exposed: Record<string, unknown> = {};
  bridgeScript(kind)({
    arguments: [rendererStateBootstrap({ printPreparation: true })],
    expose: (name, value) => (exposed[name] = value),
    sendPort: (channel, message, port) => window.sendPorts(channel, message, [port]),
  });
  const connection = new PageConnection();
  // Only the reload test handles "page". Elsewhere no page answers it, so such a request ends only
  // with the connection.
  const adapter = connection.peer.createAdapter({ deferredHandlers: ["page"] });
  return { connection, adapter, exposed, global };
}

/** Whether the main process accepts a port that is offered like this. */
async function isAccepted(message: unknown = { timeOrigin }, frame = window.page.mainFrame, count = 1) {
  const channels = Array.from({ length: count }, () => new MessageChannel());
  // An accepted port first carries the confirmation and a refused one is closed, so whichever
  // event comes first decides. Starting before the listeners are added loses nothing, as the other
  // ends are only sent below.
  const answers = channels.map(({ port1 }) => {
    const port = new MessageChannelPort(port1);
    port.start();
    return new Promise((resolve) => {
      port.on("message", resolve);
      port.on("close", () => resolve("closed"));
    });
  });
  window.sendPorts(
    WINDOW_PORT_CHANNEL,
    message,
    channels.map(({ port2 }) => new MessageChannelPort(port2)),
    frame,
  );
  const heard = await Promise.all(answers);
  return heard.every((answer) => answer !== "closed");
}

describe("WindowPorts", () => {
  it("connects a renderer through its bridge, also after a reload", async () => {
    const first = loadPage();
    expect(first.exposed).toEqual({ rendererStateBootstrap: { printPreparation: true } });
    expect(await first.adapter.ask("echo", 1)).toEqual(ok(1));
    window.navigate();
    leavePage();
    const waiting = main.ask("page", 2);
    // Both documents report the same time origin here. The second is accepted only because the
    // intake's holder was cleared in between.
    const second = loadPage();
    second.adapter.handle("page", (payload) => ok(payload));
    expect(await waiting).toEqual(ok(2));
    await expect(first.adapter.ask("echo", 3)).rejects.toThrow(ChannelClosedError);
  });

  it("gives editors their settings", () => {
    expect(loadPage(DocumentKind.XLS).exposed.AppSettings).toEqual({
      baseUrl: "http://editor.localhost/document/",
      environment: "desktop",
      appName: "spreadsheet",
      exps: [],
    });
  });

  it("closes ports that don't come from the trusted document", async () => {
    const { mainFrame } = window.page;
    // Frames are compared by identity, so an equal address isn't enough.
    expect(await isAccepted({ timeOrigin }, makeFrame(mainFrame.url))).toBe(false);
    expect(await isAccepted({ timeOrigin: timeOrigin - 1 })).toBe(false);
    // NaN and the missing origin of `null` already fail the check for a finite number; the origin
    // that is off by one fails only against the frame's own answer.
    expect(await isAccepted({ timeOrigin: Number.NaN })).toBe(false);
    expect(await isAccepted(null)).toBe(false);
    expect(await isAccepted({ timeOrigin }, mainFrame, 2)).toBe(false);
    for (const url of [
      "http://editor.localhost/other",
      "https://editor.localhost/document/index.html",
      "about:blank",
    ]) {
      const trusted = mainFrame.url;
      mainFrame.url = url;
      // The address may be restored only after the answer, because the intake reads it
      // asynchronously.
      expect(await isAccepted()).toBe(false);
      mainFrame.url = trusted;
    }
    expect(await isAccepted()).toBe(true);
    // The accepted port is still open, so its time origin is still the holder and a second offer
    // is refused. This is why the successful offer comes last.
    expect(await isAccepted()).toBe(false);
  });

  it("closes a port whose document is replaced while the port is being checked", async () => {
    // Not awaited: the port arrives at generation 0, and the navigation raises the generation
    // before the queued check compares the two.
    const late = isAccepted();
    window.navigate();
    expect(await late).toBe(false);
    expect(await isAccepted()).toBe(true);
  });

  it("rejects pending requests at once if the renderer process is lost", async () => {
    const { adapter } = loadPage();
    await adapter.ask("echo", 1);
    const pending = main.ask("page", 1);
    window.emit("process-lost");
    await expect(pending).rejects.toThrow(ChannelClosedError);
    // After a lost process, new requests fail too, whereas after a navigation they wait for the
    // next document.
    await expect(main.ask("page", 1)).rejects.toThrow(ChannelClosedError);
  });

  it("accepts the port of a new document although the previous one has just connected", async () => {
    const outgoing = loadPage();
    await outgoing.adapter.ask("echo", 1);
    // The expectation is attached before the new port is offered, so the rejection is already
    // handled when it happens.
    const lost = expect(main.ask("page", 1)).rejects.toThrow(ChannelClosedError);
    const newOrigin = timeOrigin + 1;
    // No navigation is announced here. The differing time origin alone makes the intake drop the
    // old port before it hands over the new one.
    window.page.mainFrame.evaluate = async () => newOrigin;
    expect(await isAccepted({ timeOrigin: newOrigin })).toBe(true);
    await lost;
  });

  it("lets the same document connect again after its port is lost", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const { connection, adapter } = loadPage();
    const reconnected = vi.fn();
    connection.onReconnected(reconnected);
    await adapter.ask("echo", 1);
    expect(reconnected).not.toHaveBeenCalled();
    connection.peer.disconnect();
    const waiting = adapter.ask("echo", 2);
    // Shows that the main process has noticed the loss before time moves on. Until the intake is
    // released, it refuses another port with the same time origin.
    await expect(main.ask("page", 1)).rejects.toThrow(ChannelClosedError);
    vi.advanceTimersByTime(1_000);
    expect(await waiting).toEqual(ok(2));
    expect(reconnected).toHaveBeenCalledOnce();
  });

  it("offers another port if the first isn't confirmed", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const confirm = window.page.mainFrame.evaluate;
    // A check that never ends also blocks the intake's queue, so later offers would wait behind
    // it.
    window.page.mainFrame.evaluate = () => new Promise(() => {});
    const { connection, adapter } = loadPage();
    const reconnected = vi.fn();
    connection.onReconnected(reconnected);
    const pending = adapter.ask("echo", 1);
    vi.advanceTimersByTime(120_000);
    await expect(pending).rejects.toThrow(ChannelClosedError);
    window.page.mainFrame.evaluate = confirm;
    // Replaces the blocked queue with an empty one. Restoring `evaluate` alone wouldn't free it.
    window.navigate();
    vi.advanceTimersByTime(1_000);
    expect(await adapter.ask("echo", 2)).toEqual(ok(2));
    expect(reconnected).toHaveBeenCalledOnce();
  });

  it.each([
    [DocumentKind.DOC, "file:open-document", [timeOrigin]],
    [DocumentKind.XLS, "file:open-document", []],
    [undefined, "file:open-document", []],
  ])("forwards the port for the content of kind %s on %s", async (kind, channel, expected) => {
    const sent: unknown[] = [];
    window.page.onChannel(channel, (_, message) => sent.push(message));
    const { global, adapter } = loadPage(kind);
    global.postMessage({ channel }, "*", [new MessageChannel().port1]);
    // The round trip gives a forwarded port time to arrive, so that an empty list means that
    // nothing was forwarded.
    await adapter.ask("echo", 1);
    expect(sent).toEqual(expected);
  });
});
