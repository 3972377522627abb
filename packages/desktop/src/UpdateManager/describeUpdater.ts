/*
 * Condenses the manager's status and the cycle's failure into one plain report, without changing
 * either. The helpers add what the status lacks: the chain of causes behind a failure and the
 * versions of the installers.
 */
import { createUpdateError, type UpdateStatus } from "@zorvy/updater";
import type { UpdateCycle } from "./UpdateCycle.ts";
import type { UpdateManager } from "./UpdateManager.ts";
import type { UpdaterDescription } from "./Updater.ts";

/** Describes the state of the updates for developers. Both arguments are `undefined` before the first cycle. */
export function describeUpdater(
  manager: UpdateManager | undefined,
  cycle: UpdateCycle | undefined,
): UpdaterDescription {
  const status: UpdateStatus = manager?.status ?? { kind: "idle" };
  // The state doesn't contain the causes of failures.
  const failure = cycle?.failure ?? (status.kind === "error" ? status : undefined);
  // A failure kept by the cycle takes precedence over an error status, so an error can be reported
  // while `status` names another kind.
  return {
    status: status.kind,
    availableVersion: "version" in status ? status.version : null,
    error: failure
      ? {
          description: createUpdateError(failure.code).message,
          code: failure.code,
          phase: failure.phase,
          causes: causesOf(failure),
          context: failure.context,
        }
      : null,
    stopped: cycle?.hasGivenUp ?? false,
    versions: versionsIn(manager),
  };
}

function causesOf(failure: object): string[] {
  // Lists the outermost cause first and leaves out the failure's own message. A failure caused by
  // A, itself caused by B, gives the messages of A and B. The first cause that isn't an `Error`,
  // such as a string, ends the list.
  const { cause } = failure as { cause?: unknown };
  return cause instanceof Error ? [cause.message, ...causesOf(cause)] : [];
}

function versionsIn(manager: UpdateManager | undefined): Record<string, string> {
  const { state } = manager ?? {};
  // Only states with an `update` name installers, so the others give an empty record.
  if (!state || !("update" in state)) return {};
  const { candidate, targetArtifact, rollback } = state.update;
  // If both artifacts had the same cache key, the rollback version would remain, as it is written
  // last.
  return {
    [targetArtifact.cacheKey]: candidate.release.version,
    [rollback.artifact.cacheKey]: rollback.version,
  };
}
