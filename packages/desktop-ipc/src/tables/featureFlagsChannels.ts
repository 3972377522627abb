import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { featureFlagChange, featureFlags } from "../payloads/featureFlags.ts";

/** How a page learns which features are switched on. */
export const featureFlagsChannels = () => ({
  Connect: defineEndpoint("feature-flags:connect", "main", { response: featureFlags }),
  Change: defineEndpoint("feature-flags:change", "main", { request: featureFlagChange, response: featureFlags }),
  Changed: defineEndpoint("feature-flags:changed", "renderer", { request: featureFlags }),
});

export type FeatureFlagsChannels = ReturnType<typeof featureFlagsChannels>;
