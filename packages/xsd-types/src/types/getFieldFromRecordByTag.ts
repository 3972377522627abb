type Fields<Field> = ReadonlyMap<string, Field> | undefined;

/**
 * Returns the key of a tag's field. Without an exact match, returns the key of its local name, whatever the prefix. An
 * underscore can replace the colon.
 */
export function getKeyFromRecordByTag(fields: Fields<unknown>, tag: string): string | undefined {
  if (!fields) return undefined;
  if (fields.has(tag)) return tag;
  const [, localName] = tag.split(":");
  if (localName && fields.has(localName)) return localName;
  if (localName?.startsWith("_") || tag.indexOf("_") < 1) return undefined;
  const [prefix, name] = tag.split("_");
  return [`${prefix}:${name}`, name!].find((key) => fields.has(key));
}

/** Returns the key and the field of a tag. */
export function getEntryFromRecordByTag<Field>(fields: Fields<Field>, tag: string): [string, Field] | undefined {
  const key = getKeyFromRecordByTag(fields, tag);
  return key === undefined ? undefined : [key, fields!.get(key)!];
}

export function getFieldFromRecordByTag<Field>(fields: Fields<Field>, tag: string): Field | undefined {
  return getEntryFromRecordByTag(fields, tag)?.[1];
}
