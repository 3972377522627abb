import { ParagraphIdentity, TextIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import type { CommentTextRun } from "./RevisionCommentNode.ts";

/** Written as the text of an empty comment, because some programs drop empty comments. */
const WORD_JOINER = "\u2060";

/** Returns the text of a comment's paragraphs, split by formatting, with a line break between paragraphs. */
export function commentRichTextRuns(comment: ModelTreeNode): CommentTextRun[] {
  const runs: CommentTextRun[] = [];
  let isFirst = true;
  for (const paragraph of comment.stableChildren) {
    if (!ParagraphIdentity.is(paragraph)) continue;
    if (!isFirst) runs.push({ text: "\n" });
    isFirst = false;
    const texts = [...paragraph.stableChildren].filter(TextIdentity.is).map(readRun);
    const [only] = texts;
    if (texts.length !== 1 || only!.text !== WORD_JOINER || only!.b || only!.strike) runs.push(...texts);
  }
  return runs;
}

/** Returns paragraphs with this text. There is at least one, and the first one is never empty. */
export function richTextToParagraphs(runs: readonly CommentTextRun[]): ParagraphNode[] {
  const paragraphs = [new ParagraphNode()];
  for (const run of runs) {
    for (const [index, text] of run.text.split("\n").entries()) {
      if (index) paragraphs.push(new ParagraphNode());
      if (text) paragraphs.at(-1)!.append(richTextRun({ ...run, text }));
    }
  }
  if (!runs.some(({ text }) => /[^\n]/.test(text))) paragraphs[0]!.append(richTextRun({ text: WORD_JOINER }));
  return paragraphs;
}

function readRun(node: TextNode): CommentTextRun {
  const { b, strike } = node.styles.ownStyles.rPr ?? {};
  const run: CommentTextRun = { text: node.value };
  if (b) run.b = true;
  if (strike === "sng" || strike === "dbl") run.strike = true;
  return run;
}

export function richTextRun({ text, b, strike }: CommentTextRun): TextNode {
  if (!b && !strike) return TextNode.new({ value: text });
  const rPr = { ...(b && { b }), ...(strike && { strike: "sng" as const }) };
  return TextNode.new({ value: text, styles: { ownStyles: { rPr } } });
}
