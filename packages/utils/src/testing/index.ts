export { Dice } from "./Dice.ts";
