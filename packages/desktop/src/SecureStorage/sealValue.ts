import { createCipheriv, createDecipheriv, createHash, hkdfSync, randomBytes } from "node:crypto";
import { VError } from "@zorvy/utils";

/** The document to seal, and the parts of its key. */
export interface SealingContext {
  /** The name of the document. */
  key: string;
  /** The id of the document in its header. */
  id: number;
  /** Identifies this machine. */
  fingerprint: Uint8Array;
  /** Separates the documents of this product from those of others. It must never change between releases. */
  pepper: string;
}

const CIPHER = "aes-256-gcm";
const MAGIC = "ZSSD";
const FORMAT = 1;
const DERIVATION = 1;
const HEADER_LENGTH = 7;
const SALT_LENGTH = 16;
const VECTOR_LENGTH = 12;
const TAG_LENGTH = 16;
const CONTENT_OFFSET = HEADER_LENGTH + SALT_LENGTH + VECTOR_LENGTH + TAG_LENGTH;

/**
 * Encrypts a JSON value. The result can only be decrypted on this machine, as the same document, and if it is
 * unchanged.
 */
export function sealValue(value: unknown, seal: SealingContext): string {
  const salt = randomBytes(SALT_LENGTH);
  const vector = randomBytes(VECTOR_LENGTH);
  const plaintext = Buffer.from(JSON.stringify(value));
  try {
    return withKey(seal, salt, (key) => {
      const cipher = createCipheriv(CIPHER, key, vector).setAAD(contextOf(seal));
      const content = Buffer.concat([cipher.update(plaintext), cipher.final()]);
      return Buffer.concat([headerOf(seal), salt, vector, cipher.getAuthTag(), content]).toString("base64");
    });
  } finally {
    plaintext.fill(0);
  }
}

/** Decrypts the result of `sealValue`. Throws if it is invalid, or belongs to another machine or document. */
export function unsealValue(text: string, seal: SealingContext): unknown {
  const document = Buffer.from(text, "base64");
  // The decoder ignores characters that aren't base64.
  if (document.toString("base64") !== text) throw new VError("Secure storage document is not base64");
  if (document.length <= CONTENT_OFFSET) throw new VError("Versioned secure storage document is truncated");
  if (!headerOf(seal).equals(document.subarray(0, HEADER_LENGTH))) {
    throw new VError("Versioned secure storage header does not match the document");
  }
  let offset = HEADER_LENGTH;
  const take = (length: number) => document.subarray(offset, (offset += length));
  const [salt, vector, tag] = [take(SALT_LENGTH), take(VECTOR_LENGTH), take(TAG_LENGTH)];
  return withKey(seal, salt, (key) => {
    const decipher = createDecipheriv(CIPHER, key, vector, { authTagLength: TAG_LENGTH });
    decipher.setAAD(contextOf(seal)).setAuthTag(tag);
    const plaintext = Buffer.concat([decipher.update(document.subarray(offset)), decipher.final()]);
    try {
      return JSON.parse(plaintext.toString());
    } finally {
      plaintext.fill(0);
    }
  });
}

function headerOf({ id }: SealingContext): Buffer {
  return Buffer.from([...Buffer.from(MAGIC), FORMAT, DERIVATION, id]);
}

function contextOf(seal: SealingContext): Buffer {
  return Buffer.concat([headerOf(seal), Buffer.from(`zorvy secure storage:${seal.key}:format ${FORMAT}`)]);
}

/** Calls `use` with the key of the document, and erases the key from memory afterwards. */
function withKey<T>({ key: name, fingerprint, pepper }: SealingContext, salt: Uint8Array, use: (key: Buffer) => T): T {
  const pepperBytes = createHash("sha256").update(pepper).digest();
  const material = createHash("sha256").update(fingerprint).update(pepperBytes).digest();
  const label = `zorvy secure storage:${name}:derivation ${DERIVATION}`;
  const key = Buffer.from(hkdfSync("sha256", material, salt, label, 32));
  try {
    return use(key);
  } finally {
    for (const secret of [pepperBytes, material, key]) secret.fill(0);
  }
}
