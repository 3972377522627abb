export { type SharedFile, TestSite } from "./TestSite.ts";
