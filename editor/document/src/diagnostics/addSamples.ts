/*
 * Builds sample content and puts it at the beginning of the first section, or into its headers and
 * footers. `addSamples` waits until the document can be edited and then runs one command per
 * chosen sample. The small functions at the end create nodes that aren't in the document yet, and
 * `prepend` inserts them through `edit()`, with revisions disabled.
 */
import { appStore } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";
import {
  ComplexFieldHyperlink,
  type HeaderFooterKind,
  type ModelTreeNode,
  OMathParaNode,
  type PageKind,
  ParagraphNode,
  pageKinds,
  TableCellNode,
  TableNode,
  TableRowNode,
  TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { ensureStory } from "../headers/headerFooterParts.ts";
import { withRunProps } from "../typing/typeText.ts";
import { sampleEquation } from "./sampleEquation.ts";

/**
 * Inserts content for testing the layout after the document has become editable. Each sample is a separate undo step.
 */
export async function addSamples(chosen: { equation?: boolean; link?: boolean; headers?: boolean }): Promise<void> {
  await when(() => !appStore.isReadonly);
  if (chosen.link) addLinkSample();
  if (chosen.headers) addHeaderSamples("Sample ");
  // The equation is awaited before the command starts, because the command itself runs
  // synchronously. Being added last, it ends up above the link paragraphs.
  if (chosen.equation) addEquationSample(await sampleEquation());
}

const options = { actionName: "addSample", revisionsDisabled: true };
/**
 * A function, because the section must be looked up when a command runs, not when this module is
 * loaded.
 */
const firstSection = () => commandManager.document.sections[0]!;

const addEquationSample = command(options, (equation: OMathParaNode) => {
  // Adds nothing if the section already begins with an equation, so repeated calls leave one. The
  // link sample has no such check.
  if (!(firstSection().firstChild?.firstChild instanceof OMathParaNode)) prepend(firstSection(), [paragraph(equation)]);
});

const addLinkSample = command(options, () => prepend(firstSection(), linkedParagraphs(" hello ")));

const addHeaderSamples = command(options, (prefix: string) => {
  for (const page of pageKinds) {
    for (const kind of ["header", "footer"] as const) {
      const story = ensureStory(firstSection(), kind, page);
      // The old blocks are copied first, so that the loop below deletes exactly these and not the
      // new ones. They are deleted after the insertion because `prepend` needs an existing first
      // child. Blocks that are already destroyed by then are skipped.
      const before = [...story.stableChildren];
      prepend(story, storySample(prefix, page, kind));
      for (const block of before) if (!block.destroyed) edit().deleteElement(block);
    }
  }
});

function storySample(prefix: string, page: PageKind, kind: HeaderFooterKind): ModelTreeNode[] {
  const edge = (side: string) =>
    paragraph(withRunProps(text(`${prefix}${page} ${kind} ${side}`), { color: { color: "#FF0000" } }));
  const row = (...words: string[]) =>
    words.reduce((node, word) => node.append(new TableCellNode().append(paragraph(text(word)))), new TableRowNode());
  const table = TableNode.new({ grid: [150, 150] })
    .append(row("Left-Top", "Top-Right"))
    .append(row("Left-Bottom", "Bottom-Right"));
  return [edge("top"), ...linkedParagraphs(` hello its a link at ${kind} `), table, edge("bottom")];
}

/** Returns two paragraphs with a link that begins in the first and ends in the second. */
function linkedParagraphs(beginning: string): ParagraphNode[] {
  const link = ComplexFieldHyperlink.new({ link: "https://example.com/" });
  // `link` and `link.end` must both be inserted, as they delimit the link across the paragraph
  // break. For " hello " the text becomes "a  hello " and " link  b".
  return [paragraph(text("a "), link, text(beginning)), paragraph(text(" link "), link.end, text(" b"))];
}

function prepend(parent: ModelTreeNode, blocks: readonly ModelTreeNode[]): void {
  // The anchor stays the original first child, which keeps the order: A and B inserted before X
  // give A, B, X. The parent must not be empty.
  const first = parent.firstChild!;
  for (const block of blocks) edit().addToElement(first, block, "prev");
}

function paragraph(...children: ModelTreeNode[]): ParagraphNode {
  return children.reduce<ParagraphNode>((node, child) => node.append(child), new ParagraphNode());
}

function text(value: string): TextNode {
  return TextNode.new({ value });
}
