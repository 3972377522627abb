import type {
  AppUpdateEvent,
  AppUpdateState,
  DownloadProgress,
  InstallState,
  Retryability,
  UpdateErrorCode,
  UpdateErrorContext,
  UpdaterConfig,
} from "@zorvy/updater";
import { logUpdateEvent, wrapUpdateError } from "@zorvy/updater";
import type { Result } from "@zorvy/utils";
import type { UpdateAdapters } from "../UpdateAdapters.ts";

/** What the steps of an update share. They throw an `UpdateError` where one fails. */
export interface Scenario {
  readonly adapters: UpdateAdapters;
  readonly updater: UpdaterConfig;
  /** What is stored of the installation. */
  readonly installState: InstallState;
  transition(event: AppUpdateEvent): AppUpdateState;
  /** Takes note of what has been stored. */
  keep(state: InstallState): Promise<void>;
  showProgress(progress: DownloadProgress | null): void;
}

type CodedError = Error & { code: string; retryability?: Retryability };

interface FailureReport {
  /** The code under which the updater tells a failure from below. Without one it passes as it came. */
  as?: UpdateErrorCode;
  context?: UpdateErrorContext;
  /** The event that logs it, with its outcome and other fields. */
  event?: string;
  outcome?: string;
  fields?: Record<string, unknown>;
}

/** What a step returns. Its failure is logged and thrown. */
export async function take<T>(
  step: Result<T, CodedError> | Promise<Result<T, CodedError>>,
  { as, context, event, outcome = "failed", fields }: FailureReport = {},
): Promise<T> {
  const result = await step;
  if (result.ok) return result.payload;
  const { error } = result;
  if (event) logUpdateEvent(event, { ...fields, outcome, code: error.code }, "warn", error);
  throw as ? wrapUpdateError(as, error, context) : error;
}
