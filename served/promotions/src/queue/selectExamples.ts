/*
 * Builds a fixed reply in the shape that selectPromos returns, loading the example data only when
 * called.
 */
import type { SelectionReply } from "./selectPromos.ts";

/** Returns example promotions, for developers without a service. */
export async function selectExamples(): Promise<SelectionReply> {
  const { exampleImages, examplePromos, exampleTranslations } = await import("../records/examplePromos.ts");
  const selectedPromos = (["topline", "cornerPopup"] as const).map((format) => ({
    format,
    isPersistent: false,
    promo: { ...examplePromos[format], name: `example-${format}`, keysetId: "example" },
  }));
  // The queue service ignores queues that aren't selected, so the examples need isSelected to be
  // true.
  return {
    current: { selectedPromos, isSelected: true },
    persistent: { selectedPromos: [], isSelected: false },
    translations: exampleTranslations,
    imageStore: exampleImages,
  };
}
