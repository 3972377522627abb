export { onDay } from "./onDay.ts";
export { TestHttpsServer } from "./TestHttpsServer.ts";
