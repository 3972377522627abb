import { type GenericSchema, type InferOutput, safeParse } from "valibot";

/** The settings of one record: a schema for each key, which also brings a stored value into its proper form. */
export type SettingsSchemas = Readonly<Record<string, GenericSchema>>;

export type SettingsOf<Schemas extends SettingsSchemas> = { [Key in keyof Schemas]?: InferOutput<Schemas[Key]> };

/** A new record with the usable settings of another one. Unknown keys and unusable values are left out. */
export function pickSettings<Schemas extends SettingsSchemas>(schemas: Schemas, record: object): SettingsOf<Schemas> {
  const picked: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(record)) {
    if (!Object.hasOwn(schemas, key)) continue;
    const parsed = safeParse(schemas[key]!, value);
    if (parsed.success) picked[key] = parsed.output;
  }
  return picked as SettingsOf<Schemas>;
}
