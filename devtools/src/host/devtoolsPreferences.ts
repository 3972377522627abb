import { isPlainObject } from "@zorvy/utils";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";

const KEY = "zrv-devtools";

/**
 * JSON values by paths, which are kept across restarts. They are observable and shared by all windows of the same kind.
 */
export const devtoolsPreferences = {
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
