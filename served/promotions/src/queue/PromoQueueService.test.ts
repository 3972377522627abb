/*
 * Tests the queue without a server: `fetch` is replaced by a stub that records each request body
 * in `asked` and leaves the response open until the test calls the matching function in `replies`.
 * A test configures the queue, answers, and then reads the selection. The queue is one shared
 * object, so each test starts with fresh stubs and ends with the destruction of the services.
 */
import { modalStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore, featureFlags } from "@zorvy/editor-shared";
import { logger, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type PromoQueueConfig, promoQueueService as queue } from "./PromoQueueService.ts";
import { selectPromos } from "./selectPromos.ts";

/** The functions that resolve the requests, in order. */
let replies: ((reply: unknown) => void)[];
let asked: unknown[];
let isClaimed: boolean;
const params = { app: "documents", cellaroVersion: "prod", lang: "ru", tld: "kz" };
const config: PromoQueueConfig = {
  select: selectPromos.bind(undefined, "https://promos.example"),
  params,
  // Read at each call, so a test can change `isClaimed` after this object was made.
  canClaimExclusiveUi: () => !isClaimed,
  canShow: ({ promo }) => promo.name !== "demanding",
};

beforeEach(() => {
  [replies, asked, isClaimed] = [[], [], false];
  // Names two promotions in the address, which gives them precedence in the tests below.
  vi.stubGlobal("location", { search: "?promo=c,away", href: "https://docs.example/?promo=c,away" });
  // An aborted request rejects with the reason of its signal, as the real function does. The test
  // of the timeout depends on this.
  vi.stubGlobal("fetch", (_address: string, { body, signal }: RequestInit) => {
    asked.push(JSON.parse(`${body}`));
    return new Promise((resolve, reject) => {
      replies.push((reply) => resolve(Response.json(reply)));
      signal!.addEventListener("abort", () => reject(signal!.reason));
    });
  });
  appStore.appLoadingState = AppLoadingState.Complete;
  service.mock(featureFlags, { isOff: () => true });
});
afterEach(() => {
  service.destroy();
  vi.unstubAllGlobals();
});

const promo = (name: unknown, format = "popup", more?: object) => ({ format, promo: { name, link: null, ...more } });
/**
 * The stubbed address doesn't contain "/sheets", so such a promotion doesn't apply to the current
 * page.
 */
const away = (name: string) => promo(name, "popup", { showOnURL: { string: "/sheets", method: "includes" } });
const chosen = (...selectedPromos: unknown[]) => ({ isSelected: true, selectedPromos });
const names = () => queue.selection.promos.map(({ promo }) => promo.name);

const textsFor = (...names: string[]) => textsIn("ru", ...names);
const textsIn = (lang: string, ...names: string[]) => ({
  keysets: Object.fromEntries(
    names.map((name) => [name, { keys: { Title: { translations: { [lang]: { form: "Новое" } } } } }]),
  ),
});

/**
 * Answers the latest request unless told otherwise. `reply` is spread last and can replace the
 * default texts. The image store appears with the applied selection, which makes it a sign that
 * the response has been processed.
 */
async function answer(reply: object, request = replies.length - 1): Promise<void> {
  replies[request]!({ translations: textsFor("a", "b", "c", "d", "new", "old"), ...reply });
  await vi.waitFor(() => expect(queue.selection.imageStore).toBeDefined());
}

it("promotions are requested once for the same parameters, and only the latest response is used", async () => {
  appStore.appLoadingState = AppLoadingState.Start;
  queue.configure(config);
  expect(asked).toEqual([]);
  appStore.appLoadingState = AppLoadingState.Complete;
  // A new object with equal contents must not cause a second request.
  queue.configure({ ...config, params: { ...params } });
  expect(asked).toEqual([params]);
  queue.configure({ ...config, params: { ...params, cellaroVersion: "test" } });
  expect(asked[1]).toMatchObject({ cellaroVersion: "test" });
  // The outdated request is answered first and must not put "old" into the selection.
  replies[0]!({ current: chosen(promo("old")) });
  await answer({ current: chosen(promo("new")) });
  expect(names()).toEqual(["new"]);
});

it("promotions are requested again on demand, a hidden queue stays hidden until then, and a request can time out", async () => {
  // Must precede `configure` and `refresh`, so that their timers are under the test's control.
  vi.useFakeTimers();
  const error = vi.spyOn(logger, "error").mockReturnValue();
  queue.configure(config);
  replies[0]!({
    translations: textsFor("a", "b"),
    current: chosen(promo("a")),
    persistent: chosen(promo("b", "tooltip")),
  });
  await vi.waitFor(() => expect(queue.activePromos).toHaveLength(2));
  expect([queue.status, queue.request]).toEqual(["success", params]);
  queue.deactivate("current");
  expect(queue.activePromos.map(({ promo }) => promo.name)).toEqual(["b"]);
  queue.deactivate("persistent");
  expect(queue.isOverlayActive).toBe(false);
  // Not awaited, because this request stays unanswered until the clock is moved forward.
  void queue.refresh();
  expect(asked).toEqual([params, params]);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(error.mock.lastCall![0]).toBe("Flyerbox promos request failed");
  // An `Error` has no enumerable message and would be written as `{}`, so the replacer puts its
  // message in its place.
  expect(JSON.stringify(error.mock.lastCall![2], (_, value) => value?.message ?? value)).toContain("request timeout");
  expect([queue.status, queue.lastError?.message]).toEqual(["error", "Flyerbox promos request timeout"]);
  // The mocked flags are off for every name, so this configuration resets the queue and sends no
  // third request.
  queue.configure({ ...config, featureFlag: "nobody.has-this" });
  expect([queue.status, queue.request, queue.lastError]).toEqual(["idle", undefined, undefined]);
  expect(asked).toHaveLength(2);
});

