import { createHash, generateKeyPairSync } from "node:crypto";
import { unwrap } from "@zorvy/utils";
import { expect, test } from "vitest";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import { SigningKey, trustRootOf } from "../publishing/SigningKey.ts";
import { type ChannelManifest, parseChannelManifest } from "./ChannelManifest.ts";
import type { ManifestContext } from "./manifestFields.ts";
import { parseInstalledReleaseManifest, verifyReleaseManifest } from "./ReleaseManifest.ts";

const newKey = () => new SigningKey(generateKeyPairSync("ed25519").privateKey);
const keys = { channel: newKey(), release: newKey() };
const updateOrigin = "https://updates.example.org";
const updater: UpdaterConfig = {
  identity: { product: "editor", edition: "public", version: "1.0.0" },
  allowedChannels: ["stable", "beta"],
  updateOrigin,
  allowedUpdateOrigins: [updateOrigin],
  root: trustRootOf(keys),
};
const context: ManifestContext = { updater, channel: "stable", target: { platform: "debian", arch: "x64" } };
const digest = createHash("sha256").digest("hex");
const folder = "/releases/public/1.1.0/debian/x64";
const common = { specVersion: "1.0", edition: "public", platform: "debian", arch: "x64" };
const pointer = { version: "1.1.0", url: `${folder}/manifest.json`, size: 1000, sha256: digest };
const channel = { _type: "channel", ...common, metadataVersion: 1, channel: "stable", release: pointer };
const artifact = { kind: "deb", fileName: "editor.deb", url: `${folder}/editor.deb`, size: 10, sha256: digest };
const release = {
  _type: "release",
  ...common,
  version: "1.1.0",
  product: "editor",
  publishedAt: "2026-12-27T04:35:00Z",
  artifact,
  releaseNotesUrl: null,
};

type Changes = Record<string, unknown>;
const readChannel = (text: string, changes: Partial<ManifestContext> = {}) =>
  parseChannelManifest(Buffer.from(text), { ...context, ...changes });
const readRelease = (changes: Changes) =>
  parseInstalledReleaseManifest(Buffer.from(keys.release.sign({ ...release, ...changes })), "1.1.0", context);

test("a channel manifest identifies its release, regardless of member order, white space and additional fields", () => {
  const { signed, signatures } = JSON.parse(keys.channel.sign({ ...channel, note: "new" }));
  const shuffled = Object.fromEntries(Object.entries(signed).reverse());
  const first = unwrap(readChannel(JSON.stringify({ signed, signatures })));
  const second = unwrap(readChannel(`\uFEFF${JSON.stringify({ signatures, signed: shuffled }, null, 1)}`));
  expect(first.release.url).toBe(`${updateOrigin}${folder}/manifest.json`);
  expect(second.signedSha256).toBe(first.signedSha256);
  expect(second.rawSha256).not.toBe(first.rawSha256);

  const bytes = Buffer.from(keys.release.sign(release));
  const sha256 = createHash("sha256").update(bytes).digest("hex");
  const offer = (changes: Changes) =>
    verifyReleaseManifest(
      bytes,
      { release: { ...pointer, size: bytes.length, sha256, ...changes } } as ChannelManifest,
      context,
    );
  expect(unwrap(offer({}))).toMatchObject({ version: "1.1.0", rawSha256: sha256, artifact: { size: 10 } });
  expect(offer({ size: 1 })).toMatchObject({ error: { code: "SIZE_MISMATCH" } });
  expect(offer({ sha256: digest })).toMatchObject({ error: { code: "HASH_MISMATCH" } });
  expect(offer({ version: "1.2.0" })).toMatchObject({ error: { code: "VERSION_MISMATCH" } });
});

const good = keys.channel.sign(channel);
const envelope = JSON.parse(good);
const [signature] = envelope.signatures;
const withSignatures = (...signatures: unknown[]) => JSON.stringify({ ...envelope, signatures });
const nested = (depth: number) =>
  keys.channel.sign({ ...channel, deep: JSON.parse("[".repeat(depth) + "]".repeat(depth)) });

