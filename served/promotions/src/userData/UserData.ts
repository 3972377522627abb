import type { SelectedPromo } from "../records/Promo.ts";
import { SafeKeyValueClient } from "./SafeKeyValueClient.ts";

const SUBSCRIPTION_CODE = "lastSavedSubscriptionCode";

/** What a key is about. What is empty or 0 leaves no trace in it. */
type Subject = Readonly<Partial<Record<"platform" | "promo" | "type" | "queue", string | number | undefined>>>;

/**
 * Remembers what a user has seen of promotions. The service that chooses them reads it, so the keys are for good.
 * Nobody has to wait for it, and it never fails.
 */
export class UserData {
  readonly #client: SafeKeyValueClient;

  constructor(origin: string) {
    this.#client = new SafeKeyValueClient(origin);
  }

  /** A promotion was shown, or closed if that is what counts for it. */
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

  /** One of its buttons did what it is for. */
  async saveAction({ promo }: SelectedPromo, time = Date.now()): Promise<void> {
    const key = keyOf("mainButtonFirstClickTimestamp", { promo: promo.name });
    await this.#client.setValue(key, `${time}`);
  }

  /** The user has entered a code for a subscription. */
  async saveSubscriptionCode(code: string): Promise<void> {
    await this.#client.setValue(SUBSCRIPTION_CODE, code);
  }

  /** When any promotion was shown last, or one of a type or from a queue. Times are 0 for what has never happened. */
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

  /** The name of the promotion after which others of its type have to wait. */
  async getCooldownPromo(subject: Subject): Promise<string | undefined> {
    return (await this.rawData()).get(keyOf("cooldownPromoId", subject));
  }

  async getSubscriptionCode(): Promise<string | undefined> {
    return (await this.rawData()).get(SUBSCRIPTION_CODE);
  }

  /** Whether the user has ever paid for a service. */
  async getEverHadService(): Promise<boolean> {
    return (await this.rawData()).has("datasync_ever_had_service");
  }

  /** All that is known of the user. */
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
