import { logger, observable } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { sleep } from "@zorvy/utils";
import { type ComponentProps, type ComponentType, createElement } from "react";

/** A component whose module is loaded when it is first rendered, or when `load` asks for it. */
export type LazyComponent<Props> = ComponentType<Props> & { load(): Promise<void>; isLoaded(): boolean };

const loading = new Set<Promise<unknown>>();

/**
 * Names a component without importing it: `lazyComponent(() => import("./Ruler.tsx"), "Ruler")`. It shows nothing until
 * its module is there. React's own `lazy` would hold it back for 300 ms, however soon that is.
 */
export function lazyComponent<Name extends string, Module extends Record<Name, ComponentType<any>>>(
  importModule: () => Promise<Module>,
  name: Name,
): LazyComponent<ComponentProps<Module[Name]>> {
  const loaded = observable.box<ComponentType<any> | undefined>(undefined, { deep: false });
  const load = async () => {
    loaded.set((await beforeShown(importModule()))[name]);
  };
  const render = (props: ComponentProps<Module[Name]>) => {
    const component = loaded.get();
    if (component) return createElement(component, props);
    load().catch((error) => logger.error(`Unable to load ${name}`, "ui", { error }));
    return null;
  };
  return Object.assign(observer(render), { load, isLoaded: () => loaded.get() !== undefined });
}

/** Lets `whenComponentsAreShown` wait for what has to be there before a component shows. */
export function beforeShown<Needed>(needed: Promise<Needed>): Promise<Needed> {
  loading.add(needed);
  return needed.finally(() => loading.delete(needed));
}

/** Resolves when the components that have been asked for are in the page, and those that they ask for in turn. */
export async function whenComponentsAreShown(): Promise<void> {
  do {
    await Promise.allSettled(loading);
    // React renders in one task, and runs the effects in another.
    for (let turn = 0; turn < 2; turn++) await sleep(0);
  } while (loading.size);
}