it("one promotion per format is shown, those named in the address first, and malformed ones are skipped", async () => {
  queue.configure(config);
  await answer({
    current: chosen(promo("a"), promo(5), promo("b", "tooltip"), promo("b", "hologram"), "junk"),
    persistent: chosen(promo("c"), promo("d", "tooltip"), promo("b", "topline")),
    imageStore: { pictures: "none" },
  });
  // "c" is named in the address and takes the popup format from "a", although it comes from the
  // later list. "b" appears once, although it is listed under several formats.
  expect(names()).toEqual(["c", "b"]);
  queue.closePromo(queue.selection.promos[0]!);
  // "a" doesn't move up when "c" closes, although the popup format is free again.
  expect([names(), queue.shouldShow]).toEqual([["b"], true]);
  queue.closePromo(queue.selection.promos[0]!);
  expect(queue.isOverlayActive).toBe(false);
});

it("promotions for other addresses are kept, and malformed ones are logged", async () => {
  const warn = vi.spyOn(logger, "warn").mockReturnValue();
  queue.configure(config);
  const wrong = promo("wrong", "topline", { steps: [{ leftButton: { link: 5 } }] });
  await answer({
    translations: textsFor("away", "later", "wrong", "demanding", "a", "b"),
    current: chosen(
      away("away"),
      promo("a"),
      promo("demanding", "tooltip"),
      promo("b", "tooltip"),
      wrong,
      away("later"),
    ),
  });
  // "demanding" is refused by `canShow` and leaves the tooltip format to "b". Promotions for other
  // addresses don't compete for a format: both popups are kept behind "a".
  expect(names()).toEqual(["a", "b", "away", "later"]);
  expect(JSON.stringify(warn.mock.calls)).toContain("promo.steps.0.leftButton.link: Invalid type");
});

it("a saved promotion is shown with its own texts, and promotions without texts are skipped", async () => {
  const waiting = (name: string, translations?: unknown) => ({ promo: promo(name), date: Date.now(), translations });
  const texts = textsFor("waiting");
  // The replacer drops properties that are null, such as `link`, so the stored promotion lacks
  // them.
  const stored = JSON.stringify({ waiting: waiting("waiting", texts) }, (_, value) => value ?? undefined);
  const setItem = vi.fn();
  vi.stubGlobal("localStorage", { getItem: () => stored, setItem, removeItem() {} });
  queue.configure(config);
  const reply = {
    translations: { keysets: { ...textsIn("en", "foreign").keysets, ...textsFor("away").keysets } },
    current: chosen(promo("wordless"), promo("foreign", "fullscreen"), away("away")),
  };
  await answer(reply);
  // "wordless" has no texts and "foreign" has none in Russian, so neither is selected. The
  // translations are those saved with the promotion, not those of the response.
  expect([names(), queue.selection.translations]).toEqual([["waiting"], texts]);
  expect(JSON.parse(setItem.mock.lastCall![1]).away).toMatchObject({
    promo: { format: "popup" },
    translations: textsFor("away"),
  });

  // `replace` changes the first match, which is the outer key. The saved promotion thereby loses
  // its texts and must be skipped.
  vi.stubGlobal("localStorage", { getItem: () => stored.replace("translations", "_"), setItem() {} });
  // The changed parameter is what triggers another request.
  queue.configure({ ...config, params: { ...params, cellaroVersion: "test" } });
  await answer({});
  expect(names()).toEqual([]);
});

it("a saved promotion is kept if something else has already claimed the user's attention", async () => {
  const waiting = { promo: promo("waiting"), date: Date.now(), translations: textsFor("waiting") };
  const setItem = vi.fn();
  // One mock stands for both writing and removing, so an empty list of calls proves that the
  // storage was left alone.
  vi.stubGlobal("localStorage", { getItem: () => JSON.stringify({ waiting }), setItem, removeItem: setItem });
  isClaimed = true;
  queue.configure(config);
  await answer({});
  expect([names(), setItem.mock.calls]).toEqual([[], []]);
});

// The flags say whether attention is claimed, whether a dialog opens, and whether the overlay
// counts as active. With a dialog the queue remains active but waits, and it may show once the
// dialog closes.
it.each([
  ["nothing is selected", { current: { ...chosen(promo("a")), isSelected: false } }, false, false, false],
  ["something else has already claimed the user's attention", { current: chosen(promo("a")) }, true, false, false],
  ["a dialog is open", { current: chosen(promo("a")) }, false, true, true],
])("no promotion is shown if %s", async (_, reply, isTaken, hasDialog, isOverlayActive) => {
  isClaimed = isTaken;
  queue.configure(config);
  await answer(reply);
  if (hasDialog) modalStore.openModal("");
  expect([queue.isOverlayActive, queue.shouldShow]).toEqual([isOverlayActive, false]);
  modalStore.closeModal();
  expect(queue.shouldShow).toBe(isOverlayActive);
});
