import { logger, observable } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { sleep } from "@zorvy/utils";
import { type ComponentProps, type ComponentType, createElement } from "react";

/** A component whose module is loaded when it is first rendered, or by `load`. */
export type LazyComponent<Props> = ComponentType<Props> & { load(): Promise<void>; isLoaded(): boolean };

const loading = new Set<Promise<unknown>>();

/**
 * Declares a component without importing it: `lazyComponent(() => import("./Ruler.tsx"), "Ruler")`. It renders nothing
 * until its module is loaded. React's own `lazy` would delay it by 300 ms, even if the module loads faster.
 */
export function lazyComponent<Name extends string, Module extends Record<Name, ComponentType<any>>>(
  importModule: () => Promise<Module>,
  name: Name,
): LazyComponent<ComponentProps<Module[Name]>> {
  const loaded = observable.box<ComponentType<any> | undefined>(undefined, { deep: false });
  const load = async () => {
    loaded.set((await trackLoading(importModule()))[name]);
  };
  const render = (props: ComponentProps<Module[Name]>) => {
    const component = loaded.get();
    if (component) return createElement(component, props);
    load().catch((error) => logger.error(`Unable to load ${name}`, "ui", { error }));
    return null;
  };
  return Object.assign(observer(render), { load, isLoaded: () => loaded.get() !== undefined });
}

/** Makes `whenComponentsAreRendered` wait for a promise that a component depends on. */
export function trackLoading<Needed>(needed: Promise<Needed>): Promise<Needed> {
  loading.add(needed);
  return needed.finally(() => loading.delete(needed));
}

/** Resolves when all requested components have been rendered, including those that they request themselves. */
export async function whenComponentsAreRendered(): Promise<void> {
  do {
    await Promise.allSettled(loading);
    // React renders in one task and runs effects in another.
    for (let turn = 0; turn < 2; turn++) await sleep(0);
  } while (loading.size);
}
