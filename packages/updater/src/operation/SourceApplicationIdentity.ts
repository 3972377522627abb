import * as v from "valibot";
import { documentReader } from "./readDocument.ts";

const MAX_PID = 2 ** 31 - 1;
const MAX_UID = 2 ** 32 - 1;
const MAX_RELATED = 128;

/** A string that can be displayed and logged unchanged. */
export const displaySafeTextSchema = v.pipe(
  v.string(),
  v.nonEmpty(),
  v.maxBytes(256),
  // Excludes lone surrogates, replacement characters and control characters.
  v.regex(/^[^\p{Surrogate}\uFFFD\u0000-\u001F\u007F]*$/u),
);

export const processIdentitySchema = v.strictObject({
  pid: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MAX_PID)),
  startIdentity: displaySafeTextSchema,
});

const principal = v.variant("kind", [
  v.strictObject({
    kind: v.literal("posix"),
    uid: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MAX_UID)),
  }),
  v.strictObject({ kind: v.literal("windows"), sid: v.pipe(v.string(), v.maxLength(184), v.regex(/^S(?:-\d+){2,}$/)) }),
]);

export const sourceApplicationIdentitySchema = v.pipe(
  v.strictObject({
    principal,
    mainProcess: processIdentitySchema,
    relatedProcesses: v.pipe(v.array(processIdentitySchema), v.maxLength(MAX_RELATED)),
  }),
  v.check(({ mainProcess, relatedProcesses }) => {
    const pids = [mainProcess, ...relatedProcesses].map(({ pid }) => pid);
    return new Set(pids).size === pids.length;
  }, "A process stands twice"),
);

/** Identifies one run of a process: the system may reuse its `pid`. */
export type ProcessIdentity = v.InferOutput<typeof processIdentitySchema>;
/** The user and the processes of the running application. */
export type SourceApplicationIdentity = v.InferOutput<typeof sourceApplicationIdentitySchema>;

/** Reads the coordinator's response to "inspect-source". */
export const readSourceInspection = documentReader(sourceApplicationIdentitySchema, 64 * 1024);
