export { openPage, parsePictureUrl, parseWebUrl } from "./addresses/parseWebUrl.ts";
export { CounterLineQueue, formatCounterLine, formatCounterVariables } from "./counter/CounterLineQueue.ts";
export { flushCounterLines, logBarError } from "./counter/logBarError.ts";
export { findFeedbackFormId } from "./feedback/findFeedbackFormId.ts";
export { Emblem } from "./menu/icons/Emblem.tsx";
export type { OnboardingFlagConfig } from "./onboardings/OnboardingFlag.ts";
export { onboardingsService } from "./onboardings/OnboardingsService.ts";
export { readStoredSetting, storeSetting } from "./settings/readStoredSetting.ts";
export { setUpServices } from "./setUpServices.ts";
