/*
 * Drives one store through failed, successful and overtaken loads, using a fake API whose answers
 * are queued on `ask` and whose change events are sent with `push`.
 */
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { DesktopSessionStore } from "./DesktopSessionStore.ts";

// `connect` only needs a function that it can call on destruction.
vi.mock("./bindPageTable.ts", () => ({ pageConnection: { onReconnected: () => () => {} } }));

test("a session that failed to load is requested again, and one that arrived in the meantime is kept", async () => {
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  let push!: (snapshot: object, ok: () => void) => void;
  const ask = vi.fn();
  const api: any = {
    DesktopSessionChanged: {
      handle(handler: typeof push) {
        push = handler;
        return () => {};
      },
    },
    GetDesktopSessionSnapshot: { ask },
  };
  const snapshot = (revision: number) => ({ revision, auth: { kind: "anonymous" } });
  const store = new DesktopSessionStore();
  expect(store.phase).toBe("loading");
  ask.mockResolvedValueOnce(err("busy"));
  await store.connect(api);
  expect(store.phase).toBe("error");
  ask.mockResolvedValueOnce(ok(snapshot(1)));
  await store.reload();
  expect([store.phase, store.auth]).toEqual(["ready", { kind: "anonymous" }]);
  ask.mockRejectedValueOnce(new Error("lost"));
  const reloading = store.reload();
  // Arrives while the request is pending. Revision 2 replaces 1, and the rejection that follows
  // leaves `failed` false because a snapshot exists.
  push(snapshot(2), () => {});
  await reloading;
  expect([store.phase, store.snapshot?.revision, store.userId]).toEqual(["ready", 2, null]);
  // The id "15" is text, and `userId` converts it to a number.
  push({ revision: 3, auth: { kind: "authenticated", profile: { id: "15" } } }, () => {});
  expect(store.userId).toBe(15);
  store.destroy();
});
