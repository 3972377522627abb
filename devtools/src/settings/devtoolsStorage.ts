import type { SurfaceChange } from "@zorvy/desktop-ipc";
import { isEqual, isPlainObject } from "@zorvy/utils";
import { devtoolsSettingsStore } from "./DevtoolsSettingsStore.ts";

const KEY = "zrv-devtools";

type Stored = Record<string, unknown>;

/** What the tools of this kind of page remember over restarts: JSON data under names of their own. It is observable. */
export function readDevtoolsStorage(): Readonly<Stored> {
  const stored = devtoolsSettingsStore.preferences[KEY];
  return isPlainObject(stored) ? stored : {};
}

/** Lets `amend` change a copy, and stores what then differs. What other windows change beside it stays. */
export async function updateDevtoolsStorage(amend: (stored: Stored) => void): Promise<boolean> {
  const before = readDevtoolsStorage();
  const after = structuredClone(before);
  amend(after);
  const changes = changesBetween(before, after, [KEY]);
  return !changes.length || devtoolsSettingsStore.change({ kind: "surface", changes });
}

function changesBetween(before: Readonly<Stored>, after: Readonly<Stored>, path: readonly string[]): SurfaceChange[] {
  return [...new Set([...Object.keys(before), ...Object.keys(after)])].flatMap((name): SurfaceChange[] => {
    const [from, to] = [before[name], after[name]];
    const place = [...path, name];
    if (isEqual(from, to)) return [];
    if (to === undefined) return [{ path: place, remove: true }];
    return isPlainObject(from) && isPlainObject(to) ? changesBetween(from, to, place) : [{ path: place, value: to }];
  });
}
