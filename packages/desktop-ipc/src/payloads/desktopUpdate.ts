import * as v from "valibot";

/** The result of the last installation, until the user has seen it. */
const outcome = v.nullable(
  v.variant("kind", [
    v.object({ kind: v.literal("installed"), version: v.string(), notificationId: v.string() }),
    v.object({ kind: v.literal("failed"), notificationId: v.string() }),
  ]),
);

export const desktopUpdate = v.variant("kind", [
  v.object({ kind: v.literal("idle"), outcome }),
  v.object({
    kind: v.literal("ready"),
    version: v.string(),
    mandatory: v.boolean(),
    canInstall: v.boolean(),
    blocksInteraction: v.boolean(),
    outcome,
  }),
  v.object({ kind: v.literal("installing"), version: v.string(), mandatory: v.boolean(), outcome }),
]);
/** Whether a new version of the application is ready to be installed. */
export type DesktopUpdate = v.InferOutput<typeof desktopUpdate>;
