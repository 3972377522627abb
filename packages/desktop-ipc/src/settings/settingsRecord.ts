import { isPlainObject } from "@zorvy/utils";
import * as v from "valibot";

/** A schema for each key, which also converts stored values. */
type SettingsSchemas = Readonly<Record<string, v.GenericSchema>>;

export type SettingsOf<Schemas extends SettingsSchemas> = { [Key in keyof Schemas]?: v.InferOutput<Schemas[Key]> };

/** Returns a schema that picks the valid settings of any record. Unknown keys and invalid values are left out. */
export function settingsRecord<Schemas extends SettingsSchemas>(schemas: Schemas) {
  return v.pipe(
    v.custom<object>(isPlainObject),
    v.transform((record): SettingsOf<Schemas> => {
      const picked: Record<string, unknown> = {};
      for (const [key, value] of Object.entries(record)) {
        if (!Object.hasOwn(schemas, key)) continue;
        const parsed = v.safeParse(schemas[key]!, value);
        if (parsed.success) picked[key] = parsed.output;
      }
      return picked as SettingsOf<Schemas>;
    }),
  );
}
