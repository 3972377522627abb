import type { SelectedPromo } from "../records/Promo.ts";
import { SafeKeyValueClient } from "./SafeKeyValueClient.ts";

const SUBSCRIPTION_CODE = "lastSavedSubscriptionCode";

/** The parts of a key. Empty values and 0 are omitted. */
type Subject = Readonly<Partial<Record<"platform" | "promo" | "type" | "queue", string | number | undefined>>>;

/**
 * Stores which promotions the user has seen. The service that selects promotions reads this data, so the keys can't be
 * changed. Its methods never reject.
 */
export class UserData {
  readonly #client: SafeKeyValueClient;

  constructor(origin: string) {
    this.#client = new SafeKeyValueClient(origin);
  }

  /** Called when a promotion is shown, or closed if it has `saveTimestampOnClose`. */
  async saveShow({ promo, isPersistent, selectorMetadata }: SelectedPromo, time = Date.now()): Promise<void> {
    const now = `${time}`;
    const [{ name, type }, queue] = [promo, selectorMetadata?.queueName];
    const count = await this.getShowCountByPromo({ promo: name });
    const values = new Map<string, string>();
    for (const subject of [{ promo: name }, { promo: name, queue }]) {
      values.set(keyOf("lastShowTimestamp", subject), now);
      values.set(keyOf("showCount", subject), `${count + 1}`);
    }
    const lastShow = isPersistent ? "lastPersistentPromoShowTimestamp" : "lastPromoShowTimestamp";
    for (const subject of [{}, { type }, { queue }, { type, queue }]) values.set(keyOf(lastShow, subject), now);
    if (!isPersistent) values.set(keyOf("cooldownPromoId", { platform: "web", type }), name);
    await this.#client.setValues(values);
  }

  /** Called when a button has performed the promotion's action. */
  async saveAction({ promo }: SelectedPromo, time = Date.now()): Promise<void> {
    const key = keyOf("mainButtonFirstClickTimestamp", { promo: promo.name });
    await this.#client.setValue(key, `${time}`);
  }

  /** Called when the user has entered a code for a subscription. */
  async saveSubscriptionCode(code: string): Promise<void> {
    await this.#client.setValue(SUBSCRIPTION_CODE, code);
  }

  /**
   * Returns when a promotion was last shown, optionally of a type or from a queue. All timestamps are 0 if there is
   * none.
   */
  lastPromoShowTimestamp(subject: Subject = {}): Promise<number> {
    return this.#numberAt("lastPromoShowTimestamp", subject);
  }

  lastPersistentPromoShowTimestamp(subject: Subject = {}): Promise<number> {
    return this.#numberAt("lastPersistentPromoShowTimestamp", subject);
  }

  getLastShowTimestampByPromo(subject: Subject): Promise<number> {
    return this.#numberAt("lastShowTimestamp", subject);
  }

  getShowCountByPromo(subject: Subject): Promise<number> {
    return this.#numberAt("showCount", subject);
  }

  getMainButtonFirstClickTimestamp(subject: Subject): Promise<number> {
    return this.#numberAt("mainButtonFirstClickTimestamp", subject);
  }

  /** Returns the name of the promotion after which others of its type are delayed. */
  async getCooldownPromo(subject: Subject): Promise<string | undefined> {
    return (await this.rawData()).get(keyOf("cooldownPromoId", subject));
  }

  async getSubscriptionCode(): Promise<string | undefined> {
    return (await this.rawData()).get(SUBSCRIPTION_CODE);
  }

  /** Returns whether the user has ever had a paid plan. */
  async getEverHadService(): Promise<boolean> {
    return (await this.rawData()).has("datasync_ever_had_service");
  }

  /** Returns all stored data of the user. */
  rawData(): Promise<ReadonlyMap<string, string>> {
    return this.#client.getAll();
  }

  async #numberAt(name: string, subject: Subject): Promise<number> {
    return Number((await this.rawData()).get(keyOf(name, subject))) || 0;
  }
}

function keyOf(name: string, subject: Subject): string {
  const said = Object.entries(subject).filter(([, value]) => value);
  return [...said.map(([prefix, value]) => `${prefix}_${value}`), name].join("_");
}
