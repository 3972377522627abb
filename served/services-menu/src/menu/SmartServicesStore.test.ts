/*
 * Tests the store with a context and a loader of its own, so no server or session is needed. Each
 * test changes `page.context`, which the store observes, and then settles the recorded requests by
 * hand in the order it wants to examine. The last cases check the parser of responses alone.
 */
import { logger, observable } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { SmartServicesData } from "./parseSmartServicesResponse.ts";
import { parseSmartServicesResponse } from "./parseSmartServicesResponse.ts";
import type { SmartServicesContext } from "./requestSmartServices.ts";
import { SmartServicesStore } from "./SmartServicesStore.ts";

/**
 * A valid service. The invalid ones below differ from it in one property, so that each reaches the
 * check it is meant for.
 */
const mail = {
  id: "mail",
  href: "https://mail.example",
  target: "",
  icon: "",
  dropdownIcon: "",
  title: { en: "Mail" },
};
/**
 * The requests in the order in which the store made them.
 */
const asked: { uid: unknown; signal: AbortSignal; reply: ReturnType<typeof withResolvers<SmartServicesData>> }[] = [];
/**
 * Observable, because the store must notice when a test replaces the context.
 */
const page = observable<{ context: SmartServicesContext | undefined }>({ context: undefined });
let store: SmartServicesStore;

beforeEach(() => {
  page.context = { origin: "https://services.example", uid: 1, tld: "example" };
  vi.spyOn(logger, "warn").mockImplementation(() => {});
  store = new SmartServicesStore(
    () => page.context,
    ({ uid }, signal) => {
      const reply = withResolvers<SmartServicesData>();
      asked.push({ uid, signal, reply });
      return reply.promise;
    },
  );
  // The store requests immediately, so each test starts with one pending request for user 1.
  store.runInit();
});
afterEach(() => {
  store.destroy();
  asked.length = 0;
  vi.restoreAllMocks();
});

it("only the response for the current user is used, and each user is requested once", async () => {
  // An equal copy must not cause a request; only the next line, with another user, does. Hence two
  // requests, not three.
  page.context = { ...page.context! };
  page.context = { ...page.context, uid: 2 };
  const [first, second] = asked;
  expect([asked.length, first!.signal.aborted]).toEqual([2, true]);
  second!.reply.resolve({ services: [mail] });
  await vi.waitFor(() => expect(store.data?.services).toEqual([mail]));
  // The answer for user 1 arrives late, after that for user 2, and must not replace it.
  first!.reply.resolve({ services: [] });
  // The store began to wait for this promise earlier, so it has handled the response before the
  // next check.
  await first!.reply.promise;
  expect(store.data?.services).toEqual([mail]);
  page.context = undefined;
  expect(store.data).toBeUndefined();
});

it("a failed request is logged once, and an aborted one isn't", async () => {
  // This aborts the request for user 1. Both requests then fail, but only the one for user 2 may
  // be logged.
  page.context = { ...page.context!, uid: 2 };
  for (const { reply } of asked) reply.reject(new Error("Gone"));
  await vi.waitFor(() => expect(logger.warn).toHaveBeenCalled());
  expect(logger.warn).toHaveBeenCalledOnce();
});

it.each([
  [{ data: [] }, "Invalid smart services response"],
  [{ data: { services: {} } }, "Invalid smart services list"],
  [{ data: { services: [mail, 5] } }, "Invalid smart service"],
  [{ data: { services: [{ ...mail, id: 5 }] } }, "Invalid smart service link"],
  [{ data: { services: [{ ...mail, href: "/mail" }] } }, "Invalid URL"],
  [{ data: { services: [{ ...mail, href: "https://user@mail.example" }] } }, "Invalid smart service URL"],
  [{ data: { services: [{ ...mail, href: "javascript:alert(1)" }] } }, "Invalid smart service URL"],
  [{ data: { services: [{ ...mail, target: undefined }] } }, "Invalid smart service presentation"],
  [{ data: { services: [{ ...mail, title: { en: "" } }] } }, "Invalid smart service title"],
  [{ data: { services: [{ ...mail, title: { en: "Mail", ru: 5 } }] } }, "Invalid smart service title"],
])("%j is rejected", (reply, message) => {
  expect(() => parseSmartServicesResponse(reply)).toThrow(message);
});
