/*
 * Draws search results as coloured boxes behind the text, one page at a time. Each layer supplies
 * a function that returns the results in a given paragraph text. `boxesOn` applies it to the
 * paragraphs laid out on the page and turns the matches into boxes, then does the same for the
 * text inside shapes by calling itself on a page made of one shape.
 */
import { boxesToShapes, type OverlayLayer } from "@zorvy/core";
import type { Box } from "@zorvy/graphics";
import { characterRangeBoxes, findPagePositions, findPictures, type PageLayout } from "@zorvy/mapper";
import { untracked } from "@zorvy/signals";
import { type ParagraphNode, shapeTextDirectionOf } from "@zorvy/zizove";
import { PlainText } from "../positions/PlainText.ts";
import type { DocumentSearchController } from "./DocumentSearchController.ts";
import type { SearchResult } from "./SearchResult.ts";

const COLOR = "#FFF0A0";
const SELECTED_COLOR = "#FFCB6B";

/**
 * Describes just what the layers read, so that this module needn't import the store, which imports
 * it.
 */
interface Search {
  readonly searchController: DocumentSearchController;
  readonly searchResultList: readonly SearchResult[];
  readonly selectedResult: SearchResult | undefined;
}

/** Returns the overlay layers that highlight all results and the current one. */
export function searchLayers(search: Search): OverlayLayer[] {
  const layer = (name: string, color: string, resultsIn: () => ResultsIn | undefined): OverlayLayer => ({
    name,
    zIndex: 45,
    drawBeforeText: true,
    // `resultsIn` runs outside `untracked`, so the layer depends on the list or the current
    // result, but not on what is read while the boxes are computed.
    shapesOn(page) {
      const find = resultsIn();
      return find ? untracked(() => boxesToShapes(boxesOn(page, find), "fill", color)) : [];
    },
  });
  return [
    layer("search", COLOR, () =>
      search.searchResultList.length ? (text) => search.searchController.resultsIn(text) : undefined,
    ),
    layer("search-selected", SELECTED_COLOR, () => {
      const result = search.selectedResult;
      return result && only(result);
    }),
  ];
}

/** Returns the box of a result's first line on a page, including in shapes. */
export function boxOfResult(page: PageLayout, result: SearchResult): Box | undefined {
  return boxesOn(page, only(result))[0];
}

type ResultsIn = (text: PlainText) => readonly SearchResult[];

function only(result: SearchResult): ResultsIn {
  // Compares by identity, so a result is found only while `PlainText.of` returns the same object
  // for its paragraph.
  return (text) => (text === result.source ? [result] : []);
}

function boxesOn(page: PageLayout, resultsIn: ResultsIn): Box[] {
  // A layout can still hold paragraphs that have been removed from the document.
  const paragraphs = [...findPagePositions(page).lines.keys()].filter(({ destroyed }) => !destroyed) as ParagraphNode[];
  const results = paragraphs.flatMap((paragraph) => resultsIn(PlainText.of(paragraph)));
  const ranges = results.flatMap(({ source, start, end }) => source.nodeRangesOf(start, end));
  // Boxes in shapes come last, so `boxOfResult` prefers one in the page's own text.
  return [...characterRangeBoxes(page, ranges), ...boxesInShapes(page, resultsIn)];
}

/** Searches each shape as if it were a page. A shape with rotated text is highlighted as a whole. */
function boxesInShapes(page: PageLayout, resultsIn: ResultsIn): Box[] {
  // Without emptying these areas, the page's own text and pictures would be found again inside
  // each shape, and the recursion wouldn't end.
  const empty = { ...page, columns: [], header: undefined, footer: undefined, notes: undefined, endnotes: undefined };
  return findPictures(page).flatMap(({ frame, figure }) =>
    (figure?.shapes ?? []).flatMap(({ node, content, width, height, ...corner }) => {
      if (!content || node.destroyed) return [];
      const box = { x: frame.x + corner.x, y: frame.y + corner.y, width, height };
      // The contents of a floating object are positioned relative to its centre.
      const float = { ...box, x: box.x + width / 2, y: box.y + height / 2, node, content, isBehindText: false };
      const boxes = boxesOn({ ...empty, floats: [float] }, resultsIn);
      // The inner boxes are needed even for rotated text, to know whether the shape has a match.
      return boxes.length && shapeTextDirectionOf(node.shape).angle ? [box] : boxes;
    }),
  );
}
