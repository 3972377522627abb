import type { SelectedPromo } from "../records/Promo.ts";
import { KeyValueClient } from "./KeyValueClient.ts";

/** What a key is about. What is empty or 0 leaves no trace in it. */
type Subject = Readonly<Partial<Record<"platform" | "promo" | "type" | "queue", string | number | undefined>>>;

/**
 * Remembers what a user has seen of promotions. The service that chooses them reads it, so the keys are for good. Nobody has to
 * wait for it, and it never fails.
 */
export class UserData {
  readonly #client: KeyValueClient;

  constructor(origin: string) {
    this.#client = new KeyValueClient(origin);
  }

  /** A promotion was shown, or closed if that is what counts for it. */
  async saveShow({ promo, isPersistent, selectorMetadata }: SelectedPromo): Promise<void> {
    const now = `${Date.now()}`;
    const [{ name, type }, queue] = [promo, selectorMetadata?.queueName];
    const count = Number((await this.#client.getAll()).get(keyOf("showCount", { promo: name }))) || 0;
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
  async saveAction({ promo }: SelectedPromo): Promise<void> {
    const key = keyOf("mainButtonFirstClickTimestamp", { promo: promo.name });
    await this.#client.setValues(new Map([[key, `${Date.now()}`]]));
  }
}

function keyOf(name: string, subject: Subject): string {
  const said = Object.entries(subject).filter(([, value]) => value);
  return [...said.map(([prefix, value]) => `${prefix}_${value}`), name].join("_");
}
