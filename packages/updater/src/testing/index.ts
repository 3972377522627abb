export { sampleUpdate } from "./sampleUpdate.ts";
export { type FeedFault, type FeedRequest, TestFeed } from "./TestFeed.ts";
