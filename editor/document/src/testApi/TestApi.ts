/*
 * Answers the requests of a test by acting on the real editor: it selects text, reads the
 * selection, and describes nodes, pages and pictures. `handlers` maps each request to a function,
 * and patterns for text go through `StoryText`, which turns them into ranges of the model.
 * Positions are read from the laid out pages, so a test should let `whenShown` finish before it
 * asks for them.
 */
import { TestApiRequest } from "@zorvy/constants";
import type { TestApi } from "@zorvy/editor-shared";
import { type Box, type Point, viewport } from "@zorvy/graphics";
import { boundingBoxOf, findPictures } from "@zorvy/mapper";
import { when } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import { type ModelTreeNode, TextIdentity } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { endOf } from "../positions/positions.ts";
import { activeStory } from "../selection/activeStory.ts";
import { hitTargetAt } from "../selection/pointer/HitTarget.ts";
import { selectionFocusStore } from "../selection/SelectionFocusStore.ts";
import { findOnPages, screenBoxOf } from "../selection/screen/findOnPages.ts";
import { documentView } from "../view/DocumentView.ts";
import { debugPageProjection } from "./debugNodeProjection.ts";
import { nodeLookupService } from "./NodeLookupService.ts";
import { StoryText } from "./StoryText.ts";
import { stateOf } from "./stateOf.ts";
import { testApiEvents } from "./TestApiEvents.ts";

const handlers: TestApi["handlers"] = {
  // Both defaults are needed: one for a request without a payload, the other for a payload without
  // the property. Events start just when asked for.
  [TestApiRequest.InitDebugService]: ({ sendsEvents = false } = {}) => sendsEvents && testApiEvents.follow(),
  [TestApiRequest.DocumentSelect]: (pattern: string) =>
    editorSelection.select(new StoryText(activeStory()).find(pattern)),
  [TestApiRequest.DocumentSelectLastParagraph]: () => editorSelection.setCaret(endOf(activeStory())),
  // The event is never dispatched. It merely carries the coordinates to the hit test, and a point
  // without a text cursor leaves the selection as it was.
  [TestApiRequest.DocumentSetXY]: ({ x, y }: Point) => {
    const cursor = hitTargetAt(new MouseEvent("mousedown", { clientX: x, clientY: y }))?.textCursor;
    if (cursor) editorSelection.setCaret(cursor);
  },
  [TestApiRequest.DocumentGetSelect]: readSelection,
  [TestApiRequest.DocumentFindText]: findText,
  [TestApiRequest.DocumentDescribe]: () => stateOf(fileStore.document!),
  [TestApiRequest.FindNodeById]: ({ id }: { id: string }) => nodeLookupService.getNodeById(id),
  // Tests the model nodes first, so that descriptions are created for the matches alone.
  [TestApiRequest.FindNodesByExtraData]: (criteria: Record<string, unknown>) =>
    nodeLookupService.describeNodes((node) => matches(extraDataOf(node), criteria)),
  [TestApiRequest.DocumentGetDrawings]: () =>
    documentView.layout.pages.map((page, index) => ({
      ...debugPageProjection(index),
      drawings: findPictures(page).map((picture) => ({
        id: picture.node._id,
        ...documentView.pages!.toScreen(index, boundingBoxOf(picture.frame)),
      })),
    })),
};

/** Handles the requests of a test. Waits until the pages display the present document. */
export const testApi: TestApi = { handlers, whenShown };

/** A hidden window doesn't draw frames, so it isn't waited for. */
async function whenShown(): Promise<void> {
  await when(() => documentView.hasAppeared);
  await documentView.whenLaidOut();
  if (document.hidden) return;
  await new Promise<void>((resolve) => {
    // Subscribes before requesting the frame, so that its rendering can't be missed.
    documentView.pages!.afterRender.once(resolve);
    documentView.pages!.requestFrame();
  });
}

function readSelection() {
  const { kind, ranges, first } = editorSelection;
  const { focusPointer } = selectionFocusStore.ends;
  // Uses the story that the selection is in, so the signs fall on nodes of that text.
  const text = new StoryText(first.from.node.closestRoot).showing(ranges);
  return { kind, text, caret: screenBoxOf(focusPointer), pageIndex: findOnPages(focusPointer)?.pageIndex };
}

/** Returns the box of a caret, or of a text within one line. */
function findText(pattern: string): Box {
  const { from, to } = new StoryText(activeStory()).find(pattern);
  // A function, because scrolling moves the text and the box must be measured again afterwards.
  const boxOf = () => {
    const [start, end] = [screenBoxOf(from), screenBoxOf(to)];
    assertIsDefined(start, `"${pattern}" is on no page`);
    // An end that isn't shown, or that lies further left on another line, gives a width of 0.
    return { ...start, width: Math.max(0, (end ?? start).x - start.x) };
  };
  const pane = viewport.element!.getBoundingClientRect();
  const { width, height } = viewport.viewport;
  const { x, y } = boxOf();
  // With a length of 800, a position of 400 needs no scrolling, while 30 gives -370 and 790 gives
  // 390, which both bring the text to the middle.
  const wayTo = (position: number, length: number) =>
    position > EDGE && position < length - EDGE ? 0 : position - length / 2;
  // Scrolls without animation, because the box is read right after this.
  viewport.scrollBy({ x: wayTo(x - pane.x, width), y: wayTo(y - pane.y, height) }, "instant");
  return boxOf();
}

/** Distance from the edge of the pane within which a drag would scroll, in pixels. */
const EDGE = 50;

/** Returns the properties by which a node can be found. */
function extraDataOf(node: ModelTreeNode): Record<string, unknown> {
  return { typeName: node._typeName, text: TextIdentity.is(node) ? node.value : undefined };
}

function matches(extraData: Record<string, unknown>, criteria: Record<string, unknown>): boolean {
  // Criteria that are `undefined` are ignored, and empty criteria match every node.
  return Object.entries(criteria).every(([name, value]) => value === undefined || extraData[name] === value);
}
