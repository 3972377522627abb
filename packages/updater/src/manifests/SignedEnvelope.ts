import { createHash, createPublicKey, type KeyObject, verify } from "node:crypto";
import { isPlainObject } from "@zorvy/utils";
import canonicalize from "canonicalize";
import type { TrustRole, TrustRoot } from "../config/UpdaterConfig.ts";
import { ManifestError } from "./ManifestError.ts";
import { readStrictJson } from "./readStrictJson.ts";

type Signature = { keyId: string; sig: string };

export interface SignedEnvelope {
  signed: Record<string, unknown>;
  /**
   * The digest of the canonical form of `signed`, which is the signed data: the order and white space of the file don't
   * matter.
   */
  signedSha256: string;
  /** The digest of the unchanged file, which identifies it everywhere else. */
  rawSha256: string;
}

const MAX_SIGNATURES = 32;
const KEY_ID = /^[A-Za-z\d][\w.-]{0,127}$/;
/** 64 bytes in base64url. */
const SIGNATURE = /^[\w-]{86}$/;

/** Reads a document and verifies that enough keys of the role have signed it. Throws a `ManifestError`. */
export function openSignedEnvelope(
  bytes: Uint8Array,
  maxBytes: number,
  role: TrustRole,
  root: TrustRoot,
): SignedEnvelope {
  if (!bytes.length || bytes.length > maxBytes) {
    throw new ManifestError("MANIFEST_TOO_LARGE", { maxBytes, actual: bytes.length });
  }
  const document = readStrictJson(decode(bytes));
  if (!hasExactly(document, "signed", "signatures")) refuse("envelope");
  const { signed, signatures } = document;
  if (!isPlainObject(signed) || !Array.isArray(signatures)) refuse("envelope");
  if (!signatures.length || signatures.length > MAX_SIGNATURES) refuse("signatures");
  const read = readSignatures(signatures);
  const signedBytes = Buffer.from(toCanonicalJson(signed));
  verifySignatures(read, signedBytes, role, root);
  return { signed, signedSha256: sha256(signedBytes), rawSha256: sha256(bytes) };
}

export function sha256(bytes: Uint8Array): string {
  return createHash("sha256").update(bytes).digest("hex");
}

function decode(bytes: Uint8Array): string {
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    throw new ManifestError("INVALID_UTF8");
  }
}

function toCanonicalJson(signed: unknown): string {
  try {
    return canonicalize(signed)!;
  } catch {
    // Numbers outside the range of doubles were parsed as infinity, which JSON can't represent.
    throw new ManifestError("INVALID_JSON", { reason: "notJcsSerializable" });
  }
}

function readSignatures(entries: readonly unknown[]): Signature[] {
  const keyIds = new Set<string>();
  return entries.map((entry) => {
    if (!hasExactly(entry, "keyId", "sig")) refuse("signature");
    const { keyId, sig } = entry;
    if (typeof keyId !== "string" || !KEY_ID.test(keyId) || typeof sig !== "string") refuse("signature");
    if (keyIds.has(keyId)) refuse("signatures", { reason: "duplicateKeyId" });
    keyIds.add(keyId);
    return { keyId, sig };
  });
}

function verifySignatures(signatures: Signature[], signedBytes: Buffer, role: TrustRole, root: TrustRoot): void {
  if (!signatures.every(({ sig }) => SIGNATURE.test(sig))) {
    throw new ManifestError("INVALID_SIGNATURE", { role, reason: "encoding" });
  }
  const { keys, threshold } = keysOf(role, root);
  const signers = signatures.filter(({ keyId, sig }) => {
    const key = keys.get(keyId);
    return key && verify(null, signedBytes, key, Buffer.from(sig, "base64url"));
  });
  if (signers.length >= threshold) return;
  throw new ManifestError("INVALID_SIGNATURE", { role, required: threshold, verified: signers.length });
}

function keysOf(role: TrustRole, root: TrustRoot): { keys: Map<string, KeyObject>; threshold: number } {
  const { keyIds, threshold } = root.roles[role];
  const keys = new Map<string, KeyObject>();
  for (const keyId of keyIds) {
    const key = Object.hasOwn(root.keys, keyId) ? loadKey(root.keys[keyId]!.publicKey) : undefined;
    if (!key) throw new ManifestError("INVALID_TRUST_ROOT", { role, keyId });
    keys.set(keyId, key);
  }
  if (!Number.isSafeInteger(threshold) || threshold < 1 || keys.size < keyIds.length || threshold > keys.size) {
    throw new ManifestError("INVALID_TRUST_ROOT", { role });
  }
  return { keys, threshold };
}

function loadKey(publicKey: string): KeyObject | undefined {
  try {
    const key = createPublicKey(publicKey);
    return key.asymmetricKeyType === "ed25519" ? key : undefined;
  } catch {
    return undefined;
  }
}

function hasExactly<Name extends string>(value: unknown, ...names: Name[]): value is Record<Name, unknown> {
  return (
    isPlainObject(value) &&
    Object.keys(value).length === names.length &&
    names.every((name) => Object.hasOwn(value, name))
  );
}

function refuse(scope: string, context?: Record<string, string>): never {
  throw new ManifestError("INVALID_ENVELOPE", { scope, ...context });
}
