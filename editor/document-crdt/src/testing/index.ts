export { editTogether, type SharedEdits } from "./editTogether.ts";
