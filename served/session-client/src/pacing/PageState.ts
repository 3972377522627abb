/** How far a page has come on its way to a document that can be edited, from the first to the last. */
const PHASES = ["locked", "sync", "actualize", "online"] as const;

export type LifecyclePhase = (typeof PHASES)[number];

/** What keeps a page from talking with the server, as bits of one number. */
export enum Restriction {
  None = 0,
  Offline = 1,
  Isolated = 2,
  Deadlocked = 4,
}

/** Where the page stands. Its fields are observable. */
export interface PageState {
  readonly lifecyclePhase: LifecyclePhase;
  readonly restrictions: number;
}

/** When a request may go out. */
export interface RequestAccess {
  readonly minLifecyclePhase: LifecyclePhase;
  /** The restrictions under which it goes out all the same. */
  readonly allowedRestrictions: number;
}

export function isAdmitted(page: PageState, { minLifecyclePhase, allowedRestrictions }: RequestAccess): boolean {
  const hasPhase = PHASES.indexOf(page.lifecyclePhase) >= PHASES.indexOf(minLifecyclePhase);
  return hasPhase && (page.restrictions & ~allowedRestrictions) === 0;
}
