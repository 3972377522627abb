export { unescapeXml } from "../xml/xmlEncoder.ts";
export { Dice } from "./Dice.ts";
export { patience } from "./patience.ts";
export { VirtualTime } from "./VirtualTime.ts";
