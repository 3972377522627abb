import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, type KeyObject, sign } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import canonicalize from "canonicalize";
import type { TrustRole, TrustRoot } from "../config/UpdaterConfig.ts";

/** A private key that signs manifests of one role. */
export class SigningKey {
  readonly publicKey: string;
  /** The first digits of the public key's digest. */
  readonly id: string;

  constructor(private readonly privateKey: KeyObject) {
    this.publicKey = createPublicKey(privateKey).export({ type: "spki", format: "pem" }).toString();
    this.id = createHash("sha256").update(this.publicKey).digest("hex").slice(0, 16);
  }

  /** Returns the text of a signed manifest. */
  sign(signed: Record<string, unknown>): string {
    const sig = sign(null, Buffer.from(canonicalize(signed)!), this.privateKey).toString("base64url");
    return `${JSON.stringify({ signed, signatures: [{ keyId: this.id, sig }] }, null, 2)}\n`;
  }
}

export type SigningKeys = Record<TrustRole, SigningKey>;

/** Loads the keys from a folder. Generates missing ones, which only this user can read. */
export function loadSigningKeys(folder: string): SigningKeys {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const load = (role: TrustRole) => {
    const path = join(folder, `${role}.pem`);
    if (!existsSync(path)) {
      const { privateKey } = generateKeyPairSync("ed25519");
      writeFileSync(path, privateKey.export({ type: "pkcs8", format: "pem" }), { mode: 0o600, flag: "wx" });
    }
    return new SigningKey(createPrivateKey(readFileSync(path)));
  };
  return { channel: load("channel"), release: load("release") };
}

/** Returns the configuration with which a build trusts these keys. */
export function trustRootOf({ channel, release }: SigningKeys): TrustRoot {
  const role = ({ id }: SigningKey) => ({ keyIds: [id], threshold: 1 });
  return {
    keys: Object.fromEntries([channel, release].map(({ id, publicKey }) => [id, { publicKey }])),
    roles: { channel: role(channel), release: role(release) },
  };
}
