/*
 * Checks that `validateUpdaterConfig` accepts one valid configuration and rejects each variant of
 * it with the expected message.
 */
import { expect, test } from "vitest";
import { type UpdaterConfig, validateUpdaterConfig } from "./UpdaterConfig.ts";

const origin = "https://updates.example.org";
const signers = { keyIds: ["a"], threshold: 1 };
/**
 * Must stay valid as a whole, because each rejected variant differs from it only in the properties
 * of its row.
 */
const updater: UpdaterConfig = {
  identity: { product: "product", edition: "public", version: "1.2.3" },
  allowedChannels: ["stable"],
  updateOrigin: origin,
  allowedUpdateOrigins: [origin, "https://*.cdn.example.org"],
  root: { keys: { a: { publicKey: "key" } }, roles: { channel: signers, release: signers } },
};
/**
 * Variants are spread shallowly, so `root` has to be rebuilt completely. The keyring and the
 * channel role stay valid, which leaves the release role as the only cause of an error.
 */
const role = (keyIds: string[], threshold = 1) => ({
  root: { ...updater.root, roles: { channel: signers, release: { keyIds, threshold } } },
});

test.each<[Partial<UpdaterConfig>, string]>([
  [{ identity: { ...updater.identity, version: "1.2.3-beta" } }, "major.minor.build"],
  [{ allowedChannels: [] }, "no channel allowlist"],
  [{ updateOrigin: "updates" }, "not a valid URL"],
  [{ updateOrigin: `${origin}/` }, "bare https origin"],
  [{ updateOrigin: "http://updates.example.org" }, "bare https origin"],
  [{ allowedUpdateOrigins: [] }, "no download origin allowlist"],
  [{ allowedUpdateOrigins: [origin, "https://*.Example.org"] }, "wildcard origin"],
  [{ allowedUpdateOrigins: [origin, "https://*.org/path"] }, "wildcard origin"],
  [{ allowedUpdateOrigins: [origin, origin] }, "duplicates"],
  [{ allowedUpdateOrigins: ["https://*.cdn.example.org", origin] }, "must be the first"],
  [role(["a"], 0), "positive integer"],
  [role(["a", "a"]), "same key twice"],
  [role(["a", "b"]), "not in the embedded keyring"],
])("rejects an updater with %j", (change, message) => {
  // Without this check, a broken base could make a row pass for the wrong reason.
  expect(() => validateUpdaterConfig(updater)).not.toThrow();
  // `toThrow` with a string looks for a part of the message.
  expect(() => validateUpdaterConfig({ ...updater, ...change })).toThrow(message);
});
