/*
 * Supplies a base class whose methods come from a table: the loop at the end puts a function on
 * its prototype for each entry, which logs a warning and returns the entry's answer. The cast of
 * the empty class gives callers the types of the table. `RequesterDesktop` extends it and also
 * uses `warnOfUnsupported` for requests that it rejects.
 */
import { logger } from "@zorvy/signals";

const nothing = async () => null;
const noList = async (): Promise<never[]> => [];

/** The requests that only a server can handle, with neutral responses. */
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

/**
 * Implements these requests with neutral responses, since their callers can continue without a result. Each call is
 * logged.
 */
export const UnsupportedRequests = class {} as new () => typeof neutralAnswers;

for (const [name, answer] of Object.entries(neutralAnswers)) {
  // Calls the answer anew each time, so callers don't share an array or object that one of them
  // might change. Arguments are ignored.
  const value = () => {
    warnOfUnsupported(name);
    return answer();
  };
  // Properties defined like this can't be reassigned or enumerated; a subclass can still override
  // them with its own methods.
  Object.defineProperty(UnsupportedRequests.prototype, name, { value });
}
