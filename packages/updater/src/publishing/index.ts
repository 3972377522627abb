export { publishRelease } from "./publishRelease.ts";
export { loadSigningKeys, trustRootOf } from "./SigningKey.ts";
