export { openPage, pictureAddress, webAddress } from "./addresses/webAddress.ts";
export { counterLine, type LineFields, LineQueue } from "./counter/LineQueue.ts";
export { onboardingsService } from "./onboardings/OnboardingsService.ts";
export { useServices } from "./useServices.ts";
