import { err, type Failure } from "@zorvy/utils";

/** What an operation answers when it can't be done. The page has a text for each reason, and drops the bundle. */
export function refuse<const Reason extends string>(reason: Reason): Failure<Reason> {
  return err(reason);
}
