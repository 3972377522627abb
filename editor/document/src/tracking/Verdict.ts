/**
 * Allows the same two strings as `ReviewDecision`, so the types are interchangeable.
 */
export type Verdict = "accept" | "reject";
