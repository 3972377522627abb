import { service } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import { type Digest, valueHash } from "./valueHash.ts";

const NOT_INITIALIZED = "Hasher is not initialized";

/** Digests plain values. The digest function is fetched when the service is first used; `waitInitialized` waits for it. */
export class ModelHasher {
  private _hasher?: Digest;
  private _loadPromise?: Promise<void>;

  init(): void {
    this.setHasher(loadDigest);
  }

  /** Takes another digest function in place of the standard one. */
  setHasher(load: () => Promise<Digest>): Promise<void> {
    return (this._loadPromise = load().then((digest) => {
      this._hasher = digest;
    }));
  }

  async waitInitialized(): Promise<void> {
    if (!this._loadPromise) throw new Error(NOT_INITIALIZED);
    await this._loadPromise;
  }

  get isInitialized(): boolean {
    return this._hasher !== undefined;
  }

  get hasher(): Digest {
    assertIsDefined(this._hasher, NOT_INITIALIZED);
    return this._hasher;
  }

  hash(value: unknown): string {
    return valueHash(this.hasher, value);
  }
}

export const modelHasher = service(ModelHasher);

async function loadDigest(): Promise<Digest> {
  const { createXXHash128 } = await import("hash-wasm");
  const hasher = await createXXHash128();
  return (text) => hasher.init().update(text).digest();
}
