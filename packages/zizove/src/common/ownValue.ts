/**
 * The object's own value under a key. If it only inherits one, or none, it gets its own, which `make` makes of that. So
 * a class extends what its parent has declared without changing it.
 */
export function ownValue<Owner extends object, Key extends keyof Owner>(
  owner: Owner,
  key: Key,
  make: (inherited: Owner[Key] | undefined) => NonNullable<Owner[Key]>,
): NonNullable<Owner[Key]> {
  if (!Object.hasOwn(owner, key)) Object.defineProperty(owner, key, { value: make(owner[key]) });
  return owner[key]!;
}
