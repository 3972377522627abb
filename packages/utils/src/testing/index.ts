export { unescapeXml } from "../xml/xmlEncoder.ts";
export { FixedRandomness } from "./FixedRandomness.ts";
export { getWaitLimit } from "./getWaitLimit.ts";
export { runRandomSeries } from "./runRandomSeries.ts";
export { SeededRandom } from "./SeededRandom.ts";
export { VirtualTime } from "./VirtualTime.ts";
