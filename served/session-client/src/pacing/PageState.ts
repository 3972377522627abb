/** The phases of joining a session, in order. */
const PHASES = ["locked", "sync", "actualize", "online"] as const;

export type LifecyclePhase = (typeof PHASES)[number];

/** The reasons why a web page can't exchange edits, as a bit mask. */
export enum Restriction {
  None = 0,
  Offline = 1,
  Isolated = 2,
  Deadlocked = 4,
}

/** The state of a web page. Observable. */
export interface PageState {
  readonly lifecyclePhase: LifecyclePhase;
  readonly restrictions: number;
}

/** The condition for sending a request. */
export interface RequestAccess {
  readonly minLifecyclePhase: LifecyclePhase;
  /** Restrictions under which the request is still sent. */
  readonly allowedRestrictions: number;
}

export function canSendRequest(page: PageState, { minLifecyclePhase, allowedRestrictions }: RequestAccess): boolean {
  const hasPhase = PHASES.indexOf(page.lifecyclePhase) >= PHASES.indexOf(minLifecyclePhase);
  return hasPhase && (page.restrictions & ~allowedRestrictions) === 0;
}
