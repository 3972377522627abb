export { editTogether } from "./editTogether.ts";
export { invalidInstructions } from "./invalidInstructions.ts";
