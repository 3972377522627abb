export { createTabGlobals } from "./createTabGlobals.ts";
export { listenOnLoopback } from "./listenOnLoopback.ts";
export type { TroubleOptions } from "./NetworkTroubles.ts";
export { StoredDocument } from "./StoredDocument.ts";
export { type Replica, shareAtRandom } from "./shareAtRandom.ts";
export { TestErrorResponse } from "./TestErrorResponse.ts";
export type { TestUser } from "./TestRequest.ts";
export { type Join, TestSessionServer } from "./TestSessionServer.ts";
