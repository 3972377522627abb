/** The small document on which the core is tested and measured. No page loads it. */

export { countAuthors, type EventTrace, walkTrace } from "./EventTrace.ts";
export { replayAlone, replayTogether } from "./replayEvents.ts";
export { SmallDocument } from "./SmallDocument.ts";
export { metaOf, type NodeSnapshot, type NodeType } from "./SmallNode.ts";
export { type DocumentOp, SmallReplica } from "./SmallReplica.ts";
export { TraceAuthor } from "./TraceAuthor.ts";
