import * as v from "valibot";

const count = v.pipe(v.number(), v.integer(), v.minValue(1));
const milliseconds = v.pipe(v.number(), v.minValue(0));

const staticSettings = v.object({
  /** The server wants all its documents to be viewed only. */
  editingMode: v.nullish(v.literal("view")),
  /** The service worker has to go. */
  swMode: v.nullish(v.literal("kill")),
  /** Lines below that aren't logged. */
  logLevel: v.nullish(v.picklist(["info", "warn", "error", "off"])),
  /** What differs from the usual pace. */
  sendLimits: v.nullish(
    v.partial(
      v.object({
        requestsPerSecond: v.pipe(v.number(), v.gtValue(0)),
        burst: count,
        cursorIntervalMs: milliseconds,
        cursorGuaranteeMs: milliseconds,
        maxQueuedEvents: count,
        rateLimitBackoffMs: milliseconds,
        rateLimitBackoffMaxMs: milliseconds,
      }),
    ),
  ),
  /** Offers the desktop application in all pages for a while. */
  desktopAppBanner: v.nullish(v.object({ enabled: v.boolean(), campaignId: v.pipe(v.string(), v.regex(/\S/)) })),
  // What users and pages may do; only an explicit "false" forbids it.
  metricsEnabled: v.nullish(v.boolean()),
  rumEnabled: v.nullish(v.boolean()),
  renameEnabled: v.nullish(v.boolean()),
  createCopyEnabled: v.nullish(v.boolean()),
});
export type StaticSettings = v.InferOutput<typeof staticSettings>;

/** Reads what a server sets for all its pages. One member that isn't as expected makes the whole invalid. */
export function parseStaticSettings(input: unknown): StaticSettings | undefined {
  const { success, output } = v.safeParse(staticSettings, input);
  return success && !Array.isArray(input) ? output : undefined;
}
