import { isPlainObject } from "@zorvy/utils";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";

const KEY = "zrv-devtools";

/**
 * What the tools remember over restarts: JSON values by paths. They are observable, and all windows of a kind share
 * them.
 */
export const memory = {
  get(...path: string[]): unknown {
    return [KEY, ...path].reduce<unknown>(
      (value, step) => (isPlainObject(value) && Object.hasOwn(value, step) ? value[step] : undefined),
      devtoolsSettingsStore.preferences,
    );
  },

  set(path: readonly string[], value: unknown): void {
    void devtoolsSettingsStore.change({ kind: "surface", changes: [{ path: [KEY, ...path], value }] });
  },
};
