export { usePromotions } from "./usePromotions.ts";
