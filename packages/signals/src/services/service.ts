import { observable, runInAction } from "mobx";
import { handlerKey, ServiceHandler } from "./ServiceHandler.ts";
import type { ServiceClass } from "./ServiceState.ts";
import { rootZone, Zone, zoneScope } from "./Zone.ts";

/** The single instance of a service: it is used like the instance, which its first use creates. */
export type Service<Instance extends object> = Instance & {
  /** Returns this service, typed as one of its variants. */
  as<Variant extends Instance>(VariantClass?: abstract new (...args: any[]) => Variant): Service<Variant>;
};

/** Goes up by one with each rebuild of the root zone. Observe it to make again what was built on the old services. */
export const containerEpoch = observable.box(0, { name: "containerEpoch" });

/**
 * Declares a service: `export const logger = service(Logger)`. Nothing is created until something is read from it.
 *
 * Before that, `override` chooses another class and `configure` prepares the instance. `init` runs once when it is
 * created, `destroy` when it is ended. With `replaceable` an `override` may come later, and takes the place of an
 * instance that is in use: for services that are needed before the process could choose. The `id` is the build's.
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

/** Prepares the instance when it is created, before its `init`. An instance that exists is left alone. */
service.configure = <Instance extends object>(
  proxy: Service<Instance>,
  callback: (service: Service<Instance>) => void,
): void => {
  handlerOf(proxy).state.configures.push(callback);
};

/** Puts a ready object in the place of the instance, without starting it. */
service.mock = <Instance extends object, Mock extends Partial<Instance>>(
  proxy: Service<Instance>,
  mock: Mock,
): Mock => {
  handlerOf(proxy).mock(mock);
  return mock;
};

service.isService = (value: unknown): value is Service<object> =>
  value != null && (value as any)[handlerKey] instanceof ServiceHandler;

/** Ends these services, or all of the current zone. The next use of one creates it anew. */
service.destroy = (...services: object[]): void => {
  runInAction(() => {
    const handlers = services.length ? services.map(handlerOf) : [...zoneScope.get().services];
    for (const handler of handlers) {
      if (handler.runDestroyCallbacks()) handler.clearAfterDestroy();
    }
  });
};

/**
 * Ends all services of the current zone, and lets `fn` choose what comes back: it may override, configure and mock, but
 * neither read a service nor wait for anything. Observers of the old services then read the new ones.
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
 * Makes a zone: code that it runs has services of its own. They start with the classes and configurations of the root
 * zone. What the code leaves for later (a timer, an awaited result) runs outside again, unless it is `isolated`.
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
