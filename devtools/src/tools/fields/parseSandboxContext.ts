/*
 * Turns the JSON text entered in the sandbox into overrides for a field's context. The schemas
 * reject unknown keys, so a misspelt one is reported instead of being ignored.
 */
import { isPlainObject } from "@zorvy/utils";
import * as v from "valibot";
import type { FieldContextOverrides } from "./fieldEvaluationContext.ts";

/** `v.object` also accepts arrays. */
const noList = v.custom<object>(isPlainObject, "expected an object");

/**
 * Shared by the context itself and by bookmarks that were found. The default applies only if a
 * style is given: `{"start":3}` gets the format "decimal", while a missing style stays missing.
 */
const place = {
  pageNumberStyle: v.optional(
    v.pipe(
      noList,
      v.strictObject({
        fmt: v.optional(v.string(), "decimal"),
        start: v.optional(v.number()),
        chapStyle: v.optional(v.number()),
        chapSep: v.optional(v.string()),
      }),
    ),
  ),
  chapterNumber: v.optional(v.string()),
};

/**
 * For a missing key, valibot puts the quoted key into `expected`, which tells this case from a
 * value of the wrong type.
 */
const bookmark = v.variant(
  "kind",
  [
    v.strictObject({ kind: v.literal("success"), pageNumber: v.number(), ...place }, ({ expected, message }) =>
      expected === '"pageNumber"' ? "required for success" : message,
    ),
    v.strictObject({ kind: v.picklist(["bookmarkNotFound", "layoutUnavailable"]) }),
  ],
  "expected success, bookmarkNotFound or layoutUnavailable",
);

const sandboxContext = v.pipe(
  noList,
  v.strictObject({
    pageNumber: v.optional(v.number()),
    ...place,
    locale: v.optional(v.string()),
    bookmarks: v.optional(v.pipe(noList, v.record(v.string(), bookmark))),
  }),
);

/** Parses the context that the developer has entered. Throws an error with the path of an invalid value. */
export function parseSandboxContext(text: string): FieldContextOverrides {
  const { success, output, issues } = v.safeParse(sandboxContext, JSON.parse(text));
  if (success) return output;
  const [issue] = issues;
  // A problem with the whole value has no path, which leaves just "context".
  const path = ["context", ...(issue.path ?? []).map(({ key }) => key)].join(".");
  throw new Error(`${path}: ${issue.message}`);
}
