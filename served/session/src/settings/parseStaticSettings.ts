import * as v from "valibot";

const count = v.pipe(v.number(), v.integer(), v.minValue(1));
const milliseconds = v.pipe(v.number(), v.minValue(0));

const staticSettings = v.object({
  /** All documents can only be viewed. */
  editingMode: v.nullish(v.literal("view")),
  /** The service worker has to be removed. */
  swMode: v.nullish(v.literal("kill")),
  /** Records below this level aren't logged. */
  logLevel: v.nullish(v.picklist(["info", "warn", "error", "off"])),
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
  /** Temporarily shows a banner for the desktop application. */
  desktopAppBanner: v.nullish(v.object({ enabled: v.boolean(), campaignId: v.pipe(v.string(), v.regex(/\S/)) })),
  // Permissions, each granted unless it is `false`:
  metricsEnabled: v.nullish(v.boolean()),
  rumEnabled: v.nullish(v.boolean()),
  renameEnabled: v.nullish(v.boolean()),
  createCopyEnabled: v.nullish(v.boolean()),
});
export type StaticSettings = v.InferOutput<typeof staticSettings>;

/** Parses the server's settings. Returns `undefined` if any of them is malformed. */
export function parseStaticSettings(input: unknown): StaticSettings | undefined {
  const { success, output } = v.safeParse(staticSettings, input);
  return success && !Array.isArray(input) ? output : undefined;
}
