export { useServices } from "./useServices.ts";
