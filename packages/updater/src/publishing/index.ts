export { publishRelease, type ReleaseOptions } from "./publishRelease.ts";
export { loadSigningKeys, SigningKey, type SigningKeys, trustRootOf } from "./SigningKey.ts";
