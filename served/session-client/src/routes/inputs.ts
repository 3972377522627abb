/** A bundle on its way to the server. */
export interface UpdatePayload {
  /** The number that the page expects for it. Routes without conflicts give it their own. */
  bundleId?: number;
  /** The session whose number that is. In a later one, the bundle would meet another document. */
  sessionId?: string;
  bundle: readonly unknown[];
  timeline?: number;
  /** Stays as it is in every attempt to send this bundle, which is how the server stores it once. */
  transmissionId: string;
  /** The user's new pictures, by their numbers. */
  assetIndexes?: readonly number[];
  rangeBundles?: Readonly<Record<string, readonly unknown[]>> | null | undefined;
  [field: string]: unknown;
}

/** A passing message to the others, such as a selection. It is never stored. */
export interface RelayBody {
  message: object;
  /** The only user whom it is for. */
  targetUserId?: number;
}

/** A bundle and a passing message in one request. */
export interface ExchangeBody {
  bundle: UpdatePayload;
  relay?: RelayBody;
}

export interface BundlesRequest {
  startingBundleId: number;
  count: number;
  /** Another session than the page's own. */
  sessionId?: string;
}

export interface BundlesByIdsRequest {
  bundleIds: readonly number[];
  sessionId?: string;
}

export interface SessionsRequest {
  startingSessionId?: string;
  startingTimeline?: number;
  includeStartingSession: boolean;
  count: number;
  lastBundleId?: number;
}

export interface TimelineRequest {
  sessionId: string;
  startingTimeline: number;
}

/** Names a picture: by who has added it, if it wasn't in the file, and a number of that user's choice. */
export interface AssetRequest {
  index: number;
  userId?: number;
}

/** A picture from an address, which the server fetches itself. */
export interface AssetAddress {
  index: number;
  url: string;
}

/** What the document is turned into: a file of its own kind, or its pages. */
export type ExportFormat = "OOXML" | "PDF";
