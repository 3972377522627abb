/**
 * Limits a decision to two strings, checked only at compile time.
 */
export type ReviewDecision = "accept" | "reject";
