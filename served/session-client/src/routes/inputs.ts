/** A bundle that is sent to the server. */
export interface UpdatePayload {
  /**
   * The number that the bundle must get. Not used by routes for bundles that can't conflict, which the server numbers.
   */
  bundleId?: number;
  /**
   * The session to which `bundleId` belongs. In a later session, the bundle would be applied to a different document.
   */
  sessionId?: string;
  bundle: readonly unknown[];
  timeline?: number;
  /** Identifies the bundle in all attempts to send it, so that the server stores it only once. */
  transmissionId: string;
  /** The indexes of pictures that the user has added. */
  assetIndexes?: readonly number[];
  rangeBundles?: Readonly<Record<string, readonly unknown[]>> | null | undefined;
  [field: string]: unknown;
}

/** A message to other users that isn't stored, such as a selection. */
export interface RelayBody {
  message: object;
  /** The recipient. By default, all other users. */
  targetUserId?: number;
}

/** A bundle and a message to other users in one request. */
export interface ExchangeBody {
  bundle: UpdatePayload;
  relay?: RelayBody;
}

export interface BundlesRequest {
  startingBundleId: number;
  count: number;
  /** The default is the web page's current session. */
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

/**
 * Identifies a picture: by its index in the file, or by the user who has added it and an index that their web page has
 * chosen.
 */
export interface AssetRequest {
  index: number;
  userId?: number;
}

/** The address of a picture that the server downloads itself. */
export interface AssetAddress {
  index: number;
  url: string;
}

/** "OOXML" is the document's own format. */
export type ExportFormat = "OOXML" | "PDF";
