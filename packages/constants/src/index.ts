export { DocumentKind } from "./DocumentKind.ts";
