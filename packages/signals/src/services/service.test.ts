/*
 * Checks how service instances are created, configured, replaced, mocked, ended, rebuilt and kept
 * apart by zones. `Counter` appends to the shared `steps` array when it is constructed,
 * initialised and ended, so that tests can assert the order and number of these events. Tests
 * declare their own services. The hook after each test ends the instances of the root zone first
 * and empties `steps` second, because ending them appends to it; instances in other zones aren't
 * reached by it.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { Initable } from "../lifetimes/Initable.ts";
import { runInReactivity } from "../scopes/reactivity.ts";
import { collectUnsubscribe, UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { observable } from "../state/observable.ts";
import { autorun, reaction } from "../state/reactions.ts";
import { containerEpoch, createZone, service } from "./service.ts";

const steps: string[] = [];

class Counter extends Initable {
  /**
   * A private field makes `add` throw if its receiver is the proxy, so the tests also prove that
   * methods are bound to the instance.
   */
  #step = 1;
  accessor label = "counter";
  count = 0;
  /**
   * An own property that holds a function is returned as it is, without binding. The arrow
   * function keeps the instance itself.
   */
  ticks = () => this.count;

  constructor() {
    super();
    steps.push("construct");
  }

  override init() {
    super.init();
    steps.push("init");
    collectUnsubscribe(() => steps.push("end"));
  }

  add(): number {
    return (this.count += this.#step);
  }
}

class DoubleCounter extends Counter {
  override add(): number {
    super.add();
    return super.add();
  }
}

afterEach(() => {
  service.destroy();
  steps.length = 0;
});

describe("a service", () => {
  it("is created by its first use, configured and initialised once", () => {
    const counter = service(Counter);
    service.configure(counter, (instance) => {
      steps.push("configure");
      instance.count = 10;
    });
    // `isService` only asks the proxy for its handler, which creates no instance, so `steps` is
    // still empty.
    expect([service.isService(counter), service.isService({}), service.isService(undefined), steps]).toEqual([
      true,
      false,
      false,
      [],
    ]);
    // Reading `add` creates the instance and runs the callback that sets 10, then the call adds 1.
    expect([counter.add(), counter.count, counter.label]).toEqual([11, 11, "counter"]);
    // Callbacks are read only during creation, so this one is stored without running, and
    // `instantiate` returns early.
    service.configure(counter, () => steps.push("too late"));
    service.instantiate(counter);
    expect(steps).toEqual(["construct", "configure", "init"]);
  });

  it("behaves like its instance in every way that objects are used", () => {
    const counter = service(Counter);
    const { add, ticks } = counter;
    add();
    // Bound methods are cached by their original function, so two reads give the identical
    // function.
    expect([counter.add, ticks()]).toEqual([add, 1]);
    // `label` is missing because an accessor lives on the prototype, not on the instance.
    expect("count" in counter && Object.keys(counter)).toEqual(["count", "ticks"]);
    vi.spyOn(counter, "add").mockReturnValue(7);
    // `as` returns the same proxy whatever class it gets, so the spy answers here too, not
    // `DoubleCounter`.
    expect([counter.add(), counter.as(DoubleCounter).add()]).toEqual([7, 7]);
  });

  it("isn't affected by the scope and reactivity of the code that first uses it", () => {
    const counter = service(Counter);
    const reader = new UnsubscriberScope();
    reader.run(() => runInReactivity({ reactive: false }, () => counter.count));
    // The instance's clean-ups belong to the service's own scope, so ending the reader's scope
    // leaves it alive.
    reader.unsubscribeAll();
    expect([counter.destroyed, counter.initialized, steps.at(-1)]).toEqual([false, true, "init"]);
  });

  it("can only change its class before its first use, unless it is replaceable", () => {
    const counter = service(Counter);
    expect(service.override(counter, DoubleCounter)).toBe(counter);
    expect(counter.add()).toBe(2);
    expect(() => service.override(counter, Counter)).toThrow(
      "You should override service Counter before its instantiate",
    );
    // The rejected override left the instance untouched: 2 + 2 = 4.
    expect(counter.add()).toBe(4);

    const early = service(Counter, { replaceable: true });
    early.add();
    service.override(early, DoubleCounter);
    // The replacement starts from 0, so the result is 2, not 1 + 2 = 3, and the old instance has
    // ended.
    expect([early.add(), steps.includes("end")]).toEqual([2, true]);
    service.destroy(early);
    expect(early.add()).toBe(2);
  });

  it("can be mocked", () => {
    const counter = service(Counter);
    const mock = { add: () => 5, init: vi.fn() };
    expect(service.mock(counter, mock)).toBe(mock);
    // A mock counts as an existing instance, so nothing is constructed and its `init` is skipped.
    expect([counter.add(), steps]).toEqual([5, []]);
    expect(mock.init).not.toHaveBeenCalled();
  });

  it("runs the function that a plain class has returned from `init`", () => {
    const end = vi.fn();
    const plain = service(
      class {
        value = 1;
        /**
         * The class doesn't extend `Initable`, so the handler calls `init` itself and keeps the
         * returned function as a clean-up.
         */
        init = () => end;
      },
    );
    expect(plain.value).toBe(1);
    service.destroy(plain);
    expect(end).toHaveBeenCalledOnce();
  });

  it("can be used again after `destroy`, with the previous overrides", () => {
    const [first, second] = [service(Counter), service(Counter)];
    service.override(second, DoubleCounter);
    second.add();
    first.add();
    service.destroy();
    expect([first.add(), second.add()]).toEqual([1, 2]);
    expect(steps.filter((step) => step === "end")).toHaveLength(2);
  });
});

