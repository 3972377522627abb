/*
 * Checks `UserData` and `SafeKeyValueClient` against a fake `fetch`. A GET is answered with
 * `stored`, a PUT leaves its value in `written` under the key taken from the address, and writes
 * get status 500. The assertions thus compare either what was sent or what an instance still knows
 * after a failed write. A test has to set `stored` before the first call that reads it.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { SelectedPromo } from "../records/Promo.ts";
import { SafeKeyValueClient } from "./SafeKeyValueClient.ts";
import { UserData } from "./UserData.ts";

const ADDRESS = "https://data.example/v1/promo-data";
let stored: unknown;
let written: Record<string, string>;

beforeEach(() => {
  // The clock stands at 7, so a call without an explicit time stores "7".
  vi.useFakeTimers({ now: 7 });
  written = {};
  vi.stubGlobal("fetch", async (address: string, { method, body }: RequestInit) => {
    if (method === "GET") return Response.json(stored);
    if (method === "PUT") written[address.replace(`${ADDRESS}/`, "")] = JSON.parse(`${body}`).value;
    return new Response(null, { status: 500 });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const shown = (name: string, type: number, more: Partial<SelectedPromo> = {}): SelectedPromo => ({
  promo: { name, type },
  format: "popup",
  isPersistent: false,
  ...more,
});

it("the time and number of displays are stored under the keys of the promotion's type and queue", async () => {
  stored = { promo_spring_showCount: "2", promo_spring_queue_current_showCount: "1", other: 5 };
  const data = new UserData("https://data.example");
  const spring = shown("spring", 1, { selectorMetadata: { queueName: "current" } });
  await data.saveShow(spring);
  // Both counts become 3, because the promotion's own 2 is raised by 1. Counting on from the
  // queue's stored 1 would give 2.
  expect(written).toEqual({
    promo_spring_lastShowTimestamp: "7",
    promo_spring_queue_current_lastShowTimestamp: "7",
    promo_spring_showCount: "3",
    promo_spring_queue_current_showCount: "3",
    lastPromoShowTimestamp: "7",
    type_1_lastPromoShowTimestamp: "7",
    queue_current_lastPromoShowTimestamp: "7",
    type_1_queue_current_lastPromoShowTimestamp: "7",
    platform_web_type_1_cooldownPromoId: "spring",
  });
  // `stored` still says 2 and the PUT failed, so 4 shows that the instance counts on from its own
  // 3.
  await data.saveShow(spring);
  expect(written.promo_spring_showCount).toBe("4");
});

it("stored data can be read, and missing or malformed values are ignored", async () => {
  stored = { promo_a_showCount: "often", datasync_ever_had_service: "", platform_web_type_1_cooldownPromoId: "a" };
  const data = new UserData("https://data.example");
  // The times 5 and 6 differ from the clock's 7, so the results show which call they come from. A
  // persistent display leaves `lastPromoShowTimestamp` at 0.
  await data.saveShow(shown("b", 0, { isPersistent: true }), 5);
  await data.saveAction(shown("b", 0), 6);
  await data.saveSubscriptionCode("code");
  expect(
    await Promise.all([
      data.getShowCountByPromo({ promo: "a" }),
      data.getCooldownPromo({ platform: "web", type: 1 }),
      data.getEverHadService(),
      data.lastPromoShowTimestamp(),
      data.lastPersistentPromoShowTimestamp(),
      data.getLastShowTimestampByPromo({ promo: "b" }),
      data.getMainButtonFirstClickTimestamp({ promo: "b" }),
      data.getSubscriptionCode(),
    ]),
  ).toEqual([0, "a", true, 0, 5, 5, 6, "code"]);
});

it("a persistent promotion stores fewer values, and keys are escaped", async () => {
  stored = { "promo_../x_showCount": "often" };
  const data = new UserData("https://data.example");
  await data.saveShow(shown("../x", 0, { isPersistent: true }));
  await data.saveAction(shown("__proto__", 0));
  expect(written).toEqual({
    "promo_..%2Fx_lastShowTimestamp": "7",
    "promo_..%2Fx_showCount": "1",
    lastPersistentPromoShowTimestamp: "7",
    promo___proto___mainButtonFirstClickTimestamp: "7",
  });
});

it("single values can be read and deleted, and errors are ignored", async () => {
  stored = { value: "now", old: "1" };
  const client = new SafeKeyValueClient("https://data.example");
  const deleted: string[] = [];
  // `getValue` takes the field `value` of the answer, hence "now" and not the "1" of `old`. The
  // deletion gives false because of status 500.
  expect([await client.getValue("old"), await client.deleteKey("old")]).toEqual(["now", false]);
  vi.stubGlobal("fetch", async (address: string, { method }: RequestInit) => {
    deleted.push(`${method} ${address.replace(ADDRESS, "")}`);
    return new Response();
  });
  expect([await client.getValue("old"), await client.deleteKey("a/b")]).toEqual([undefined, true]);
  // `deleted` is compared after `getAll` has run, so its two entries show that `getAll` sent no
  // request. `old` is missing from the list although its deletion failed.
  expect([deleted, [...(await client.getAll()).keys()]]).toEqual([["GET /old", "DELETE /a%2Fb"], ["value"]]);
});

it.each([
  ["an array", []],
  ["not JSON", undefined],
])("nothing is written if the stored data is %s", async (_, answer) => {
  // `Response.json(undefined)` throws, so the second case is a rejected `fetch`.
  stored = answer;
  const data = new UserData("https://data.example");
  await data.saveShow(shown("spring", 0));
  // A usable answer comes too late for this instance: after the failed load it still writes
  // nothing.
  stored = {};
  await data.saveAction(shown("spring", 0));
  expect(written).toEqual({});
});
