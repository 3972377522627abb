/**
 * The terms that authors of promotions use for their target groups. The service selects promotions by them, not the web
 * page.
 */
export type Subscription = "all" | "paid" | "free";
export type Segment = "all" | "b2b" | "b2c";
export type UserFamily = "familyInAccount" | "tariffSubscription";
export type Stage = "page-init" | "compose" | "page-changed";

export const TernaryValues = ["irrelevant", "on", "off"] as const;
export type Ternary = (typeof TernaryValues)[number];

export const ConditionValues = ["equal", "greater", "less", "greaterOrEqual", "lessOrEqual", "notUse"] as const;
export type Condition = (typeof ConditionValues)[number];

/** The names of animation types in the service's response. */
export const PromoAnimationType = { video: "Видео", lottie: "Lottie" } as const;

/** The applications that show promotions. */
export type Project =
  | `${"stowly" | "postiva" | "marvane" | "orvida"}${"Desktop" | "Touch"}`
  | `stowlyPublic${"Desktop" | "Touch"}`
  | `${"postivaPublic" | "stowlyPublic" | "general" | "businessPlans" | "smallBusiness"}Landing`
  | "stowlyDesktopPersistent"
  | "postivaAttachmentsDesktop"
  | "nimbraDesktop"
  | "talkaroDesktop"
  | "stowlyInfoSpace";
