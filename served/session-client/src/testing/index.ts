export { createTabGlobals } from "./createTabGlobals.ts";
export { listenOnLoopback } from "./listenOnLoopback.ts";
export type { NetworkTroubleOptions } from "./NetworkTroubles.ts";
export { StoredDocument } from "./StoredDocument.ts";
export { TestErrorResponse } from "./TestErrorResponse.ts";
export type { TestUser } from "./TestRequest.ts";
export { type JoinedSession, TestSessionServer } from "./TestSessionServer.ts";
export { type TestReplica, testRandomEdits } from "./testRandomEdits.ts";
