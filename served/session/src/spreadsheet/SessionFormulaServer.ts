/*
 * Sends the requests of server-backed functions through the client of the current editing session.
 * Each operation is a function made by one helper, which adds the session's request path and sorts
 * failures into refusals and other errors. Fetching updates takes two stages: one request lists
 * them, then each compressed one gets a request for its cells.
 */
import { NetworkError, RequestErrorCode, type SessionApiClient } from "@zorvy/session-client";
import {
  type AiRequester,
  type ImportRequester,
  type LinkedRanges,
  type RangeUpdate,
  ServerRefusal,
} from "@zorvy/spreadsheet-editor/shared";
import { editingSession } from "../session/EditingSession.ts";

type Operations = SessionApiClient["session"];

/** The requests of functions that need the session's server. */
export class SessionFormulaServer implements AiRequester, ImportRequester {
  readonly aiFormulaSend = asking("aiFormulaSend2");
  readonly aiFormulaPoll = asking("aiFormulaPoll2");
  readonly aiFormulaCancel = asking("aiFormulaCancel2");
  readonly aiFormulaLimits = asking("aiFormulaLimits");
  readonly aiFormulaRate = asking("aiFormulaRate");

  readonly rangeStatus = asking("rangeStatus");
  readonly getToken = asking("getRangeToken");
  readonly downloadRanges = asking("downloadRangeSnapshotFilePost");
  readonly removeFile = asking("removeRange");
  readonly #updates = asking("getRangeBundles");
  readonly #compressedUpdate = asking("getCompressedRangeBundle");

  /** The cells of large updates are compressed, and have to be requested one update at a time. */
  async getUpdates(sources: readonly LinkedRanges[]): Promise<readonly RangeUpdate[]> {
    // An empty answer, or one without bundles, counts as no updates.
    const { bundles = [] }: { bundles?: readonly StoredUpdate[] } = (await this.#updates(sources)) ?? {};
    // The requests run side by side, but the results keep the order of the list. If one fails, the
    // whole call fails.
    return Promise.all(
      bundles.map(async (update) => {
        const { compressed, connectionIndex, range, bundleId } = update;
        if (!compressed) return update;
        // The answer is spread last, so its cells replace those that came with the listed update.
        return { ...update, ...(await this.#compressedUpdate({ connectionIndex, range, bundleId })) };
      }),
    );
  }
}

interface StoredUpdate extends RangeUpdate {
  readonly compressed?: boolean;
  readonly connectionIndex?: number;
  readonly bundleId?: number | string;
}

function asking(name: keyof Operations): (body?: unknown) => Promise<any> {
  return async (body = {}) => {
    // Read at each call, so the functions can be made before a session is there.
    const { client, requestPath } = editingSession;
    try {
      // Without the await here, a rejected request would get past the catch below.
      return await (client.session[name] as (path: string, body: unknown) => Promise<unknown>)(requestPath, body);
    } catch (error) {
      const isRefusal = error instanceof NetworkError && error.status !== RequestErrorCode.eClient;
      throw isRefusal ? new ServerRefusal(error.status) : error;
    }
  };
}
