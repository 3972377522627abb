/*
 * Passes each formula request to one operation of the session's API client. The fields are
 * functions that `asking` makes from an operation's name, and they share no state but
 * `editingSession`. Answers come back as they are, while some failures are turned into a
 * `ServerRefusal`.
 */
import { NetworkError, RequestErrorCode, type SessionApiClient } from "@zorvy/session-client";
import { type AiRequester, type ImportRequester, ServerRefusal } from "@zorvy/spreadsheet-editor/shared";
import { editingSession } from "../session/EditingSession.ts";

type Operations = SessionApiClient["session"];

/** The session's server, for the formulas that it answers. */
export class SessionFormulaServer implements AiRequester, ImportRequester {
  readonly aiFormulaSend = asking("aiFormulaSend2");
  readonly aiFormulaPoll = asking("aiFormulaPoll2");
  readonly aiFormulaCancel = asking("aiFormulaCancel2");
  readonly aiFormulaLimits = asking("aiFormulaLimits");
  readonly aiFormulaRate = asking("aiFormulaRate");

  readonly rangeStatus = asking("rangeStatus");
  readonly getToken = asking("getRangeToken");
  readonly downloadRanges = asking("downloadRangeSnapshotFilePost");
  readonly getUpdates = asking("getRangeBundles");
  readonly removeFile = asking("removeRange");
}

function asking(name: keyof Operations): (body?: unknown) => Promise<any> {
  return async (body = {}) => {
    // Read at each call, so an object made earlier still uses the client and path of the moment.
    const { client, requestPath } = editingSession;
    try {
      // Without `await` here, a rejected promise would get past the `catch`.
      return await (client.session[name] as (path: string, body: unknown) => Promise<unknown>)(requestPath, body);
    } catch (error) {
      // A `NetworkError` with the status `eClient` is thrown on unchanged, like errors of other
      // kinds.
      const isRefusal = error instanceof NetworkError && error.status !== RequestErrorCode.eClient;
      throw isRefusal ? new ServerRefusal(error.status) : error;
    }
  };
}
