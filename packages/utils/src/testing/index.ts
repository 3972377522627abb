export { Dice } from "./Dice.ts";
export { VirtualTime } from "./VirtualTime.ts";