describe("a rebuild", () => {
  it("replaces all services at once and notifies their readers", () => {
    const [counter, other] = [service(Counter), service(Counter)];
    const seen: number[] = [];
    const stop = autorun(() => seen.push(counter.add() + other.add()));
    const epoch = containerEpoch.get();
    service.rebuild(() => void service.override(counter, DoubleCounter));
    // The first run gives 1 + 1 = 2, and the run after the rebuild 2 + 1 = 3. Both services
    // changed, but the surrounding action lets the autorun run only once.
    expect([seen, containerEpoch.get()]).toEqual([[2, 3], epoch + 1]);
    service.rebuild(() => {});
    // An override made inside a rebuild belongs to the state that the next rebuild discards, so
    // `counter` is a plain `Counter` again: 1 + 1 = 2.
    expect(seen).toEqual([2, 3, 2]);
    stop();
  });

  it("rejects functions that read a service or are asynchronous", () => {
    const counter = service(Counter);
    counter.add();
    expect(() => service.rebuild(() => void counter.count)).toThrow(
      "Service Counter was lazily instantiated inside service.rebuild(): apply override/configure first, " +
        "read services only after rebuild completes",
    );
    expect(() => service.rebuild(async () => {})).toThrow("service.rebuild(fn): fn must be synchronous");
    // The result is 1, not 2, because a failing rebuild has already ended the old instance.
    // Reading works again since the refusal is lifted even after an error.
    expect(counter.add()).toBe(1);
  });
});

describe("a zone", () => {
  class Store {
    @observable.ref accessor value = 0;
  }

  it("has separate instances, with the overrides of the root zone", () => {
    const counter = service(Counter);
    service.override(counter, DoubleCounter);
    counter.add();
    const zone = createZone();
    const addInZone = zone.isolated((times: number) => counter.add() * times);
    // The zone's instance counts 2, then 4, times 10 is 40. The root instance goes from 2 to 4 on
    // its own.
    expect([zone.isolate(() => counter.add()), addInZone(10), counter.add()]).toEqual([2, 40, 4]);
    zone.isolate(() => service.configure(counter, () => {}));
    zone.destroy();
    expect([steps.filter((step) => step === "end").length, counter.add()]).toEqual([1, 6]);
    expect(zone.isolate(() => counter.add())).toBe(2);
    zone.destroy();
  });

  it("creates plain services if it is used in plain code", () => {
    const store = service(Store);
    const zone = createZone();
    // Outside the root zone, the first reader decides the reactivity, so this instance is plain
    // and its later change triggers no effect.
    const inZone = runInReactivity({ reactive: false }, () => zone.isolate(() => store.value));
    const [effect, effectInZone] = [vi.fn(), vi.fn()];
    reaction(() => store.value, effect);
    zone.isolate(() => reaction(() => store.value, effectInZone));
    zone.isolate(() => (store.value = 1));
    expect([inZone, store.value, effect.mock.calls.length]).toEqual([0, 0, 0]);
    store.value = 2;
    expect([effectInZone.mock.calls.length, effect.mock.calls.length]).toEqual([0, 1]);
  });
});
