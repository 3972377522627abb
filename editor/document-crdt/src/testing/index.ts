export { editTogether } from "./editTogether.ts";
