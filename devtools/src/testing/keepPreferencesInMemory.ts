import { applySurfaceChanges } from "@zorvy/desktop-ipc/devtools";
import { observable, service } from "@zorvy/signals";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";

/** Makes the developer tools keep their settings in memory, without a main process, until the store is destroyed. */
export function keepPreferencesInMemory(): void {
  const store = observable.box<Readonly<Record<string, unknown>>>({}, { deep: false });
  service.mock(devtoolsSettingsStore, {
    get preferences() {
      return store.get();
    },
    change: async (change) => {
      if (change.kind === "surface") store.set(applySurfaceChanges(store.get(), change.changes));
      return true;
    },
  });
}
