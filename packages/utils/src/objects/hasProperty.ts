/** Whether a value is an object with this member, own or inherited. */
export function hasProperty<Key extends PropertyKey>(value: unknown, key: Key): value is Record<Key, unknown> {
  return typeof value === "object" && value !== null && key in value;
}

/** Like `hasProperty`, but the member must not be `undefined` or `null`. */
export function hasDefinedProperty<Key extends PropertyKey>(value: unknown, key: Key): value is Record<Key, {}> {
  return hasProperty(value, key) && value[key] !== undefined && value[key] !== null;
}
