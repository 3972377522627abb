import { service } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import type { IHasher } from "hash-wasm";
import { type DigestFunction, valueHash } from "./valueHash.ts";

/**
 * Computes digests of model data. The hash function is loaded when the service is first used, so wait for
 * `waitInitialized` first.
 */
export class ModelHasher {
  #hasher: DigestFunction | undefined;
  #loading: Promise<void> | undefined;

  init(): void {
    void this.setHasher(async () => {
      const { createXXHash128 } = await import("hash-wasm");
      return createXXHash128();
    });
  }

  setHasher(load: () => Promise<IHasher>): Promise<void> {
    this.#loading = load().then((hasher) => this.setIHasher(hasher));
    return this.#loading;
  }

  setIHasher(hasher: IHasher): void {
    this.#hasher = (text) => hasher.init().update(text).digest("hex");
  }

  waitInitialized(): Promise<void> {
    return new Promise((resolve, reject) => {
      if (this.#loading) this.#loading.then(resolve, reject);
      else this.whenInitialized(resolve);
    });
  }

  /** Calls `callback` as soon as digests can be computed. */
  whenInitialized(callback: () => void): void {
    if (this.#loading) void this.#loading.then(callback);
    else if (this.isInitialized) callback();
    else throw new Error("Hasher is not initialized");
  }

  get isInitialized(): boolean {
    return this.#hasher !== undefined;
  }

  get hasher(): DigestFunction {
    assertIsDefined(this.#hasher, "Hasher is not initialized");
    return this.#hasher;
  }

  hash(value: unknown): string {
    return valueHash(this.hasher, value);
  }
}

export const modelHasher = service(ModelHasher);
