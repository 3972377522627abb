export { Patcher } from "./Patcher.ts";
