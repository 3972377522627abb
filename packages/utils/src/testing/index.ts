export { unescapeXml } from "../xml/xmlEncoder.ts";
export { Dice } from "./Dice.ts";
export { FixedChance } from "./FixedChance.ts";
export { patience } from "./patience.ts";
export { playSeries } from "./playSeries.ts";
export { VirtualTime } from "./VirtualTime.ts";
