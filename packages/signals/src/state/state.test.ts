/*
 * Checks what decorated members, the read cache and the reactions signal, mostly by counting how
 * often an observing view runs again. `Shape` combines the decorators in one class, and
 * `makePlain` creates the same object without reactivity, so a test can compare both. `watch`
 * turns a read into a reaction and returns a live counter, which is checked after a change.
 * Changes reach the views synchronously, so only promises need to be awaited.
 */
import { describe, expect, it, vi } from "vitest";
import { runInReactivity } from "../scopes/reactivity.ts";
import { UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { action } from "./action.ts";
import { bound } from "./bound.ts";
import { ComputedReadCache } from "./ComputedReadCache.ts";
import { computed } from "./computed.ts";
import { reactivityOf } from "./LazyMember.ts";
import { observable } from "./observable.ts";
import { autorun, reaction, when } from "./reactions.ts";
import { untracked } from "./tracking.ts";

class Shape {
  @observable.ref accessor width = 2;
  @observable.ref accessor height = 3;
  @observable accessor tags: string[] = [];
  @observable.shallow accessor corners = new Map<string, { x: number }>();
  @observable.struct accessor origin = { x: 0 };
  @observable.group accessor colour: string | undefined;
  @observable.group accessor border: Shape | undefined;
  /**
   * Not decorated, so the getter can raise it while it is being observed without signalling a
   * change.
   */
  areaRuns = 0;

  @computed get area(): number {
    this.areaRuns++;
    return this.width * this.height;
  }

  @action scale(factor: number): Shape {
    this.width *= factor;
    this.height *= factor;
    // Created inside the action, so it takes on the reactivity of the object whose method was
    // called.
    return new Shape();
  }

  @bound label(): string {
    return `${this.width}x${this.height}`;
  }

  @action.bound grow(): void {
    this.scale(2);
  }
}

const makePlain = () => runInReactivity({ reactive: false }, () => new Shape());

/** Counts how often a view runs after the first time. */
function watch(view: () => unknown) {
  // The first run happens during `autorun` and raises this to 0, so later values count only the
  // repeated runs.
  const runs = { count: -1 };
  autorun(() => {
    view();
    runs.count++;
  });
  return runs;
}

describe("a decorated member", () => {
  // Each row has a view, a change and the number of repeated runs expected on a reactive shape.
  // `scale(2)` writes width 4 and height 6 but counts once, because an action reports its changes
  // together.
  it.each<[string, (shape: Shape) => unknown, (shape: Shape) => unknown, number]>([
    ["a field", (s) => s.width, (s) => (s.width = 9), 1],
    ["the same value", (s) => s.width, (s) => (s.width = 2), 0],
    ["another field", (s) => s.width, (s) => (s.height = 9), 0],
    ["contents of a deep field", (s) => s.tags.length, (s) => s.tags.push("a"), 1],
    ["entries of a shallow field", (s) => s.corners.get("a"), (s) => s.corners.set("a", { x: 1 }), 1],
    ["an equal structure", (s) => s.origin, (s) => (s.origin = { x: 0 }), 0],
    ["another structure", (s) => s.origin, (s) => (s.origin = { x: 1 }), 1],
    ["a member of the same group", (s) => s.colour, (s) => (s.border = new Shape()), 1],
    ["a computed value", (s) => s.area, (s) => (s.width = 9), 1],
    ["an action with two changes", (s) => [s.width, s.height], (s) => s.scale(2), 1],
    ["a detached action", (s) => [s.width, s.height], ({ grow }) => grow(), 1],
  ])("notifies observers only of relevant changes: %s", (_name, read, change, expected) => {
    const shape = new Shape();
    const runs = watch(() => read(shape));
    change(shape);
    expect(runs.count).toBe(expected);

    // The same row on a plain shape. The view still runs in a live reaction, but reads of plain
    // members report nothing, so no change can repeat it.
    const plain = makePlain();
    const plainRuns = watch(() => read(plain));
    change(plain);
    expect(plainRuns.count).toBe(0);
  });

  it("notifies the reader of a grouped field of every change inside the object that it contains", () => {
    const shape = new Shape();
    const border = (shape.border = new Shape());
    const runs = watch(() => shape.border);
    // The view reads only `border`, never `colour`. It runs again because reading an object from a
    // grouped field also observes all groups of that object.
    border.colour = "red";
    expect(runs.count).toBe(1);
  });

  it("caches a computed value while it is observed", () => {
    const shape = new Shape();
    watch(() => [shape.area, shape.area]);
    // This third read is untracked but still uses the cache, which the running view keeps alive.
    // `area` comes first in the array, so `areaRuns` would include a recomputation caused by it.
    expect([shape.area, shape.areaRuns]).toEqual([6, 1]);
  });

  it("stays plain on a plain object, and so do the objects that its methods create", () => {
    const plain = makePlain();
    // The call is made outside `runInReactivity`, so the result is plain only because the action
    // applies the reactivity of its own object.
    expect(reactivityOf(plain.scale(2)).reactive).toBe(false);
    expect([plain.width, plain.area]).toEqual([4, 24]);
    plain.tags.push("a");
    expect(plain.tags).toEqual(["a"]);
  });

  it("fixes the reactivity of a new object, also if the class has only methods", () => {
    class Maker {
      @action make(): Shape {
        return new Shape();
      }
    }
    // `Maker` has no accessor to fix its reactivity, so the method decorator must do it during
    // construction. Otherwise `make()` would fix it later, outside this callback, as reactive.
    const plain = runInReactivity({ reactive: false }, () => new Maker());
    expect(reactivityOf(plain.make()).reactive).toBe(false);
    expect(reactivityOf(new Maker().make()).reactive).toBe(true);
  });

  it("can be a field with a function that is an action", () => {
    class Resizer {
      shape = new Shape();
      /**
       * The second `scale` acts on the new shape that the first one returns, so `this.shape` is
       * doubled only once, from 2 to 4.
       */
      @action grow = (): void => void this.shape.scale(2).scale(2);
      @action.bound double = function (this: Resizer): void {
        this.shape.width *= 2;
        this.shape.height *= 2;
      };
    }
    const resizer = new Resizer();
    const { shape, grow } = resizer;
    const runs = watch(() => [shape.width, shape.height]);
    grow();
    // Calls the function without its object, which works only because the field is bound. The
    // width goes from 4 to 8, in a second batch.
    [resizer.double].forEach((double: () => void) => double());
    expect([shape.width, runs.count]).toEqual([8, 2]);
  });

  it("can be a bound method, also if a subclass that extends it is used first", () => {
    class Base {
      name = "base";
      @bound label(): string {
        return this.name;
      }
    }
    class Derived extends Base {
      override name = "derived";
      override label(): string {
        return `my ${super.label()}`;
      }
    }
    // Creating a `Derived` first installs the getter, which must end up on `Base.prototype`, where
    // the decorated method is. `super.label()` then reads a copy bound to the derived object.
    expect(new Derived().label()).toBe("my derived");
    expect([new Base().label].map((label) => label())).toEqual(["base"]);
    const { label } = new Shape();
    expect([label(), label.name]).toEqual(["2x3", "Bound(label)"]);
    const shape = new Shape();
    expect(shape.label).toBe(shape.label);
  });
});

it("a ComputedReadCache forwards reads to the current object, and notifies observers of a member only if it changes", () => {
  // With `deep: false` the stored objects stay ordinary, so only replacing the whole object sends
  // a signal.
  const current = observable.box<{ name: string; size?: number } | undefined>({ name: "a" }, { deep: false });
  const stand = new Proxy<{ name?: string; size?: number }>({}, new ComputedReadCache(() => current.get()));
  const seen: unknown[] = [];
  const stop = autorun(() => seen.push([stand.name, "size" in stand]));
  // A different object with the same name and still no `size`: both computed values stay equal, so
  // this step adds no entry to `seen`.
  current.set({ name: "a" });
  current.set({ name: "a", size: 1 });
  current.set(undefined);
  stop();
  expect(seen).toEqual([
    ["a", false],
    ["a", true],
    [undefined, false],
  ]);
  current.set({ name: "b" });
  // The proxy's own target is empty. The text comes from `toJSON`, which returns the function that
  // reads the current object.
  expect(JSON.stringify({ stand })).toBe('{"stand":{"name":"b"}}');
});

describe("reactions", () => {
  it("end with the scope in which they were created", () => {
    const shape = new Shape();
    const effect = vi.fn();
    const scope = new UnsubscriberScope();
    scope.run(() => reaction(() => shape.width, effect));
    shape.width = 3;
    scope.unsubscribeAll();
    shape.width = 4;
    expect(effect.mock.calls.map(([value, previous]) => [value, previous])).toEqual([[3, 2]]);
  });

  it("run once in plain code", () => {
    // Created outside the plain callback, so the shape is reactive. The single run is therefore
    // due to the reactions ending at once.
    const shape = new Shape();
    const view = vi.fn(() => shape.width);
    const effect = vi.fn();
    runInReactivity({ reactive: false }, () => {
      autorun(view);
      reaction(() => shape.width, effect);
    });
    shape.width = 3;
    expect([view.mock.calls.length, effect.mock.calls.length]).toEqual([1, 0]);
  });

  it("wait for a condition, with an effect or as a promise", async () => {
    const shape = new Shape();
    const effect = vi.fn();
    when(() => shape.width > 4, effect);
    const waiting = when(() => shape.width > 4);
    // The width only reaches 6, so this condition is never met and the promise is still pending
    // when it is cancelled.
    const cancelled = when(() => shape.width > 9);
    shape.width = 5;
    shape.width = 6;
    await waiting;
    expect(effect).toHaveBeenCalledOnce();
    // Rejects the promise immediately. The next statement must attach its handler without an
    // `await` in between, or the rejection would count as unhandled.
    cancelled.cancel();
    await expect(cancelled).rejects.toThrow("WHEN_CANCELLED");
  });

  it("don't depend on what they read untracked", () => {
    const shape = new Shape();
    const width = untracked.func(() => shape.width);
    const runs = watch(() => [untracked(() => shape.height), width()]);
    // Two separate writes outside an action, so tracked reads would have repeated the view twice.
    shape.width = shape.height = 9;
    expect(runs.count).toBe(0);
  });
});
