export { DocumentKind } from "./DocumentKind.ts";
export { documentTypes } from "./documentTypes.ts";
export { FeatureFlagKey, HIDDEN_FLAG_PREFIX } from "./FeatureFlagKey.ts";
export { menuTexts, product } from "./product.ts";
export { TestApiRequest } from "./TestApiRequest.ts";
export { MAX_KEY_INTERVAL_MS, TYPING_PAUSE_MS } from "./typingPause.ts";
