import { compareShallow, computed } from "@zorvy/signals";
import { type DependencyList, useMemo } from "react";

/**
 * Observes only the values that `read` returns. An `observer` that needs a small part of a large state, such as the
 * selection, is rendered again only when one of these items or fields has changed.
 */
export function useObserved<Value>(read: () => Value, dependencies: DependencyList): Value {
  // biome-ignore lint/correctness/useExhaustiveDependencies: The caller names them.
  return useMemo(() => computed(read, { equals: compareShallow }), dependencies).get();
}
