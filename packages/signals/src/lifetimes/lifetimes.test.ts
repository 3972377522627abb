/*
 * Checks how lifetimes end: clean-up scopes, the `Destroyable` and `Initable` objects built on
 * them, and the context store. `Destroyable` hands its clean-ups to a scope, and `Initable` runs
 * `init` inside that scope, so that `destroy` releases what `init` subscribed. Misuse and failing
 * clean-ups are logged instead of thrown, which is why `console.error` is replaced by a spy around
 * each test.
 */
import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from "vitest";
import { createContextStore } from "../scopes/contextStore.ts";
import { collectUnsubscribe, UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { autorun } from "../state/reactions.ts";
import { Destroyable } from "./Destroyable.ts";
import { Initable } from "./Initable.ts";

let complaints: MockInstance;
beforeEach(() => {
  complaints = vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => complaints.mockRestore());

describe("a scope of clean-ups", () => {
  it("runs all of them in order, including those that are added while it runs and those after a failure", () => {
    const done: string[] = [];
    const scope = new UnsubscriberScope();
    scope.add(() => {
      done.push("first");
      // Added while the scope is already running, so it comes after "third", which was registered
      // earlier.
      scope.add(() => done.push("late"));
    });
    const failure = new Error("second");
    scope.add(() => {
      throw failure;
    });
    scope.add(() => done.push("third"));
    scope.unsubscribeAll();
    // The second call finds no entries left, so neither the results nor the logged failure appear
    // twice.
    scope.unsubscribeAll();
    expect(done).toEqual(["first", "third", "late"]);
    expect(complaints.mock.calls).toEqual([["Error during unsubscribing", "unsubscriber", { error: failure }]]);
  });

  it("contains each clean-up once, in insertion order, however many there are", () => {
    const done: number[] = [];
    const scope = new UnsubscriberScope();
    const entries = Array.from({ length: 20 }, (_, index) => () => done.push(index));
    // Adds 20 entries twice. The duplicates are ignored and keep their first position, so after
    // entry 3 is deleted the result is 0 to 19 without 3.
    for (const entry of [...entries, ...entries]) scope.add(entry);
    scope.delete(entries[3]!);
    scope.unsubscribeAll();
    expect(done).toEqual(entries.map((_, index) => index).filter((index) => index !== 3));
  });

  it("is optional: without one, collectUnsubscribe only returns its argument", () => {
    const entry = vi.fn<() => void>();
    expect(collectUnsubscribe(entry)).toBe(entry);
    expect(entry).not.toHaveBeenCalled();
  });
});

describe("Destroyable", () => {
  it("destroys what it owns, once, and notifies its observers", () => {
    const owner = new Destroyable();
    const owned = new Destroyable();
    const [entry, dropped] = [vi.fn<() => void>(), vi.fn<() => void>()];
    const seen: boolean[] = [];
    owner.onDestroy(owned);
    owner.onDestroy(entry);
    // Calls the returned function at once, which removes the entry before the owner is destroyed.
    owner.onDestroy(dropped)();
    // `active` reads the observable lifecycle state, so the autorun records true at first and
    // false after the first `destroy`. The second `destroy` returns early and notifies nobody.
    autorun(() => seen.push(owner.active));
    owner.destroy();
    owner.destroy();
    expect([owned.destroyed, entry.mock.calls.length, seen]).toEqual([true, 1, [true, false]]);
    expect(dropped).not.toHaveBeenCalled();
  });

  it("drops a clean-up when another object is destroyed first", () => {
    const [owner, node, other] = [new Destroyable(), new Destroyable(), new Destroyable()];
    const entry = vi.fn<() => void>();
    owner.onDestroy(entry, [node, other]);
    // Destroying `node` drops the entry from `owner` and also removes the hook on `other`.
    node.destroy();
    owner.destroy();
    expect(entry).not.toHaveBeenCalled();

    const second = new Destroyable();
    second.onDestroy(entry, [other]);
    second.destroy();
    // The entry has already run with `second`, so the hook that fires here has nothing left to
    // drop and the count stays at one.
    other.destroy();
    expect(entry).toHaveBeenCalledOnce();
  });
});

describe("Initable", () => {
  class Store extends Initable {
    readonly released: string[] = [];
    override init() {
      super.init();
      // Registered while `init` runs, whereas `runInit` adds the returned function after `init`
      // has finished. That gives the order "collected", "returned".
      collectUnsubscribe(() => this.released.push("collected"));
      return () => this.released.push("returned");
    }
  }

  it("ends the subscriptions of `init` with `destroy`", () => {
    const store = new Store();
    store.ensureInit();
    store.ensureInit();
    expect([store.initialized, store.released]).toEqual([true, []]);
    store.destroy();
    expect([store.destroyed, store.released]).toEqual([true, ["collected", "returned"]]);
    expect(complaints).not.toHaveBeenCalled();
  });

  it("logs misuse and continues", () => {
    class Forgetful extends Initable {
      readonly _typeName = "Forgetful";
      /**
       * Leaves out `super.init()`, so the state stays "created" and `ensureInit` complains after
       * running it.
       */
      override init() {}
    }
    const store = new Store();
    store.runInit();
    store.runInit();
    store.destroy();
    // Logs two complaints: `ensureInit` notices the destroyed state, then `init` does so again.
    // The store still becomes alive, as complaints don't stop the start.
    store.ensureInit();
    new Forgetful().ensureInit();
    expect(store.initialized).toBe(true);
    expect(complaints.mock.calls).toEqual([
      ["Initable: Init has been called several times", "", ""],
      ["Initable: Are you sure you want to reinit destroyed initable instance", "", ""],
      ["Initable: Reinitializing after destroy", "", ""],
      ["Initable: You are probably forget to call super.init() in your init override", "Forgetful", ""],
    ]);
  });
});

it("a context restores its previous value, also after a failure", () => {
  const store = createContextStore("default");
  const inner = store.binding("inner");
  const seen = store.run("outer", () => {
    expect(() =>
      inner(() => {
        // The message carries the current value out of the failing call, so matching "inner"
        // proves that the binding was in effect.
        throw new Error(store.get());
      }),
    ).toThrow("inner");
    return store.get();
  });
  expect([seen, store.get()]).toEqual(["outer", "default"]);
});
