import type { OOJSON } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { assertIsDefined, type Task } from "@zorvy/utils";
import { dataDeserialize, get, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity } from "../../common/identities.ts";
import { RawBlocks } from "../../elements/RawBlocks.ts";
import { writtenId } from "../../elements/writtenId.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { endWithParagraph, isAddedParagraph } from "../paragraphs/endWithParagraph.ts";
import { readSection } from "../sections/readSection.ts";
import type { SectionNode } from "../sections/SectionNode.ts";
import { writeSection } from "../sections/writeSection.ts";
import { readBackground, writeBackground } from "./backgroundTransforms.ts";
import { DocumentNode } from "./DocumentNode.ts";

/** Makes a document of the root element of a file's main part: its sections, with all that stands in them. */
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
  // A part that is forgotten after its use is so block by block: the model grows while it gets smaller.
  if (body && context.options.releasesParts) body.children = [];
  while (blocks.length) {
    if (context.stopCounter.incStopCounter()) yield;
    const block = blocks.pop()!;
    const sectPr = sectionEndedBy(block);
    if (sectPr) {
      endBody(section);
      section = readSection(sectPr, context).prependTo(document);
      // A paragraph that was only made to end the section is not shown, but the file keeps it. Behind a tracked mark it
      // has to: that ends another one.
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
  if (!endWithParagraph(section)) return;
  logger.info("[toDocumentNode] appended missing paragraph at the end of section", "transformator");
}

/** The properties of a section stand in the paragraph that ends it. */
function sectionEndedBy(block: TypedElement): Typed<"w:CT_SectPr"> | undefined {
  return block.__type === "w:CT_P" ? (block.pPr as Typed<"w:CT_PPr"> | undefined)?.sectPr : undefined;
}

/** Such a mark has to show, or nobody could accept or reject it. */
function hasTrackedMark(paragraph: TypedElement): boolean {
  const { ins, del, moveFrom, moveTo } = (paragraph.pPr as Typed<"w:CT_PPr"> | undefined)?.rPr ?? {};
  return Boolean(ins ?? del ?? moveFrom ?? moveTo);
}

/** Makes the root element of a file's main part. */
export function* fromDocumentNode(document: DocumentNode, context: ExportContext): Task<OOJSON> {
  const { sections, conformance, Ignorable, unsupported } = document;
  const last = sections.at(-1);
  assertIsDefined(last, "At least one section should be defined in document");
  const blocks = new RawBlocks(context.boundData);
  for (const section of sections) {
    for (let node = section.head!.nextSibling!; node !== section.tail; node = node.nextSibling!) {
      if (context.stopCounter.incStopCounter()) yield;
      if (section === last && isAddedParagraph(node)) continue;
      const write = () => context.writeBlock(node);
      // The last paragraph gets the properties of its section.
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
    _id: writtenId(document),
    sectPr: writeSection(last, context),
  };
  const root: TypedElement = { ...unsupported, __type: "w:CT_Document", __tag: "document", Ignorable, body };
  if (!document.background.isBlank) root.background = writeBackground(document.background, context);
  // Files of the usual kind don't say so, and older programs wouldn't understand it.
  if (conformance !== "transitional") root.conformance = conformance;
  const element = dataDeserialize(root as Typed<"w:CT_Document">, get("w:CT_Document"));
  const rawBody = element.c_!.find(({ t_ }) => t_ === "w:body")!;
  rawBody.c_ = [...blocks.finish(), ...(rawBody.c_ ?? [])];
  return element;
}

/** Puts the properties of a section into its last paragraph. */
function endSection(section: SectionNode, blocks: RawBlocks, context: ExportContext): void {
  const { ins, del } = section.tail!;
  // A tracked break goes or stays with the last paragraph that shows.
  if (section.unsupported.__lastParagraph && !ins && !del) blocks.push({ ...section.unsupported.__lastParagraph });
  const paragraph = blocks.last!;
  const pPr = paragraph.pPr as TypedElement | undefined;
  paragraph.pPr = { __type: "w:CT_PPr", __tag: "pPr", ...pPr, sectPr: writeSection(section, context) };
  // An empty line of the user's would be taken for a paragraph that only ends the section, and be gone when read again.
  const isBare = !paragraph.children?.length && !hasTrackedMark(paragraph) && !section.unsupported.__lastParagraph;
  if (isBare && ParagraphIdentity.is(section.lastChild?.prevSibling)) {
    paragraph.children = [{ __type: "w:CT_R", __tag: "r", children: [] }];
  }
}
