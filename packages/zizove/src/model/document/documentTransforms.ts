import type { OOJSON } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { assertIsDefined, type Task } from "@zorvy/utils";
import { dataDeserialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity } from "../../common/identities.ts";
import { RawBlockWriter } from "../../elements/RawBlockWriter.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { ensureLastParagraph, isAddedParagraph } from "../paragraphs/ensureLastParagraph.ts";
import { readSection } from "../sections/readSection.ts";
import type { SectionNode } from "../sections/SectionNode.ts";
import { writeSection } from "../sections/writeSection.ts";
import { readBackground, writeBackground } from "./backgroundTransforms.ts";
import { DocumentNode } from "./DocumentNode.ts";

/** Creates a document from the root element of the main part. */
export function* toDocumentNode(element: Typed<"w:CT_Document">, context: ImportContext): Task<DocumentNode> {
  const { body, background, conformance, Ignorable, __type, __tag, __prefix, ...unsupported } = element;
  const document = new DocumentNode(body?._id);
  context.root = document;
  if (conformance) document.conformance = conformance;
  document.Ignorable = Ignorable as string | undefined;
  document.unsupported = unsupported;
  if (background) document.background = readBackground(background);
  let section = readSection(body?.sectPr, context).prependTo(document);
  const blocks = [...context.blocksOf(body?.children ?? [])];
  // If the element isn't needed afterwards, its blocks are released one by one, so that the memory used doesn't double.
  if (body && context.options.releasesParts) body.children = [];
  while (blocks.length) {
    if (context.stopCounter.incStopCounter()) yield;
    const block = blocks.pop()!;
    const sectPr = sectionEndedBy(block);
    if (sectPr) {
      endBody(section);
      section = readSection(sectPr, context).prependTo(document);
      // An empty paragraph that only contains the section break isn't displayed, but is written back to the file. After
      // a tracked paragraph mark it is kept as a paragraph, because that mark belongs to another paragraph.
      const previous = blocks.at(-1);
      if (
        !block.children?.length &&
        !hasTrackedMark(block) &&
        previous?.__type === "w:CT_P" &&
        !sectionEndedBy(previous) &&
        !hasTrackedMark(previous)
      ) {
        section.unsupported = { ...section.unsupported, __lastParagraph: block };
        continue;
      }
    }
    yield* context.readBlock(block, section);
  }
  endBody(section);
  context.closeStory();
  return document;
}

function endBody(section: SectionNode): void {
  if (!ensureLastParagraph(section)) return;
  logger.info("[toDocumentNode] appended missing paragraph at the end of section", "transformator");
}

/** Returns the section properties that a paragraph contains if it is the last one of a section. */
function sectionEndedBy(block: TypedElement): Typed<"w:CT_SectPr"> | undefined {
  return block.__type === "w:CT_P" ? (block.pPr as Typed<"w:CT_PPr"> | undefined)?.sectPr : undefined;
}

/**
 * Whether the paragraph mark has a revision. Such a mark must be visible, so that the revision can be accepted or
 * rejected.
 */
function hasTrackedMark(paragraph: TypedElement): boolean {
  const { ins, del, moveFrom, moveTo } = (paragraph.pPr as Typed<"w:CT_PPr"> | undefined)?.rPr ?? {};
  return Boolean(ins ?? del ?? moveFrom ?? moveTo);
}

/** Creates the root element of the main part. */
export function* fromDocumentNode(document: DocumentNode, context: ExportContext): Task<OOJSON> {
  const { sections, conformance, Ignorable, unsupported } = document;
  const last = sections.at(-1);
  assertIsDefined(last, "At least one section should be defined in document");
  const blocks = new RawBlockWriter(context.boundData);
  for (const section of sections) {
    for (let node = section.head!.nextSibling!; node !== section.tail; node = node.nextSibling!) {
      if (context.stopCounter.incStopCounter()) yield;
      if (section === last && isAddedParagraph(node)) continue;
      const write = () => context.writeBlock(node);
      // The last paragraph can't be reused from the file, because it also contains the properties of its section.
      const isWhole = ParagraphIdentity.is(node) && node.nextSibling !== section.tail;
      blocks.push(...(yield* isWhole ? context.writeOnce(node, "", write) : write()));
    }
    if (!isAddedParagraph(section.lastChild) && blocks.last?.__type !== "w:CT_P") {
      logger.warn("[fromDocumentNode] added missing paragraph at the end of section", "transformator");
      blocks.push({ __type: "w:CT_P", __tag: "p", children: [] });
    }
    if (section !== last) endSection(section, blocks, context);
  }
  const body: TypedElement = {
    __type: "w:CT_Body",
    __tag: "body",
    _id: savedIdOf(document),
    sectPr: writeSection(last, context),
  };
  const root: TypedElement = { ...unsupported, __type: "w:CT_Document", __tag: "document", Ignorable, body };
  if (!document.background.isBlank) root.background = writeBackground(document.background, context);
  // Omitted for "transitional", which is the default and which older programs don't recognise.
  if (conformance !== "transitional") root.conformance = conformance;
  const element = dataDeserialize(root as Typed<"w:CT_Document">, get("w:CT_Document"));
  const rawBody = element.c_!.find(({ t_ }) => t_ === "w:body")!;
  rawBody.c_ = [...blocks.finish(), ...(rawBody.c_ ?? [])];
  return element;
}

/** Writes the properties of a section into its last paragraph. */
function endSection(section: SectionNode, blocks: RawBlockWriter, context: ExportContext): void {
  const { ins, del } = section.tail!;
  // A tracked section break belongs to the last visible paragraph, so the hidden one is omitted.
  if (section.unsupported.__lastParagraph && !ins && !del) blocks.push({ ...section.unsupported.__lastParagraph });
  const paragraph = blocks.last!;
  const pPr = paragraph.pPr as TypedElement | undefined;
  paragraph.pPr = { __type: "w:CT_PPr", __tag: "pPr", ...pPr, sectPr: writeSection(section, context) };
  // An empty paragraph at the end would be mistaken for one that only contains the section break, and disappear when
  // the file is read again. An empty run prevents that.
  const isBare = !paragraph.children?.length && !hasTrackedMark(paragraph) && !section.unsupported.__lastParagraph;
  if (isBare && ParagraphIdentity.is(section.lastChild?.prevSibling)) {
    paragraph.children = [{ __type: "w:CT_R", __tag: "r", children: [] }];
  }
}
