/*
 * Validates the list of enabled flags and the change of a single one.
 */
import * as v from "valibot";

export const featureFlags = v.object({
  flags: v.array(v.string()),
  revision: v.optional(v.pipe(v.number(), v.safeInteger(), v.minValue(0))),
});
/** The enabled features. */
export type FeatureFlags = v.InferOutput<typeof featureFlags>;

export const featureFlagChange = v.object({ flag: v.string(), enabled: v.boolean() });

/**
 * Returns `false` instead of throwing, for example for a revision of -1.
 */
export function isFeatureFlags(value: unknown): value is FeatureFlags {
  return v.is(featureFlags, value);
}
