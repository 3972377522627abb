import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { type FeatureFlags, featureFlagChange, featureFlags } from "../payloads/featureFlags.ts";

/** The endpoints for the enabled features. */
export const featureFlagsChannels = () => ({
  Connect: defineEndpoint("feature-flags:connect", "main", { response: featureFlags }),
  Change: defineEndpoint("feature-flags:change", "main", { request: featureFlagChange, response: featureFlags }),
  /** Validated by the renderer itself, which logs invalid values. */
  Changed: defineEndpoint("feature-flags:changed", "renderer", { request: v.custom<FeatureFlags>(() => true) }),
});

export type FeatureFlagsChannels = ReturnType<typeof featureFlagsChannels>;
