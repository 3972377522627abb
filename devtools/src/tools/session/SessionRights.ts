/** The rights that a user can have for a document. */
export const ALL_RIGHTS = ["view", "download", "edit"] as const;
export type Right = (typeof ALL_RIGHTS)[number];

/** The user's rights in the current session. They can be changed for testing. Both members are observable. */
export interface SessionRights {
  readonly rights: readonly Right[];
  /** The server's name for the mode in which the session was opened. */
  readonly mode: string | undefined;
  setRights(rights: readonly Right[]): Promise<void>;
}
