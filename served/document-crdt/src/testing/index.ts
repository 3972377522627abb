export { editTogether } from "./editTogether.ts";
export { unsoundInstructions } from "./unsoundInstructions.ts";
