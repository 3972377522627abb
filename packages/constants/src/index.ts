export { DocumentKind } from "./DocumentKind.ts";
export { FeatureFlagKey } from "./FeatureFlagKey.ts";
