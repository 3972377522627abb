import { isPlainObject } from "@zorvy/utils";
import { KeyValueRestClient } from "./KeyValueRestClient.ts";

/**
 * The same for whoever can do without: it never fails. What can't be read is empty, and once all of it couldn't be read
 * nothing is written any more, since that would rest on what isn't known.
 */
export class SafeKeyValueClient {
  readonly #client: KeyValueRestClient;
  #values: Promise<Map<string, string> | undefined> | undefined;

  constructor(origin: string) {
    this.#client = new KeyValueRestClient(origin);
  }

  /** All that is known of the user, read once. */
  async getAll(): Promise<ReadonlyMap<string, string>> {
    return (await this.#known) ?? new Map();
  }

  /** One text as the service has it now. */
  async getValue(key: string): Promise<string | undefined> {
    const record = await this.#client.getSingleKey(key).catch(() => undefined);
    const { value } = Object(record);
    return typeof value === "string" ? value : undefined;
  }

  setValue(key: string, value: string): Promise<void> {
    return this.setValues(new Map([[key, value]]));
  }

  /** Whoever reads them next has the new ones. */
  async setValues(changed: ReadonlyMap<string, string>): Promise<void> {
    const values = await this.#known;
    if (!values) return;
    for (const [key, value] of changed) values.set(key, value);
    await Promise.allSettled([...changed].map(([key, value]) => this.#client.put(key, value)));
  }

  /** Returns whether the service has forgotten it. */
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
