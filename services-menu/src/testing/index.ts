export { TestHttpsServer } from "./TestHttpsServer.ts";
