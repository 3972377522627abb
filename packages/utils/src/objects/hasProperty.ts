/** Whether the value is an object that has this member, its own or inherited. */
export function hasProperty<Key extends PropertyKey>(value: unknown, key: Key): value is Record<Key, unknown> {
  return typeof value === "object" && value !== null && key in value;
}

/** The same for a member that also holds something. */
export function hasDefinedProperty<Key extends PropertyKey>(value: unknown, key: Key): value is Record<Key, {}> {
  return hasProperty(value, key) && value[key] !== undefined && value[key] !== null;
}
