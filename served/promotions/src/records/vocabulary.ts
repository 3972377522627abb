/**
 * The words by which whoever writes promotions says whom and where they are for. The choice is the service's, not the
 * page's.
 */
export type Subscription = "all" | "paid" | "free";
export type Segment = "all" | "b2b" | "b2c";
export type UserFamily = "familyInAccount" | "tariffSubscription";
export type Stage = "page-init" | "compose" | "page-changed";

export const TernaryValues = ["irrelevant", "on", "off"] as const;
export type Ternary = (typeof TernaryValues)[number];

export const ConditionValues = ["equal", "greater", "less", "greaterOrEqual", "lessOrEqual", "notUse"] as const;
export type Condition = (typeof ConditionValues)[number];

/** How an animation is named that the service sends. */
export const PromoAnimationType = { video: "Видео", lottie: "Lottie" } as const;

/** The surfaces that show promotions. */
export type Project =
  | `${"stowly" | "postiva" | "marvane" | "orvida"}${"Desktop" | "Touch"}`
  | `stowlyPublic${"Desktop" | "Touch"}`
  | `${"postivaPublic" | "stowlyPublic" | "general" | "businessPlans" | "smallBusiness"}Landing`
  | "stowlyDesktopPersistent"
  | "postivaAttachmentsDesktop"
  | "nimbraDesktop"
  | "talkaroDesktop"
  | "stowlyInfoSpace";
