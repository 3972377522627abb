export { SharedWorkbook } from "./SharedWorkbook.ts";
export { SharingUser } from "./SharingUser.ts";
