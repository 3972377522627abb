import { isPlainObject } from "@zorvy/utils";
import { KeyValueRestClient } from "./KeyValueRestClient.ts";

/**
 * Like `KeyValueRestClient`, but never rejects. Missing and unreadable data is empty. If the data can't be loaded,
 * nothing is written, because new values may depend on the previous ones.
 */
export class SafeKeyValueClient {
  readonly #client: KeyValueRestClient;
  #values: Promise<Map<string, string> | undefined> | undefined;

  constructor(origin: string) {
    this.#client = new KeyValueRestClient(origin);
  }

  /** Returns all data of the user, which is loaded once. */
  async getAll(): Promise<ReadonlyMap<string, string>> {
    return (await this.#known) ?? new Map();
  }

  /** Returns the current value from the service. */
  async getValue(key: string): Promise<string | undefined> {
    const record = await this.#client.getSingleKey(key).catch(() => undefined);
    const { value } = Object(record);
    return typeof value === "string" ? value : undefined;
  }

  setValue(key: string, value: string): Promise<void> {
    return this.setValues(new Map([[key, value]]));
  }

  /** The new values are returned by `getAll` immediately. */
  async setValues(changed: ReadonlyMap<string, string>): Promise<void> {
    const values = await this.#known;
    if (!values) return;
    for (const [key, value] of changed) values.set(key, value);
    await Promise.allSettled([...changed].map(([key, value]) => this.#client.put(key, value)));
  }

  /** Returns whether the service has deleted the key. */
  async deleteKey(key: string): Promise<boolean> {
    const values = await this.#known;
    if (!values) return false;
    values.delete(key);
    return this.#client.delete(key).then(
      () => true,
      () => false,
    );
  }

  get #known(): Promise<Map<string, string> | undefined> {
    return (this.#values ??= this.#read());
  }

  async #read(): Promise<Map<string, string> | undefined> {
    const values = await this.#client.getCollection().catch(() => undefined);
    if (!isPlainObject(values)) return undefined;
    return new Map(Object.entries(values).filter((entry): entry is [string, string] => typeof entry[1] === "string"));
  }
}
