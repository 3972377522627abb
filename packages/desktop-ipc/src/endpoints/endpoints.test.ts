/*
 * Runs endpoint tables over a real `MessageChannel`, so requests, answers and failures pass
 * through two peers as they would between processes. Before each test, both ends get a peer and
 * their own editor table, and a request asked on one table is answered by a handler registered on
 * the other. Destroying the peers afterwards keeps tests from sharing handlers or pending
 * requests.
 */
import { err, ok } from "@zorvy/utils";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { SaveType } from "../payloads/capturedSnapshot.ts";
import { UIAction } from "../payloads/uiAction.ts";
import { PortPeer } from "../peer/PortPeer.ts";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import { type EditorWindowChannels, editorWindowChannels } from "../tables/editorWindowChannels.ts";
import { landingWindowChannels } from "../tables/landingWindowChannels.ts";
import { bindTable, type EndpointHandlers, registerHandlers, releaseChannelTable } from "./endpointTable.ts";

let peers: PortPeer[];
let main: EditorWindowChannels;
let page: EditorWindowChannels;

beforeEach(() => {
  const { port1, port2 } = new MessageChannel();
  peers = [port1, port2].map((end) => {
    const peer = new PortPeer();
    peer.attach(new MessageChannelPort(end));
    return peer;
  });
  main = bindTable(editorWindowChannels(), peers[0]!.createAdapter());
  page = bindTable(editorWindowChannels(), peers[1]!.createAdapter());
});
afterEach(() => {
  for (const peer of peers) peer.destroy();
});

describe("endpoints", () => {
  it("have the same types on both sides, and refuse other payloads", async () => {
    const saved = vi.fn();
    registerHandlers(main, {
      SaveFile: ({ assets, saveType }, ok) => {
        saved(assets[0]?.bytes, saveType);
        return ok();
      },
      FileInitInfo: (_, ok) => ok({ filename: "Отчёт.docx", userName: null }),
      // @ts-expect-error the answer is a boolean
      PrintAvailability: (_, ok) => ok("yes"),
      // Calling `fail` without a reason gives the caller `error: undefined`, which is still a
      // failed answer.
      WriteAccess: (_ok, _payload, fail) => fail(),
    });
    const request = { snapshot: {}, assets: [{ reference: { index: 1 }, bytes: new Uint8Array([5]) }] };
    expect(await page.SaveFile.ask({ ...request, saveType: SaveType.OVERRIDE, snapshotVersion: 3 })).toEqual(ok());
    expect(saved.mock.calls).toEqual([[new Uint8Array([5]), SaveType.OVERRIDE]]);
    // @ts-expect-error the version is missing
    expect(await page.SaveFile.ask({ ...request, saveType: SaveType.OVERRIDE })).toEqual(
      err("Expected a versioned OOJSON snapshot with captured assets"),
    );
    // The `info.ok &&` below narrows the type, and a failed answer would yield `false` and not
    // match the name.
    const info = await page.FileInitInfo.ask();
    expect(info.ok && info.payload.filename).toBe("Отчёт.docx");
    // The handler's "yes" isn't a boolean, so the caller gets a failed answer naming the channel,
    // not a rejected promise.
    expect(await page.PrintAvailability.ask()).toEqual(err("Unusable answer of print:availability"));
    expect(await page.WriteAccess.ask()).toEqual({ ok: false, error: undefined });
  });

  it("refuse invalid requests with the reasons that callers expect", async () => {
    // These handlers accept everything, so the errors below can only come from the checks of the
    // payloads.
    main.UI.handle((_, ok) => ok());
    main.ResolveRecovery.handle((_, ok) => ok());
    // Requests also go from main to page, so here the page handles and main asks.
    page.TriggerSave.handle((_, ok) => ok());
    expect(await page.UI.ask({ type: UIAction.SAVE_FILE, saveType: SaveType.NEW_FILE })).toEqual(ok());
    expect(await page.UI.ask({ type: 11 as UIAction.SHOW_ABOUT })).toEqual(err("Unexpected editor UI action"));
    expect(await page.ResolveRecovery.ask("both" as "saved")).toEqual(err("Unknown recovery choice"));
    expect(await main.TriggerSave.ask(2 as SaveType)).toEqual(err("Unusable request for file:trigger-save"));

    // A second table shares the same peers through adapters of its own.
    const landing = bindTable(landingWindowChannels(), peers[0]!.createAdapter());
    landing.OpenExternal.handle((_, ok) => ok());
    const landingPage = bindTable(landingWindowChannels(), peers[1]!.createAdapter());
    expect(await landingPage.OpenExternal.ask("news" as "help")).toEqual(err("Unsupported external page: news"));
  });

  it("register all handlers of a call or none", async () => {
    const dispose = main.CancelPrint.handle(() => ok());
    // The order matters: `WriteAccess` registers first, then `CancelPrint` throws because it's
    // taken, so `WriteAccess` has to be removed again.
    const handlers: EndpointHandlers<EditorWindowChannels> = { WriteAccess: () => ok(), CancelPrint: () => ok() };
    // `Object.assign` gets the extra key past the type check. `registerHandlers` skips keys that
    // the table lacks.
    Object.assign(handlers, { Unknown: () => ok() });
    expect(() => registerHandlers(main, handlers)).toThrow("already registered");
    expect(await page.WriteAccess.ask()).toEqual(err("IPC operation is unavailable"));
    dispose();
    // Removing a handler twice must not throw.
    dispose();
    registerHandlers(main, handlers);
    expect(await page.WriteAccess.ask()).toEqual(ok());
  });

  it("stop working when their table is destroyed", async () => {
    // The table is released in the same task, before an answer can arrive.
    const pending = page.WriteAccess.ask();
    releaseChannelTable(page);
    await expect(pending).rejects.toThrow("IPC channel");
    // An unbound table throws synchronously instead of returning a rejected promise, hence the
    // wrapping function.
    expect(() => editorWindowChannels().WriteAccess.ask()).toThrow("Adapter is not initialized! Cannot use ask");
  });
});
