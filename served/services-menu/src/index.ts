export { openPage, pictureAddress, webAddress } from "./addresses/webAddress.ts";
export { counterLine, counterVariables, LineQueue } from "./counter/LineQueue.ts";
export { flushCounterLines, logBarError } from "./counter/logBarError.ts";
export { feedbackForm } from "./feedback/feedbackForm.ts";
export { Emblem } from "./menu/icons/Emblem.tsx";
export type { OnboardingFlagConfig } from "./onboardings/OnboardingFlag.ts";
export { onboardingsService } from "./onboardings/OnboardingsService.ts";
export { storedSetting, storeSetting } from "./settings/storedSetting.ts";
export { useServices } from "./useServices.ts";
