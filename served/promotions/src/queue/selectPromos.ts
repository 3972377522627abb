import * as v from "valibot";
import {
  type ImageStore,
  imageStoreSchema,
  listOf,
  type QueueSelection,
  selectedPromoSchema,
} from "../records/Promo.ts";
import { askService } from "../services/askService.ts";

const PATH = "/v1/promos/select";

/** What promotions are chosen by. The members stay in this order. */
export interface SelectionParams {
  readonly app: string;
  /** The version of the campaigns to choose from. */
  readonly cellaroVersion: string;
  readonly lang: string;
  readonly tld: string;
  readonly debugParams?: string;
  readonly testIds?: readonly string[];
}

export interface SelectionReply {
  readonly current: QueueSelection;
  readonly persistent: QueueSelection;
  /** What the promotions name. */
  readonly translations?: unknown;
  readonly imageStore: ImageStore;
}

/** What the service doesn't send is empty. */
const queue = v.optional(
  v.pipe(
    v.object({ selectedPromos: listOf(selectedPromoSchema), isSelected: v.optional(v.boolean(), false) }),
    v.transform(({ selectedPromos, isSelected }): QueueSelection => {
      return { selectedPromos, isSelected: isSelected && selectedPromos.length > 0 };
    }),
  ),
  {},
);
const reply = v.object({
  current: queue,
  persistent: queue,
  translations: v.optional(v.unknown()),
  imageStore: v.fallback(v.optional(imageStoreSchema, {}), () => v.parse(imageStoreSchema, {})),
});

/** Asks a service which promotions to show. One that isn't as it should be is left out, and so is whatever is null. */
export async function selectPromos(
  origin: string,
  params: SelectionParams,
  signal: AbortSignal,
): Promise<SelectionReply> {
  const response = await askService(origin + PATH, { method: "POST", body: params, signal });
  const text = await response.text();
  return v.parse(
    reply,
    JSON.parse(text, (_, value) => value ?? undefined),
  );
}
