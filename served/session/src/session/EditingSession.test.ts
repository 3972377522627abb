/*
 * Tests when `EditingSession` opens push connections, by replacing `WebSocket` with a class that
 * records the session, user and signature in each URL. `exchange` opens the first connection, and
 * the later calls of `join` show which changes open another.
 */
import type { SharedDocument, SyncPageApi } from "@zorvy/session-client";
import { service } from "@zorvy/signals";
import { expect, it, onTestFinished, vi } from "vitest";
import { type StaticSettingsStore, staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { EditingSession } from "./EditingSession.ts";

it("the web page subscribes to push messages again after joining another session, unless it has disconnected", async () => {
  const heard: (string | null)[][] = [];
  class Connection {
    constructor(url: string) {
      const { searchParams: query } = new URL(url);
      heard.push([query.get("session"), query.get("user"), query.get("sign")]);
    }
    close() {}
  }
  vi.stubGlobal("WebSocket", Connection);
  vi.stubGlobal("location", new URL("https://office.example/edit"));
  service.mock(staticSettingsStore, { values: {} } as StaticSettingsStore);
  const session = new EditingSession();
  onTestFinished(() => {
    session.push.destroy();
    session.destroy();
    service.destroy();
    vi.unstubAllGlobals();
  });
  const join = async (sessionId: string, userId: number) => {
    const pellix = {
      url: "wss://push.example",
      service: "zorvy",
      user: `${userId}`,
      sign: `for ${sessionId}`,
      ts: "1",
    };
    session.store.setSession({ sessionId, userId, pellix });
    // Subscribing is asynchronous, so let pending promises settle before the next step.
    await new Promise(setImmediate);
  };
  await join("first", 1);
  const page = { canApplyBundles: false, canSendBundles: false } as SyncPageApi;
  void session.exchange({} as SharedDocument, page, { sessionId: "first", timeline: 1, lastBundleId: 0 });
  // The key of session and user stays `first 1`, so this join opens no connection of its own.
  await join("first", 1);
  await join("second", 4);
  session.push.disconnect();
  // The key changes again, but after `disconnect` this must not open a connection.
  await join("third", 2);
  expect(heard).toEqual([
    ["first", "1", "for first"],
    ["second", "4", "for second"],
  ]);
});
