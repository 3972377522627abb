type Fields<Field> = ReadonlyMap<string, Field> | undefined;

/**
 * The key of the field that a tag names. Where no key is the tag itself, its local part counts, whatever the prefix; an
 * underscore may stand for the colon.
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

/** The key and the field that a tag names. */
export function getEntryFromRecordByTag<Field>(fields: Fields<Field>, tag: string): [string, Field] | undefined {
  const key = getKeyFromRecordByTag(fields, tag);
  return key === undefined ? undefined : [key, fields!.get(key)!];
}

export function getFieldFromRecordByTag<Field>(fields: Fields<Field>, tag: string): Field | undefined {
  return getEntryFromRecordByTag(fields, tag)?.[1];
}
