/*
 * Drives the transition function with sequences of events and compares the resulting states,
 * statuses and refusal codes. Starting states are built from events too, so the tests depend on
 * reachable states and not on handwritten ones. The three tests cover the normal path, refused
 * events, and what remains possible after a failure.
 */
import { unwrap } from "@zorvy/utils";
import { expect, test } from "vitest";
import { sampleUpdate } from "../testing/sampleUpdate.ts";
import { type AppUpdateState, idleState } from "./AppUpdateState.ts";
import { deriveUpdateStatus } from "./deriveUpdateStatus.ts";
import { type AppUpdateEvent, updateTransition } from "./updateTransition.ts";

const update = sampleUpdate();
const { candidate } = update;
/**
 * `INSTALL_REQUESTED` compares the target version with the version of the ready update, so this
 * must stay equal to the version of the sample. The same object also serves as a prepared
 * operation and as a reference.
 */
const operation = { operationId: "one", requestDigest: "a", targetVersion: "1.1.0", startedAt: 1 };
const failure = (retryability: "retryable" | "terminal") =>
  ({ type: "FAIL", failure: { code: "UNEXPECTED_FAILURE", phase: "INTERNAL", retryability, context: {} } }) as const;

const after = (...events: AppUpdateEvent[]) =>
  events.reduce((state, event) => unwrap(updateTransition(state, event)), idleState);
const statusOf = (state: AppUpdateState) => deriveUpdateStatus(state, null).kind;
/**
 * An accepted event gives `undefined`, so an event that is accepted by mistake fails the
 * comparison with the expected code.
 */
const refusal = (state: AppUpdateState, event: AppUpdateEvent) => {
  const next = updateTransition(state, event);
  return next.ok ? undefined : next.error.code;
};

/**
 * Both events are valid only in the idle state, which is why each of these starts from it with a
 * single event.
 */
const ready = after({ type: "RESTORE_READY", update });
const health = after({ type: "START_HEALTH_CHECK", operation });

test("an update passes all states from the check to the installation, and from the first start to the commit", () => {
  let state = idleState;
  // The order of the rows matters, because each event applies to the state that the previous row
  // left. After the replacement by 1.2.0, the operations must target that version. The reference
  // in the last row still has 1.1.0, which has no effect because the transition takes only the id
  // and the digest from it.
  const steps: [AppUpdateEvent, string][] = [
    [{ type: "CHECK_CANCELLED" }, "idle"],
    [{ type: "START_CHECK" }, "checking"],
    [{ type: "CANDIDATE_VERIFIED", candidate }, "downloading"],
    [{ type: "DOWNLOAD_COMPLETED" }, "verifying"],
    [{ type: "ARTIFACTS_VERIFIED", update }, "ready"],
    [{ type: "READY_REPLACED", update: sampleUpdate("1.2.0") }, "ready"],
    [{ type: "INSTALL_REQUESTED", operation: { ...operation, targetVersion: "1.2.0" } }, "preparingToQuit"],
    [{ type: "HANDOFF_CANCELLED" }, "ready"],
    [{ type: "INSTALL_REQUESTED", operation: { ...operation, targetVersion: "1.2.0" } }, "preparingToQuit"],
    [{ type: "OPERATION_REQUEST_PERSISTED", reference: operation }, "preparingToQuit"],
  ];
  for (const [event, status] of steps) {
    state = unwrap(updateTransition(state, event));
    expect(statusOf(state), event.type).toBe(status);
  }
  // The request is already marked as persisted. This event reports all its refusals as a mismatch,
  // even those caused by the state.
  expect(refusal(state, { type: "OPERATION_REQUEST_PERSISTED", reference: operation })).toBe("PAYLOAD_MISMATCH");

  const committing = unwrap(updateTransition(health, { type: "HEALTH_ACKNOWLEDGED", at: 5 }));
  expect([statusOf(health), statusOf(committing)]).toEqual(["healthCheck", "committing"]);
  expect(unwrap(updateTransition(committing, { type: "COMMIT_SUCCEEDED" }))).toEqual(idleState);
});

test("an event is rejected in the wrong state or with the wrong data", () => {
  const verifying = after(
    { type: "START_CHECK" },
    { type: "CANDIDATE_VERIFIED", candidate },
    { type: "DOWNLOAD_COMPLETED" },
  );
  // Only a digest in the channel differs from the downloaded candidate, so this shows that an
  // equal version isn't enough.
  const resigned = { ...candidate, channel: { ...candidate.channel, signedSha256: "b" } };
  // A replacement with the same version is refused because it must be newer. The wrong operation
  // id in `COMMIT_RECOVERED` counts as an invalid transition, not as a mismatch.
  const cases: [AppUpdateState, AppUpdateEvent, string][] = [
    [ready, { type: "START_CHECK" }, "INVALID_TRANSITION"],
    [ready, { type: "OPERATION_REQUEST_PERSISTED", reference: operation }, "PAYLOAD_MISMATCH"],
    [ready, { type: "READY_REPLACED", update }, "PAYLOAD_MISMATCH"],
    [ready, { type: "INSTALL_REQUESTED", operation: { ...operation, targetVersion: "9.0.0" } }, "PAYLOAD_MISMATCH"],
    [verifying, { type: "ARTIFACTS_VERIFIED", update: { ...update, candidate: resigned } }, "PAYLOAD_MISMATCH"],
    [health, { type: "COMMIT_RECOVERED", operationId: "two" }, "INVALID_TRANSITION"],
    [health, { type: "RETRY" }, "INVALID_TRANSITION"],
  ];
  for (const [state, event, code] of cases) expect(refusal(state, event), event.type).toBe(code);
});

test("after a failure, the updater returns to a safe state", () => {
  const handover = unwrap(updateTransition(ready, { type: "INSTALL_REQUESTED", operation }));
  const recovery = after({ type: "REQUIRE_RECOVERY", operation, reason: "nativeOwnerAbsent" });
  // Each row has the state before the failure, then the expected states for a retry and for a
  // dismissal.
  const cases: [AppUpdateState, AppUpdateState | null, AppUpdateState | null][] = [
    [idleState, idleState, idleState],
    [after({ type: "START_CHECK" }), idleState, idleState],
    [ready, ready, ready],
    [handover, null, null],
    [health, health, null],
    [recovery, null, null],
  ];
  for (const [state, retryState, dismissState] of cases) {
    expect(updateTransition(state, failure("retryable"))).toMatchObject({ payload: { retryState, dismissState } });
    const terminal = unwrap(updateTransition(state, failure("terminal")));
    expect(terminal).toMatchObject({ retryState: null, dismissState });
    // An error doesn't accept another failure, so the first one and its return states are kept.
    expect(refusal(terminal, failure("terminal"))).toBe("INVALID_TRANSITION");
    expect(refusal(terminal, { type: "RETRY" })).toBe("INVALID_TRANSITION");
  }
  const failedHealth = unwrap(updateTransition(health, failure("retryable")));
  // The failed health check is still found through its retry state, so a recovered commit can end
  // it without a retry.
  expect(unwrap(updateTransition(failedHealth, { type: "COMMIT_RECOVERED", operationId: "one" }))).toEqual(idleState);
  expect(unwrap(updateTransition(recovery, { type: "NATIVE_OWNER_ABSENCE_RESOLVED", operation }))).toEqual(idleState);
});
