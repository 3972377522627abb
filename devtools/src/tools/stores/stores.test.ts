/*
 * Tests reading and recording against one small service whose members cover plain state, a nested
 * object, a throwing getter and a method. Fake timers make the recorder's delayed updates run on
 * demand.
 */
import { observable, service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { findLatestEvents } from "./EventList.tsx";
import { listStores } from "./listStores.ts";
import { formatMember, readStoreState } from "./readStoreState.ts";
import { StoreChangeRecorder } from "./StoreChangeRecorder.ts";

/**
 * Not a service itself, so the recorder can name an instance only if a store's field holds it.
 */
class Scale {
  @observable.ref accessor value = 1;
}

class ViewStore {
  readonly scale = new Scale();
  @observable.ref accessor page = 1;
  sizes = { a4: { width: 210 } };

  get broken(): number {
    throw new Error("no page");
  }

  turn(): void {}
}

const view = service(ViewStore);

// Destroys the services, so that the next test starts without a store.
afterEach(() => {
  service.destroy();
  vi.useRealTimers();
});

test("state is listed before methods, with the error of a getter that throws", () => {
  service.instantiate(view);
  const { instance } = listStores()[0]!;
  expect(readStoreState(instance).map(({ key, preview, canExpand }) => [key, preview, canExpand])).toEqual([
    ["broken", "<error: Error: no page>", false],
    ["page", "1", false],
    ["scale", "Scale {value: 1}", true],
    ["sizes", "{a4: {width: 210}}", true],
    ["turn", "ƒ turn()", false],
  ]);
  expect(formatMember(instance, "sizes")).toBe('{\n  "a4": {\n    "width": 210\n  }\n}');
});

test("changes are recorded with the name of their store, and not while recording is paused", () => {
  vi.useFakeTimers();
  const recorder = new StoreChangeRecorder();
  const stop = recorder.start();
  const lines = () => {
    vi.runAllTimers();
    return findLatestEvents(recorder.events, "").map(({ type, name, key, oldValue, newValue }) =>
      [type, name, key, oldValue, newValue].filter(Boolean).join(" "),
    );
  };
  // The first access creates the store, hence the "create" event that precedes this update.
  view.scale.value = 2;
  // This object belongs to no store, so its change must not be listed.
  new Scale().value = 3;
  recorder.recording = false;
  view.page = 2;
  expect(lines()).toEqual(["update ViewStore.scale value 1 2", "create ViewStore"]);
  // Creation and both changes fall into one delayed update, which counts a store once. The change
  // made during the pause counts as well.
  expect(recorder.changesOf("ViewStore")).toBe(1);
  recorder.clear();
  recorder.recording = true;
  // 3000 changes exceed both limits: the recorder keeps 2000 events, and the list shows 300 of
  // them.
  for (let page = 0; page < 3000; page++) view.page = page;
  expect(lines().length).toBe(300);
  expect(lines()[0]).toBe("update ViewStore page 2998 2999");
  expect(recorder.events.length).toBe(2000);
  stop();
  service.destroy(view);
  // After `stop`, destroying the store must not schedule another update.
  expect(vi.getTimerCount()).toBe(0);
});
