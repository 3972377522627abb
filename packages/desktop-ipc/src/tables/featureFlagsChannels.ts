import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { type FeatureFlags, featureFlagChange, featureFlags } from "../payloads/featureFlags.ts";

/** How a page learns which features are switched on. */
export const featureFlagsChannels = () => ({
  Connect: defineEndpoint("feature-flags:connect", "main", { response: featureFlags }),
  Change: defineEndpoint("feature-flags:change", "main", { request: featureFlagChange, response: featureFlags }),
  /** The page looks at it itself, since it logs what it can't use. */
  Changed: defineEndpoint("feature-flags:changed", "renderer", { request: v.custom<FeatureFlags>(() => true) }),
});

export type FeatureFlagsChannels = ReturnType<typeof featureFlagsChannels>;
