/** For tests of what installs an update, and of the application that waits for it. */
export type { CacheKind } from "../CacheEntry.ts";
export { acknowledgeHealth } from "../operation/acknowledgeHealth.ts";
export { readCoordinatorInspection } from "../operation/CoordinatorInspection.ts";
export { createOperationStorage } from "../operation/createOperationStorage.ts";
export { keepRequestedDocuments } from "../operation/requestedDocuments.ts";
export { readSourceInspection } from "../operation/SourceApplicationIdentity.ts";
export { TestFeed } from "./TestFeed.ts";
