export type { TestUser } from "./Call.ts";
export { listenOnLoopback } from "./listenOnLoopback.ts";
export { Refusal } from "./Refusal.ts";
export { StoredDocument } from "./StoredDocument.ts";
export { type Replica, shareAtRandom } from "./shareAtRandom.ts";
export { type Join, TestSessionServer } from "./TestSessionServer.ts";
export type { TroubleOptions } from "./Troubles.ts";
export { tabGlobals } from "./tabGlobals.ts";
