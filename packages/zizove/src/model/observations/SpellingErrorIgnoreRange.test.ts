/*
 * Follows a text node through being ignored and released again, next to a second node outside the
 * range that must keep its error.
 */
import { expect, test } from "vitest";
import { DocumentNode } from "../document/DocumentNode.ts";
import type { SpellingError } from "../inline/SpellingError.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { SpellingErrorIgnoreRange } from "./SpellingErrorIgnoreRange.ts";

/**
 * Has just the members that these steps need, hence the cast.
 */
const mark = (ignored = false) => ({ nodes: new Set(), invalidated: false, ignored }) as SpellingError;

test("ignoring a word removes its spelling error, and the checker can report it again after the range is removed", () => {
  const [inside, outside] = [TextNode.new({ value: "helo" }), TextNode.new({ value: "wrld" })];
  const paragraph = new ParagraphNode().append(inside).append(outside);
  new DocumentNode().append(new SectionNode().append(paragraph));
  const [covered, other] = [mark(), mark()];
  inside.addSpellingError(covered);
  outside.addSpellingError(other);

  const range = SpellingErrorIgnoreRange.fromError({ word: "helo" });
  // The two markers enclose only `inside`. An empty `covered.nodes` below shows that the error has
  // let go of the node as well.
  paragraph.prependTarget(inside, range).appendTarget(inside, range.end);
  expect([inside.hasSpellingErrors, covered.nodes.size, outside.hasSpellingErrors]).toEqual([false, 0, true]);
  expect([range.isErrorIgnored({ word: "helo" }), range.isErrorIgnored({ word: "Helo" })]).toEqual([true, false]);

  // Both errors are added while the range exists, so its removal has to tell them apart: only the
  // one flagged as ignored goes.
  const [ignored, fresh] = [mark(true), mark()];
  inside.addSpellingError(ignored).addSpellingError(fresh);
  range.removeSelf();
  expect([...inside.spellingErrors]).toEqual([fresh]);
  expect(ignored.nodes.size).toBe(0);
});
