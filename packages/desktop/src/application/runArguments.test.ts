/*
 * Checks how a command line is divided between documents and the updater's switches. The first
 * table sends raw arguments through splitSignInCallbacks and then parseRunArguments, in the order
 * startApplication uses; the second goes on to classifyLaunch with health launches supported.
 */
import { expect, test } from "vitest";
import { classifyLaunch, parseRunArguments, splitSignInCallbacks } from "./runArguments.ts";

test.each([
  [
    ["a.docx", "--flag", "../b.xlsx", ""],
    ["/home/user/a.docx", "/home/b.xlsx"],
  ],
  [["/c.docx", " ZORVY://authorization/?code=1"], ["/c.docx"]],
  [
    ["-смета.XLSX", "--", "--flag", "-a", "b"],
    ["-смета.XLSX", "--flag", "-a", "b"].map((name) => `/home/user/${name}`),
  ],
  [["."], ["/home/user"]],
  [["--inspect", "."], []],
])("%j names the files %j", (commandLine, files) => {
  const { ordinary } = splitSignInCallbacks(commandLine, "zorvy");
  expect(parseRunArguments(ordinary, "/home/user").files).toEqual(files);
});

const endpoint = "--zorvy-updater-health-endpoint=pipe";
const operationId = "0123abcd-0123-0123-0123-0123456789ab";
const id = `--zorvy-updater-operation-id=${operationId}`;
const digest = `--zorvy-updater-request-digest=${"a".repeat(64)}`;
const invalid = { kind: "reject", reason: "invalidArguments" };

// The last row tests that the limit counts bytes: "pipe" plus 255 two-byte letters is 259
// characters but 514 bytes, above 512.
test.each([
  [["--zorvy-updater-health-endpoint"], { kind: "ordinary" }],
  [[endpoint], { kind: "health", launch: { endpoint: "pipe", operation: null } }],
  [[digest, endpoint, id], { kind: "health", launch: { operation: { operationId } } }],
  [[endpoint, id], invalid],
  [[id, digest], invalid],
  [[endpoint, endpoint], invalid],
  [[endpoint, id, digest, digest], invalid],
  [[endpoint, id.replace("abcd", "ABCD"), digest], invalid],
  [[endpoint + "я".repeat(255)], invalid],
])("the updater's switches count only if they are complete: %#", (commandLine, launch) => {
  // toMatchObject compares only the listed properties, so a row may leave out the endpoint or the
  // digest.
  expect(classifyLaunch(parseRunArguments(commandLine, "/"), true)).toMatchObject(launch);
});
