/** Helpers for tests of the coordinator and of the application's update process. */
export type { CacheKind } from "../CacheEntry.ts";
export { acknowledgeHealth } from "../operation/acknowledgeHealth.ts";
export { readCoordinatorInspection } from "../operation/CoordinatorInspection.ts";
export { createOperationStorage } from "../operation/createOperationStorage.ts";
export { environmentWithDocuments } from "../operation/requestedDocuments.ts";
export { readSourceInspection } from "../operation/SourceApplicationIdentity.ts";
export { TestFeed } from "./TestFeed.ts";
