export { setUpPromotions } from "./setUpPromotions.ts";
