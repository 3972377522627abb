import { compareShallow, computed } from "@zorvy/signals";
import { type DependencyList, useMemo } from "react";

/**
 * For an `observer` that needs little of much state, as of the selection: it is rendered again only when the items or
 * fields that `read` returns have changed.
 */
export function useObserved<Value>(read: () => Value, dependencies: DependencyList): Value {
  // biome-ignore lint/correctness/useExhaustiveDependencies: The caller names them.
  return useMemo(() => computed(read, { equals: compareShallow }), dependencies).get();
}
