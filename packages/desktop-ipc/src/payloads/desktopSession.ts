/*
 * Defines the session state as valibot schemas and derives the static types from them, so the
 * runtime check and the types can't drift apart. The `kind` of `auth` decides which other fields
 * exist.
 */
import * as v from "valibot";

const profile = v.object({
  id: v.string(),
  name: v.string(),
  email: v.string(),
  avatarUrl: v.optional(v.string()),
});
export type AccountProfile = v.InferOutput<typeof profile>;

/** The signed-in account, or the state of the sign-in. */
const authState = v.variant("kind", [
  v.object({ kind: v.literal("restoring") }),
  v.object({ kind: v.literal("unavailable"), reason: v.picklist(["disabled", "initialization-failed"]) }),
  v.object({ kind: v.literal("anonymous"), reason: v.optional(v.string()) }),
  v.object({
    kind: v.literal("authorizing"),
    entryPoint: v.string(),
    phase: v.picklist(["loading", "idora", "browser", "exchanging"]),
  }),
  v.object({
    kind: v.literal("authenticated"),
    profile,
    expiresAt: v.nullable(v.number()),
    verification: v.picklist(["offline", "verified"]),
  }),
]);
/**
 * Narrow by `kind` before reading: only "authenticated" has a `profile`, and its `expiresAt` may
 * be `null` but not missing.
 */
export type AuthState = v.InferOutput<typeof authState>;

export const desktopSession = v.object({
  auth: authState,
  /** Incremented with every change. */
  revision: v.number(),
});
export type DesktopSession = v.InferOutput<typeof desktopSession>;
