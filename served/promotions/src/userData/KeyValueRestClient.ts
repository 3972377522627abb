import { askService } from "../services/askService.ts";

const PATH = "/v1/promo-data";

/**
 * Texts that a service keeps for the user, by their keys. Each request fails when the service takes too long, and is
 * made once.
 */
export class KeyValueRestClient {
  readonly #collection: string;

  constructor(origin: string) {
    this.#collection = origin + PATH;
  }

  /** Gives the record of one key, whose `value` is the text. */
  async getSingleKey(key: string): Promise<unknown> {
    return (await askService(this.#addressOf(key))).json();
  }

  async getCollection(): Promise<unknown> {
    return (await askService(this.#collection)).json();
  }

  async put(key: string, value: string): Promise<void> {
    await askService(this.#addressOf(key), { method: "PUT", body: { value } });
  }

  async delete(key: string): Promise<void> {
    await askService(this.#addressOf(key), { method: "DELETE" });
  }

  #addressOf(key: string): string {
    return `${this.#collection}/${encodeURIComponent(key.toWellFormed())}`;
  }
}
