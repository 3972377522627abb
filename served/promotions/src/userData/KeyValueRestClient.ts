import { requestService } from "../services/requestService.ts";

const PATH = "/v1/promo-data";

/** The client for a service that stores strings for the user by key. Requests time out and aren't retried. */
export class KeyValueRestClient {
  readonly #collection: string;

  constructor(origin: string) {
    this.#collection = origin + PATH;
  }

  /** Returns the record of a key, whose `value` is the string. */
  async getSingleKey(key: string): Promise<unknown> {
    return (await requestService(this.#addressOf(key))).json();
  }

  async getCollection(): Promise<unknown> {
    return (await requestService(this.#collection)).json();
  }

  async put(key: string, value: string): Promise<void> {
    await requestService(this.#addressOf(key), { method: "PUT", body: { value } });
  }

  async delete(key: string): Promise<void> {
    await requestService(this.#addressOf(key), { method: "DELETE" });
  }

  #addressOf(key: string): string {
    return `${this.#collection}/${encodeURIComponent(key.toWellFormed())}`;
  }
}
