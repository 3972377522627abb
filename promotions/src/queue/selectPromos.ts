import * as v from "valibot";
import {
  type ImageStore,
  imageStoreSchema,
  type QueueName,
  type QueueSelection,
  type SelectedPromo,
  selectedPromoSchema,
  type Translations,
  translationsSchema,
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

export interface SelectionReply extends Readonly<Record<QueueName, QueueSelection>> {
  /** What the promotions name. */
  readonly translations: Translations;
  readonly imageStore: ImageStore;
}

/** What the service doesn't send is empty. */
const queue = v.optional(
  v.object({ selectedPromos: v.optional(v.array(v.unknown()), []), isSelected: v.optional(v.boolean(), false) }),
  {},
);
const reply = v.object({
  current: queue,
  persistent: queue,
  translations: v.fallback(v.optional(translationsSchema, {}), {}),
  imageStore: v.fallback(v.optional(imageStoreSchema, {}), () => v.parse(imageStoreSchema, {})),
});

/** Asks a service which promotions to show. */
export async function selectPromos(
  origin: string,
  params: SelectionParams,
  signal: AbortSignal,
): Promise<SelectionReply> {
  const response = await askService(origin + PATH, { method: "POST", body: params, signal });
  return parseSelection(await response.text());
}

/** A promotion that isn't as it should be is left out, and so is whatever is null. */
export function parseSelection(text: string): SelectionReply {
  const { current, persistent, ...rest } = v.parse(
    reply,
    JSON.parse(text, (_, value) => value ?? undefined),
  );
  return { current: checkedQueue(current), persistent: checkedQueue(persistent), ...rest };
}

function checkedQueue({ selectedPromos, isSelected }: v.InferOutput<typeof queue>): QueueSelection {
  const promos = selectedPromos.flatMap((selected): SelectedPromo[] => {
    const { success, output } = v.safeParse(selectedPromoSchema, selected);
    return success ? [output] : [];
  });
  return { selectedPromos: promos, isSelected: isSelected && promos.length > 0 };
}
