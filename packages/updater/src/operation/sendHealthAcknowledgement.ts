/*
 * Sends one JSON message, ended by a newline, to a local endpoint and turns the reply into a
 * result. The input is checked first; then attempts repeat under a common deadline while
 * connecting fails, and another outcome ends the loop. Each attempt yields an `Outcome`: bytes for
 * `judge`, or a failure whose `kind` becomes the `reason` of the error.
 */
import { connect } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";
import { err, isCodedError, ok, type Result } from "@zorvy/utils";
import { createUpdateError, type UpdateError, type UpdateErrorContext } from "../errors/UpdateError.ts";
import {
  type HealthAcknowledgement,
  MAX_HEALTH_RESPONSE_BYTES,
  readHealthAcknowledgement,
  readHealthResponse,
} from "./healthMessages.ts";

export interface HealthExchange {
  endpoint: string;
  acknowledgement: HealthAcknowledgement;
  /** Between a second and a day. */
  timeoutMs: number;
}

type Outcome =
  | { kind: "response"; bytes: Buffer }
  | { kind: "connectFailed" | "transportFailed" | "invalidFrame" | "timeout"; cause?: unknown };

const MAX_ENDPOINT_BYTES = 512;
const MIN_TIMEOUT_MS = 1000;
const MAX_TIMEOUT_MS = 86_400_000;
const RECONNECT_MS = 50;
const END = 0x0a;

/** Confirms to the coordinator that this version works. Succeeds if the coordinator keeps the update. */
export async function sendHealthAcknowledgement({
  endpoint,
  acknowledgement,
  timeoutMs,
}: HealthExchange): Promise<Result<undefined, UpdateError>> {
  // The length is measured in bytes, not characters: 300 times "é" takes 600 bytes and is refused.
  const isEndpoint = endpoint && !endpoint.includes("\0") && Buffer.byteLength(endpoint) <= MAX_ENDPOINT_BYTES;
  const isTimeout = Number.isSafeInteger(timeoutMs) && timeoutMs >= MIN_TIMEOUT_MS && timeoutMs <= MAX_TIMEOUT_MS;
  if (!isEndpoint || !isTimeout) return healthFailure("invalidInput");
  const message = Buffer.from(JSON.stringify(acknowledgement));
  // Runs the message through the reader for acknowledgements, so a malformed one fails before a
  // connection is made.
  if (!readHealthAcknowledgement(message).ok) return healthFailure("invalidAcknowledgement");

  const frame = Buffer.concat([message, Buffer.of(END)]);
  // `performance.now()` is monotonic, so a change of the system clock can't move the deadline.
  const deadline = performance.now() + timeoutMs;
  // Each attempt gets only the time that is left. With 1,000 ms, a failure after 10 ms and a pause
  // of 50 ms leave about 940 ms.
  for (let left = timeoutMs; left > 0; left = deadline - performance.now()) {
    const outcome = await exchange(endpoint, frame, left);
    if (outcome.kind === "response") return judge(outcome.bytes);
    // The coordinator may not be listening yet.
    const remainingMs = deadline - performance.now();
    // Only a failed connection is retried, because after connecting the message may have arrived
    // already. If time runs out here, the error keeps the cause of the last attempt.
    if (outcome.kind !== "connectFailed" || remainingMs <= 0) return healthFailure(outcome.kind, outcome.cause);
    await sleep(Math.min(RECONNECT_MS, remainingMs));
  }
  return healthFailure("timeout");
}

export function healthFailure(reason: string, cause?: unknown, context: UpdateErrorContext = {}) {
  const causeCode = isCodedError(cause) && typeof cause.code === "string" && cause.code;
  // Entries of `context` come last and so override `reason` and `causeCode`.
  const whole = causeCode ? { reason, causeCode, ...context } : { reason, ...context };
  return err(createUpdateError("HEALTH_ACKNOWLEDGEMENT_FAILED", whole, cause));
}

function judge(bytes: Buffer): Result<undefined, UpdateError> {
  const response = readHealthResponse(bytes);
  if (!response.ok) {
    return healthFailure("invalidResponse", response.error, { protocolCode: response.error.code });
  }
  const { status } = response.payload;
  // Only `ACCEPTED` is a success. Another valid status than `REJECTED` is an error too, as one
  // final answer is expected.
  if (status === "ACCEPTED") return ok();
  return healthFailure(status === "REJECTED" ? "rejected" : "unexpectedProgressResponse");
}

/** Sends the message over one connection and waits for the response. The first event determines the outcome. */
function exchange(endpoint: string, frame: Buffer, timeoutMs: number): Promise<Outcome> {
  return new Promise((resolve) => {
    const socket = connect(endpoint);
    let isConnected = false;
    let received = Buffer.alloc(0);
    // Destroying the socket emits `close` later, which calls this again. That is harmless, since a
    // promise ignores a second `resolve`.
    const settle = (outcome: Outcome) => {
      socket.destroy();
      resolve(outcome);
    };
    const fail = (cause?: unknown) => settle({ kind: isConnected ? "transportFailed" : "connectFailed", cause });
    socket.setTimeout(timeoutMs, () => settle({ kind: "timeout" }));
    socket.on("connect", () => {
      isConnected = true;
      socket.write(frame);
    });
    socket.on("data", (bytes) => {
      received = Buffer.concat([received, bytes]);
      // The extra byte is the newline, which isn't part of the response.
      if (received.length > MAX_HEALTH_RESPONSE_BYTES + 1) settle({ kind: "invalidFrame" });
    });
    socket.on("end", () => {
      // The only newline must be the last byte, after at least one other. `{}` and a newline make
      // 3 bytes with the newline at index 2, so `{}` is passed on; a second line or an unfinished
      // one is invalid.
      const isFrame = received.length > 1 && received.indexOf(END) === received.length - 1;
      settle(isFrame ? { kind: "response", bytes: received.subarray(0, -1) } : { kind: "invalidFrame" });
    });
    socket.on("error", fail);
    // Covers a connection that closes without `end` or `error`, which would otherwise leave the
    // promise pending.
    socket.on("close", () => fail());
  });
}
