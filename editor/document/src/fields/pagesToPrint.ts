import { DocumentLayout, type PageLayout } from "@zorvy/mapper";
import { stopCounter, type Task } from "@zorvy/utils";
import {
  type ComputedField,
  type DocumentNode,
  type ModelTreeNode,
  nextInDocument,
  PageReferenceIdentity,
} from "@zorvy/zizove";
import { readUndisturbed } from "../editing/readUndisturbed.ts";
import { documentView } from "../view/DocumentView.ts";
import { workOutInlineField } from "./applyInlineField.ts";
import { type FieldPages, PageFinder } from "./createPageFieldContext.ts";
import { isUpdatable } from "./fieldsAround.ts";

/**
 * The pages of the document, which are laid out, with the page references as they should be by now: nobody can update them on
 * paper. The document keeps what it says, so that printing changes nothing in it.
 */
export async function pagesToPrint(): Promise<readonly PageLayout[]> {
  const { pages } = documentView.layout;
  const document = pages[0]?.section.root as DocumentNode | undefined;
  if (!document) return pages;
  const finder = new PageFinder();
  const { result } = await readUndisturbed(document, () => layOutUpdated(document, pages, finder), {
    isUnnoticed: true,
  });
  return result;
}

function* layOutUpdated(
  document: DocumentNode,
  pages: readonly PageLayout[],
  finder: FieldPages,
): Task<readonly PageLayout[]> {
  const results = yield* findNewResults(document, finder);
  if (!results.size) return pages;
  const layout = new DocumentLayout(document, results);
  yield* layout.update();
  return layout.pages;
}

function* findNewResults(document: DocumentNode, finder: FieldPages): Task<Map<ComputedField, string>> {
  const results = new Map<ComputedField, string>();
  const counter = stopCounter(1000);
  for (const root of document.localRoots) {
    for (let node: ModelTreeNode | undefined = root; node; node = nextInDocument(node)) {
      const text = PageReferenceIdentity.is(node) && isUpdatable(node) && workOutInlineField(node, finder).newText;
      if (text) results.set(node as ComputedField, text);
      if (counter.incStopCounter()) yield;
    }
  }
  return results;
}
