/** What is done with a tracked change. */
export type Verdict = "accept" | "reject";
