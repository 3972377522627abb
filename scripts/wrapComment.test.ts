/*
 * Checks how comments are wrapped at 120 characters, with an empty indent.
 */
import { expect, test } from "vitest";
import { wrapComment } from "./wrapComment.ts";

/**
 * 25 words make 124 characters, which is too long even without a prefix. 23 make 114, or 117 after
 * " * ", while 24 would make 122.
 */
const words = (count: number) => Array.from({ length: count }, () => "word").join(" ");

test.each([
  ["a comment on one line", `/** ${words(25)} */`, ["/**", ` * ${words(23)}`, ` * ${words(2)}`, " */"]],
  [
    "a list item, together with its following lines",
    `/**\n * Text:\n * - ${words(25)}\n *   end\n * - next\n */`,
    ["/**", " * Text:", ` * - ${words(23)}`, ` *   ${words(2)} end`, " * - next", " */"],
  ],
  [
    "a paragraph, but not the code sample below it",
    `/**\n * ${words(25)}\n *\n *     code();\n *     code();\n */`,
    ["/**", ` * ${words(23)}`, ` * ${words(2)}`, " *", " *     code();", " *     code();", " */"],
  ],
  ["line comments", `// ${words(25)}\n// end`, [`// ${words(23)}`, `// ${words(2)} end`]],
])("wraps %s", (_, comment, lines) => {
  const wrapped = wrapComment(comment, "");
  expect(wrapped.split("\n")).toEqual(lines);
  // Wrapping a wrapped comment again must change nothing.
  expect(wrapComment(wrapped, "")).toBe(wrapped);
});
