/*
 * Sends the requests of AI cells, imported ranges and recovered edits through one desktop service
 * call, which takes a route name and a body. The fields are functions made by `route`, so they
 * don't depend on `this` and keep nothing between calls. Failures reach the caller as exceptions
 * of two kinds: a `VError` when no answer came, and a `ServerRefusal` with the status when the
 * answer was 400 or higher.
 */
import { desktopService } from "@zorvy/editor-shared";
import { unwrap, VError } from "@zorvy/utils";
import type { AiRequester } from "../aiCells/AiRequester.ts";
import type { ImportRequester } from "../importRanges/ImportRequester.ts";
import type { SourceRequester } from "../importRanges/SourceRequester.ts";
import { ServerRefusal } from "../outside/ServerRefusal.ts";

/**
 * The server for formulas, which is configured in the build. The main process forwards the requests, because the
 * renderer has no network access.
 */
export class FormulaServer implements AiRequester, ImportRequester, SourceRequester {
  readonly aiFormulaSend = route("ai/formula/v2/send");
  readonly aiFormulaPoll = route("ai/formula/v2/poll");
  readonly aiFormulaCancel = route("ai/formula/v2/cancel");
  readonly aiFormulaLimits = route("ai/formula/limits");
  readonly aiFormulaRate = route("ai/formula/rate");

  readonly rangeStatus = route("range/status");
  readonly getToken = route("range/token");
  readonly downloadRanges = route("range/snapshot/download");
  readonly getUpdates = route("range/bundles");
  readonly removeFile = route("range/remove");

  readonly recoveryOutcome = route("recovery/outcome");

  readonly incomingRanges = route("range/incoming");
  readonly sendRangeBundles = route("update");
}

function route(name: string): (body?: unknown) => Promise<any> {
  return async (body) => {
    const asked = await desktopService.api.AskFormulaServer.ask({ route: name, body });
    const answer = unwrap(asked, (reason) => new VError(`The formula server can't be reached: ${reason}`));
    if (answer.status >= 400) throw new ServerRefusal(answer.status);
    // A `null` body becomes `undefined`, which `RecoveryImport` reads as not known yet; `false`
    // passes through unchanged.
    return answer.body ?? undefined;
  };
}
