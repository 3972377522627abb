import { isPlainObject } from "@zorvy/utils";
import { askService } from "../services/askService.ts";

const PATH = "/v1/promo-data";

/**
 * Texts that a service keeps for the user, by their keys. It never fails: what can't be read is empty, and nothing is written
 * then, since that would rest on what isn't known.
 */
export class KeyValueClient {
  #values: Promise<Map<string, string> | undefined> | undefined;

  constructor(private readonly origin: string) {}

  /** All that is known of the user, read once. */
  async getAll(): Promise<ReadonlyMap<string, string>> {
    return (await (this.#values ??= this.#read())) ?? new Map();
  }

  /** Whoever reads them next has the new ones. */
  async setValues(changed: ReadonlyMap<string, string>): Promise<void> {
    const values = await (this.#values ??= this.#read());
    if (!values) return;
    for (const [key, value] of changed) values.set(key, value);
    const writing = [...changed].map(([key, value]) =>
      askService(`${this.origin}${PATH}/${encodeURIComponent(key.toWellFormed())}`, { method: "PUT", body: { value } }),
    );
    await Promise.allSettled(writing);
  }

  async #read(): Promise<Map<string, string> | undefined> {
    try {
      const values: unknown = await (await askService(this.origin + PATH)).json();
      if (!isPlainObject(values)) return undefined;
      return new Map(Object.entries(values).filter((entry): entry is [string, string] => typeof entry[1] === "string"));
    } catch {
      return undefined;
    }
  }
}
