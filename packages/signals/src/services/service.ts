import { observable, runInAction } from "mobx";
import { handlerKey, ServiceHandler } from "./ServiceHandler.ts";
import type { ServiceClass } from "./ServiceState.ts";
import { rootZone, Zone, zoneScope } from "./Zone.ts";

/** The single instance of a service. It has the members of the instance, which is created by the first use. */
export type Service<Instance extends object> = Instance & {
  /** Returns this service with the type of a subclass. */
  as<Variant extends Instance>(VariantClass?: abstract new (...args: any[]) => Variant): Service<Variant>;
};

/** Incremented by each rebuild of the root zone. Observe it to recreate objects that depend on the old services. */
export const containerEpoch = observable.box(0, { name: "containerEpoch" });

/**
 * Declares a service: `export const logger = service(Logger)`. The instance is created when a member is first read.
 *
 * Before that, `override` can replace the class, and `configure` can prepare the instance. `init` runs once after the
 * creation, and `destroy` at the end. With `replaceable`, `override` may also replace an instance that is already in
 * use: for services that are needed before the process has chosen a class. `id` is added by the build.
 */
export function service<Instance extends object>(
  DeclaredClass: ServiceClass<Instance>,
  { replaceable = false } = {},
  id?: number,
): Service<Instance> {
  return new ServiceHandler(DeclaredClass, replaceable, id).proxy;
}

const handlerOf = (proxy: object): ServiceHandler => (proxy as any)[handlerKey];

/** Creates services now, in this order, instead of at their first use. */
service.instantiate = (...services: object[]): void => {
  for (const proxy of services) handlerOf(proxy).ensureInstantiate();
};

/** Replaces the class of a service that has no instance yet. */
service.override = <Instance extends object>(
  proxy: Service<Instance>,
  FinalClass: ServiceClass<Instance>,
): Service<Instance> => {
  handlerOf(proxy).override(FinalClass);
  return proxy;
};

/** Adds a callback that runs when the instance is created, before its `init`. Doesn't affect an existing instance. */
service.configure = <Instance extends object>(
  proxy: Service<Instance>,
  callback: (service: Service<Instance>) => void,
): void => {
  handlerOf(proxy).state.configures.push(callback);
};

/** Replaces the instance by an object, without initialising it. */
service.mock = <Instance extends object, Mock extends Partial<Instance>>(
  proxy: Service<Instance>,
  mock: Mock,
): Mock => {
  handlerOf(proxy).mock(mock);
  return mock;
};

service.isService = (value: unknown): value is Service<object> =>
  value != null && (value as any)[handlerKey] instanceof ServiceHandler;

/** Ends the given services, or all services of the current zone. The next use of a service creates a new instance. */
service.destroy = (...services: object[]): void => {
  runInAction(() => {
    const handlers = services.length ? services.map(handlerOf) : [...zoneScope.get().services];
    for (const handler of handlers) {
      if (handler.runDestroyCallbacks()) handler.clearAfterDestroy();
    }
  });
};

/**
 * Ends all services of the current zone, then calls `fn`, which may override, configure and mock services, but must not
 * read them or be asynchronous. Afterwards, observers of the old services read the new ones.
 */
service.rebuild = (fn: () => void): void => {
  runInAction(() => {
    const zone = zoneScope.get();
    const handlers = [...zone.services];
    ServiceHandler.refusal =
      "inside service.rebuild(): apply override/configure first, read services only after rebuild completes";
    try {
      const atoms = handlers.map((handler) => handler.runDestroyCallbacks());
      for (const handler of handlers) handler.clearAfterDestroy();
      const result = fn() as unknown as PromiseLike<unknown> | undefined;
      if (typeof result?.then === "function") {
        throw new Error(
          "service.rebuild(fn): fn must be synchronous — an async fn escapes the bootstrap window at its first await",
        );
      }
      for (const atom of atoms) atom?.reportChanged();
      if (zone === rootZone) containerEpoch.set(containerEpoch.get() + 1);
    } finally {
      ServiceHandler.refusal = undefined;
    }
  });
};

/**
 * Creates a zone, in which code has separate instances of all services. They begin with the classes and configurations
 * of the root zone. Callbacks that run later, such as timers and code after an `await`, use the outer zone again,
 * unless they are wrapped with `isolated`.
 */
export function createZone() {
  const zone = new Zone();
  return {
    /** Runs `fn` with the services of this zone. */
    isolate: <Result>(fn: () => Result): Result => zoneScope.run(zone, fn),
    /** Wraps a function so that it always runs with the services of this zone. */
    isolated:
      <Args extends unknown[], Result>(fn: (...args: Args) => Result) =>
      (...args: Args): Result =>
        zoneScope.run(zone, fn, ...args),
    /** Ends the services of this zone, and only those. */
    destroy: (): void => zoneScope.run(zone, () => service.destroy()),
  };
}
