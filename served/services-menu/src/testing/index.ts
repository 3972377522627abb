export { setDateScript } from "./setDateScript.ts";
export { TestHttpsServer } from "./TestHttpsServer.ts";
