/** The small document with which the core is tested and measured. */
export { checkHistories } from "./checkHistories.ts";
export { countAuthors, type EventTrace, walkTrace } from "./EventTrace.ts";
export { LetterTracker } from "./LetterTracker.ts";
export { replayAlone, replayTogether } from "./replayEvents.ts";
export { TraceAuthor } from "./TraceAuthor.ts";