test.each<[string, string, string]>([
  ["nothing", "", "MANIFEST_TOO_LARGE"],
  ["too much", good + " ".repeat(65_537 - good.length), "MANIFEST_TOO_LARGE"],
  ["a comment", `${good}// new`, "INVALID_JSON"],
  ["a name that stands twice", good.replace('"keyId"', '"sig": "", "s\\u0069g": "", "keyId"'), "DUPLICATE_JSON_KEY"],
  ["65 levels", nested(63), "JSON_TOO_DEEP"],
  ["countless levels", "[".repeat(30_000) + "]".repeat(30_000), "JSON_TOO_DEEP"],
  ["half a character", good.replace('"stable"', '"\\ud800"'), "INVALID_JSON"],
  ["an endless number", good.replace('"metadataVersion": 1', '"metadataVersion": 1e999'), "INVALID_JSON"],
  ["another member", JSON.stringify({ ...envelope, more: 1 }), "INVALID_ENVELOPE"],
  ["no signature", withSignatures(), "INVALID_ENVELOPE"],
  ["a key that signs twice", withSignatures(signature, signature), "INVALID_ENVELOPE"],
  ["a broken signature beside a good one", withSignatures(signature, { keyId: "x", sig: "x" }), "INVALID_SIGNATURE"],
  ["a change", good.replace("1.1.0", "1.1.1"), "INVALID_SIGNATURE"],
  ["the key of releases", keys.release.sign(channel), "INVALID_SIGNATURE"],
  ["an unknown key", newKey().sign(channel), "INVALID_SIGNATURE"],
  ["another edition", keys.channel.sign({ ...channel, edition: "testing" }), "IDENTITY_MISMATCH"],
  ["another channel", keys.channel.sign({ ...channel, channel: "beta" }), "IDENTITY_MISMATCH"],
  ["another system", keys.channel.sign({ ...channel, platform: "rpm" }), "TARGET_MISMATCH"],
  [
    "a huge release manifest",
    keys.channel.sign({ ...channel, release: { ...pointer, size: 262_145 } }),
    "INVALID_SCHEMA",
  ],
  ["no version", keys.channel.sign({ ...channel, metadataVersion: undefined }), "INVALID_SCHEMA"],
])("a channel manifest with %s is rejected", (_, text, code) => {
  expect(readChannel(text)).toMatchObject({ ok: false, error: { code } });
});

test("size and depth limits are exact, and the channel must be allowed", () => {
  expect(readChannel(good + " ".repeat(65_536 - good.length)).ok).toBe(true);
  expect(readChannel(nested(62)).ok).toBe(true);
  const nightly = keys.channel.sign({ ...channel, channel: "nightly" });
  expect(readChannel(nightly, { channel: "nightly" })).toMatchObject({
    error: { context: { scope: "channelAllowlist" } },
  });
  const root = {
    ...updater.root,
    roles: { ...updater.root.roles, channel: { keyIds: [keys.channel.id], threshold: 2 } },
  };
  expect(readChannel(good, { updater: { ...updater, root } })).toMatchObject({ error: { code: "INVALID_TRUST_ROOT" } });
});

const file = `${folder}/editor.deb`;
const place = (url: string) => ({ artifact: { ...artifact, url } });

test.each<[Changes, string | undefined]>([
  [{ publishedAt: "2026-01-01T00:00:00.000Z" }, undefined],
  [{ publishedAt: "2026-02-30T00:00:00Z" }, "release"],
  [{ publishedAt: "2026-01-01T00:00:00+00:00" }, "release"],
  [{ releaseNotesUrl: undefined }, "release"],
  [{ releaseNotesUrl: "" }, "release.releaseNotesUrl"],
  [{ releaseNotesUrl: "https://me@example.org" }, "release.releaseNotesUrl"],
  [{ releaseNotesUrl: "https://example.org/notes" }, undefined],
  [{ product: "viewer" }, "release"],
  [{ artifact: { ...artifact, size: 8 * 1024 ** 3 + 1 } }, "release.artifact"],
  [{ artifact: { ...artifact, fileName: "../editor.deb" } }, "release.artifact"],
  [{ artifact: { ...artifact, kind: "rpm", fileName: "editor.rpm" } }, "release.artifact"],
  [{ artifact: { ...artifact, fileName: "EDITOR.DEB", url: `${folder}/EDITOR.DEB` } }, undefined],
  [place(updateOrigin + file), undefined],
  [place(`${file}?`), undefined],
  [place(`${file}?a`), "releasePath"],
  [place(`/${file}`), "releasePath"],
  [place(`https://elsewhere.example.org${file}`), "releasePath"],
  [place(`http://updates.example.org${file}`), "releasePath"],
  [place(`https://me@updates.example.org${file}`), "releasePath"],
  [place(`${folder}/../x64/other.deb`), "releasePath"],
])("a release with %j gives an error in %s", (changes, scope) => {
  expect(readRelease(changes)).toMatchObject(scope ? { error: { context: { scope } } } : { ok: true });
});
