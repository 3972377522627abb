/*
 * Computes the coloured boxes that mark commented text on a page and offers them as an overlay
 * layer. For a page, the ranges of unresolved threads and the texts of drafts are turned into
 * bands, with inline pictures cut out, and the current comment or draft gets another band on top.
 * Comments and the current item are read before the untracked part, so a drawing depends on these
 * and not on what is read from the layout.
 */
import { boxesToShapes, type OverlayLayer, type OverlayShape, overlayLayers } from "@zorvy/core";
import type { Box } from "@zorvy/graphics";
import {
  boundingBoxOf,
  caretBoxOf,
  findPagePositions,
  findPictures,
  type PageLayout,
  projectCursor,
  rangeBoxes,
} from "@zorvy/mapper";
import { computed, Initable, service, untracked } from "@zorvy/signals";
import { CommentNode, type CommentRange, CommentRangeIdentity, type Range } from "@zorvy/zizove";
import { assignedCommentRanges, commentRangeEnds } from "../../comments/CommentRangeAnchors.ts";
import { commentStore } from "../../comments/CommentStore.ts";
import type { CommentedText } from "../../comments/commentCommands.ts";
import { toCaretPosition } from "../../positions/positions.ts";
import { RevisionGroup } from "../groups/RevisionGroup.ts";
import { type ReviewItem, reviewStore } from "../ReviewStore.ts";

/**
 * Transparent colours drawn over the text, and the second over the first. Blending them with the page would slow down
 * typing.
 */
const COLOR = "#FFC80030";
const CURRENT_COLOR = "#FFAA0038";
const EMPTY_RANGE_COLOR = "#F2C94C";
/** Width of the highlight for a comment on empty text, in pixels. */
const EMPTY_RANGE_WIDTH = 2;

/** Highlights the text of open comments, and that of the current one more strongly. */
export class CommentHighlightLayer extends Initable implements OverlayLayer {
  readonly name = "comments";
  readonly zIndex = 42;

  override init(): void {
    super.init();
    this.onDestroy(overlayLayers.add(this));
  }

  /**
   * A revision group can be current, too, but `RevisionLayers` highlights that.
   */
  @computed private get current(): Exclude<ReviewItem, RevisionGroup> | undefined {
    const { current } = reviewStore;
    return current instanceof RevisionGroup ? undefined : current;
  }

  @computed private get openRanges(): ReadonlySet<CommentRange | undefined> {
    return new Set(commentStore.threads.filter(({ done }) => !done).map(({ range }) => range));
  }

  shapesOn(page: PageLayout): OverlayShape[] {
    const { current, openRanges } = this;
    const drafts = commentStore.drafts.map(({ about }) => about);
    // A comment without a range gives undefined here, and so no stronger band.
    const chosen = current instanceof CommentNode ? current.range && commentRangeEnds(current.range) : current?.about;
    return untracked(() => {
      const ranges = openRanges.size ? rangesOn(page).filter((range) => openRanges.has(range)) : [];
      const bands = [...ranges.map(commentRangeEnds), ...drafts].flatMap((about) => bandsOf(page, about));
      const isThin = ({ width }: Box) => width === EMPTY_RANGE_WIDTH;
      return [
        ...boxesToShapes(
          bands.filter((band) => !isThin(band)),
          "fill",
          COLOR,
        ),
        ...boxesToShapes(bands.filter(isThin), "fill", EMPTY_RANGE_COLOR),
        ...boxesToShapes(chosen ? bandsOf(page, chosen) : [], "fill", CURRENT_COLOR),
      ];
    });
  }
}

export const commentHighlightLayer = service(CommentHighlightLayer);

/** Returns the comment ranges that overlap the paragraphs of a page. */
function rangesOn(page: PageLayout): CommentRange[] {
  const paragraphs = [...findPagePositions(page).lines.keys()].filter(({ destroyed }) => !destroyed);
  const ranges = paragraphs.flatMap((paragraph) => [
    ...assignedCommentRanges(paragraph.head!.nextSibling!),
    ...[...paragraph.effectiveChildren].filter(CommentRangeIdentity.is),
  ]);
  // A range over several paragraphs may be found more than once, and a transparent colour drawn
  // twice would look darker.
  return [...new Set(ranges)];
}

function bandsOf(page: PageLayout, about: CommentedText): Box[] {
  const boxes = rangeBoxes(page, about as Range, "text");
  // Text without boxes on this page is either empty or elsewhere. It gets a thin band only if its
  // start can be projected onto this page, else none.
  const position =
    boxes.length || about.from.node.destroyed ? undefined : projectCursor([page], toCaretPosition(about.from));
  return position ? [{ ...caretBoxOf(position), width: EMPTY_RANGE_WIDTH }] : excludePictures(boxes, page);
}

/** Excludes inline pictures from the highlights, so that they keep their colours. */
function excludePictures(bands: Box[], page: PageLayout): Box[] {
  const inline = findPictures(page).filter(({ layer }) => layer === "inline");
  // Each picture is cut from what the ones before it have left, so one band can end up in many
  // pieces.
  return inline.reduce((left, { frame }) => left.flatMap((band) => subtractBox(band, boundingBoxOf(frame))), bands);
}

/** Returns the parts of `band` around a box. */
function subtractBox(band: Box, { x, y, width, height }: Box): Box[] {
  const { x: start, y: top, width: length, height: depth } = band;
  // For a band at 0, 0 of 100 × 20 and a picture at 40, 5 of 20 × 30, the overlap runs from 40 to
  // 60 and from 5 to 20. That leaves 40 × 20 on the left, 20 × 5 above and 40 × 20 on the right;
  // the part below has height 0 and is dropped.
  const [left, right] = [Math.max(x, start), Math.min(x + width, start + length)];
  const [upper, lower] = [Math.max(y, top), Math.min(y + height, top + depth)];
  if (left >= right || upper >= lower) return [band];
  return [
    { ...band, width: left - start },
    { ...band, x: left, width: right - left, height: upper - top },
    { ...band, x: left, width: right - left, y: lower, height: top + depth - lower },
    { ...band, x: right, width: start + length - right },
  ].filter((part) => part.width > 0 && part.height > 0);
}
