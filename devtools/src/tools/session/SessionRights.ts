/** What a user may do with the document. */
export const ALL_RIGHTS = ["view", "download", "edit"] as const;
export type Right = (typeof ALL_RIGHTS)[number];

/**
 * Knows what the page's session lets its user do, and makes the page believe something else. Both members are observed.
 */
export interface SessionRights {
  readonly rights: readonly Right[];
  /** What the session is open for, by the server's name for it. */
  readonly mode: string | undefined;
  setRights(rights: readonly Right[]): Promise<void>;
}
