import { observable, toJS } from "@zorvy/signals";
import { isPlainObject } from "@zorvy/utils";

const store = observable({ preferences: {} as Record<string, unknown> });

/** What the tools remember over restarts: JSON values by paths. All windows of a kind share them. */
export const memory = {
  get(...path: string[]): unknown {
    return path.reduce<unknown>(
      (value, step) => (isPlainObject(value) && Object.hasOwn(value, step) ? value[step] : undefined),
      store.preferences,
    );
  },

  set(path: readonly string[], value: unknown): void {
    const preferences = structuredClone(toJS(store.preferences));
    let place = preferences as Record<string, any>;
    for (const step of path.slice(0, -1)) place = place[step] ??= {};
    place[path.at(-1)!] = value;
    store.preferences = preferences;
  },
};
