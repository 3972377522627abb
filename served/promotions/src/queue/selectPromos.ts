import * as v from "valibot";
import {
  type ImageStore,
  imageStoreSchema,
  lenientListSchema,
  type QueueSelection,
  selectedPromoSchema,
} from "../records/Promo.ts";
import { requestService } from "../services/requestService.ts";

const PATH = "/v1/promos/select";

/** The parameters by which promotions are selected. Their order matters. */
export interface SelectionParams {
  readonly app: string;
  /** The version of the campaigns from which promotions are selected. */
  readonly cellaroVersion: string;
  readonly lang: string;
  readonly tld: string;
  readonly debugParams?: string;
  readonly testIds?: readonly string[];
}

export interface SelectionReply {
  readonly current: QueueSelection;
  readonly persistent: QueueSelection;
  /** The texts that the promotions refer to. */
  readonly translations?: unknown;
  readonly imageStore: ImageStore;
}

/** A missing queue is empty. */
const queue = v.optional(
  v.pipe(
    v.object({ selectedPromos: lenientListSchema(selectedPromoSchema), isSelected: v.optional(v.boolean(), false) }),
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

/** Requests the selected promotions from a service. Malformed promotions and `null` values are dropped. */
export async function selectPromos(
  origin: string,
  params: SelectionParams,
  signal: AbortSignal,
): Promise<SelectionReply> {
  const response = await requestService(origin + PATH, { method: "POST", body: params, signal });
  const text = await response.text();
  return v.parse(
    reply,
    JSON.parse(text, (_, value) => value ?? undefined),
  );
}
