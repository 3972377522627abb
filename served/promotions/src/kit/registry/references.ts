import { type Ref, useMemo } from "react";

/** Tells a reference of either kind which element it stands for now. */
export function setRef<Value>(reference: Ref<Value> | undefined, value: Value | null): void {
  if (typeof reference === "function") reference(value);
  else if (reference) reference.current = value;
}

/** Returns a reference that tells all others. It is a new one each time. */
export function mergeAllRefs<Value>(...references: readonly (Ref<Value> | undefined)[]) {
  return (value: Value | null): void => {
    for (const reference of references) setRef(reference, value);
  };
}

/** Returns a reference that tells both, and stays the same as long as they do. */
export function useForkRef<Value>(first: Ref<Value> | undefined, second: Ref<Value> | undefined) {
  return useMemo(() => (first || second ? mergeAllRefs(first, second) : undefined), [first, second]);
}
