import { logger } from "@zorvy/signals";

const nothing = async () => null;
const noList = async (): Promise<never[]> => [];

/** What only a server can do, with the answers that lead nowhere. */
const neutralAnswers = {
  getDownloadUrl: () => "",
  getRecoveryDownloadUrl: () => "",
  isRelayOverLimit: () => false,
  bundles: noList,
  bundlesByIds: noList,
  users: noList,
  incomingRange: noList,
  updateNC: async () => ({ bundleId: 0 }),
  exchangeNC: async () => ({ bundleId: 0, update: "SUCCEEDED" }),
  markBundleInvalid: async () => {},
  export: nothing,
  exportStatus: nothing,
  exportToken: nothing,
  getLatestVersion: nothing,
  aiTextSend: nothing,
  aiTextPoll: nothing,
  aiTextCancel: nothing,
  aiFormulaSend: nothing,
  aiFormulaPoll: nothing,
  aiFormulaCancel: nothing,
  aiFormulaLimits: nothing,
  rangeStatus: async () => ({ status: {} }),
  rangeDownload: async () => ({
    bounds: { startRow: 0, startCol: 0, endRow: 0, endCol: 0 },
    cells: [],
    size: 0,
    isRangeMissing: true,
  }),
  rangeBundles: async () => ({ bundles: [] }),
  recoveryUploadPart: async () => ({ uploadToken: "" }),
  recoveryPoll: async () => false,
  recoveryDownload: async () => new Blob(),
};

export function warnOfUnsupported(name: string): void {
  logger.warn(`RequesterDesktop.${name} is not supported on desktop`, "desktop");
}

/** Answers these requests all the same, as whoever asks can go on without them. The log tells of each. */
export const UnsupportedRequests = class {} as new () => typeof neutralAnswers;

for (const [name, answer] of Object.entries(neutralAnswers)) {
  const value = () => {
    warnOfUnsupported(name);
    return answer();
  };
  Object.defineProperty(UnsupportedRequests.prototype, name, { value });
}
