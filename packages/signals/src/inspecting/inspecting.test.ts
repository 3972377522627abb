/*
 * Checks how developer tools look into running services: listing instances, reading members and
 * watching changes. The tests share two services of one class, `zoom` with id 7 and `sleeping`
 * without an id, and neither has an instance until a test uses it. Destroying the services after
 * each test keeps an instance from leaking into the next list.
 */
import { afterEach, expect, it, vi } from "vitest";
import { autorun, computed, Initable, observable, runInAction, service } from "../index.ts";
import { listServices, membersOf, readWithoutSideEffects, watchMembers } from "./index.ts";

class Zoom extends Initable {
  @observable.ref accessor percent = 100;
  steps = [1, 2];

  @computed get scale(): number {
    return this.percent / 100;
  }

  get other(): number {
    return sleeping.percent;
  }

  reset(): void {}
}

const zoom = service(Zoom, {}, 7);
const sleeping = service(Zoom);

afterEach(() => service.destroy());

it("lists services without creating any, and notifies observers of the list", () => {
  const seen: (number | undefined)[][] = [];
  const stop = autorun(() => seen.push(listServices().map(({ id }) => id)));
  service.instantiate(zoom);
  service.destroy(zoom);
  stop();
  expect(seen).toEqual([[], [7], []]);
});

it("reads an object's members without observing them or creating services", () => {
  service.instantiate(zoom);
  const { instance } = listServices()[0]!;
  const members = membersOf(instance);
  // The order of these keys matters, because the steps below read `scale` as `own[2]` and `other`
  // as `own[3]`.
  const own = ["percent", "steps", "scale", "other", "reset"].map(
    (key) => members.find((member) => member.key === key)!,
  );
  expect(own.filter(({ isState }) => isState).map(({ key }) => key)).toEqual(["percent", "steps"]);
  expect(own.filter(({ isComputed }) => isComputed).map(({ key }) => key)).toEqual(["scale"]);
  const runs = vi.fn(() => readWithoutSideEffects(() => own[2]!.read()));
  autorun(runs);
  zoom.percent = 50;
  expect(runs).toHaveBeenCalledOnce();
  // The getter `other` reaches `sleeping`, which has no instance yet, so the read is refused. The
  // plain read at the end creates it and returns 100.
  expect(() => readWithoutSideEffects(() => own[3]!.read())).toThrow("Service Zoom was lazily instantiated");
  expect(listServices()).toHaveLength(1);
  expect(own[3]!.read()).toBe(100);
});

it("reports member changes while there is a listener", () => {
  const listener = vi.fn();
  const stop = watchMembers(listener);
  runInAction(() => (zoom.percent = 50));
  // Setting 50 again changes nothing, so the listener keeps its single call, with the new value
  // before the old one.
  zoom.percent = 50;
  stop();
  zoom.percent = 60;
  expect(listener.mock.calls).toEqual([[listServices()[0]!.instance, "percent", 50, 100]]);
});
