import { service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { createXXHash128 } from "hash-wasm";
import { type Digest, valueHash } from "./valueHash.ts";

/** Digests model data. The digest function is loaded once; wait for `waitInitialized` before the first use. */
export class ModelHasher {
  #digest: Digest | undefined;
  #loading: Promise<void> | undefined;

  get isInitialized(): boolean {
    return this.#digest !== undefined;
  }

  waitInitialized(): Promise<void> {
    return (this.#loading ??= createXXHash128().then((hasher) => {
      this.#digest = (text) => hasher.init().update(text).digest("hex");
    }));
  }

  hash(value: unknown): string {
    if (!this.#digest) throw new VError("Hasher is not initialized");
    return valueHash(this.#digest, value);
  }
}

export const modelHasher = service(ModelHasher);
