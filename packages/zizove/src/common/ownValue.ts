/**
 * Returns the own value of a property. If the object has none, defines it with the result of `make`, which receives the
 * inherited value. This way a class extends the declarations of its parent without changing them.
 */
export function ownValue<Owner extends object, Key extends keyof Owner>(
  owner: Owner,
  key: Key,
  make: (inherited: Owner[Key] | undefined) => NonNullable<Owner[Key]>,
): NonNullable<Owner[Key]> {
  if (!Object.hasOwn(owner, key)) Object.defineProperty(owner, key, { value: make(owner[key]) });
  return owner[key]!;
}
