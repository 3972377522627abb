import { type Ref, useMemo } from "react";

/** Updates a reference of either kind. */
export function setRef<Value>(reference: Ref<Value> | undefined, value: Value | null): void {
  if (typeof reference === "function") reference(value);
  else if (reference) reference.current = value;
}

/** Returns a new callback that updates all references. */
export function mergeAllRefs<Value>(...references: readonly (Ref<Value> | undefined)[]) {
  return (value: Value | null): void => {
    for (const reference of references) setRef(reference, value);
  };
}

/** Returns a callback that updates both references. It stays the same as long as they do. */
export function useForkRef<Value>(first: Ref<Value> | undefined, second: Ref<Value> | undefined) {
  return useMemo(() => (first || second ? mergeAllRefs(first, second) : undefined), [first, second]);
}
