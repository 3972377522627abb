/*
 * Runs picture commands on a picture that is chosen when the command runs. `onPicture` finds the
 * picture, its page and its frame, and passes them to the function it wraps; `untracked` does the
 * same and marks the command. Commands that need an anchored or an inline picture check `isAnchor`
 * themselves and do nothing for the other kind.
 */
import { findPictureFrame, type PageLayout, type PictureFrame } from "@zorvy/mapper";
import type { SeededRandom } from "@zorvy/utils/testing";
import { nodesBetween, Range, TreePictureNode } from "@zorvy/zizove";
import { dropContent } from "../clipboard/drag/dropContent.ts";
import { insertPictureFromAsset } from "../pictures/insertion/insertPictureFromAsset.ts";
import { movePictureOnDrop, nudgePicture } from "../pictures/placement/movePicture.ts";
import {
  cropPicture,
  edgesAfterCropDrag,
  edgesAfterResizeDrag,
  hiddenEdgesOf,
  stretchPicture,
} from "../pictures/reframePicture.ts";
import { selectPicture } from "../pictures/selectPicture.ts";
import {
  setPictureIndent,
  setPictureWrapMode,
  setSquareWrapSide,
  squareWrapSides,
  wrapModes,
} from "../pictures/wrapping.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { toCaretPosition } from "../positions/positions.ts";
import { currentPages } from "./currentPages.ts";
import type { RandomCommand } from "./randomCommands.ts";
import { sampleImage } from "./sampleImage.ts";

/**
 * A picture together with the place where the current layout shows it. The frame is the one on
 * this page.
 */
interface ShownPicture {
  readonly picture: TreePictureNode;
  readonly page: PageLayout;
  readonly frame: PictureFrame;
}

/**
 * A direction from the centre of the frame. As `y` is never 0, the handle is always on the top or
 * bottom edge: at a corner, or in the middle if `x` is 0.
 */
const handle = (dice: SeededRandom) => ({ x: dice.pick([-1, 0, 1]), y: dice.pick([-1, 1]) });
/**
 * Each coordinate runs from -100 to 99, so drags go in all directions and can be longer than a
 * small picture.
 */
const way = (dice: SeededRandom) => ({ x: dice.below(200) - 100, y: dice.below(200) - 100 });

/** The commands for pictures. They apply to a random picture in the story of the selection. */
export const randomPictureCommands: Readonly<Record<string, RandomCommand>> = {
  insertPicture: {
    weight: 2,
    // With a constant height of 60, the widths give a narrow, a wide and an extremely wide
    // picture.
    run: (dice) => insertPictureFromAsset({ asset: sampleImage, width: dice.pick([30, 90, 2000]), height: 60 }),
  },
  selectPicture: onPicture((_, { picture }) => selectPicture(picture)),
  dragInlinePicture: {
    ...onPicture(
      (_, { picture }) =>
        picture.isAnchor || dropContent(toCaretPosition(editorSelection.first.from), [Range.fromNode(picture)], false),
    ),
    isMove: true,
  },
  setPictureWrapMode: {
    ...untracked((dice, { picture, page }) => setPictureWrapMode(picture, dice.pick(wrapModes), page)),
    weight: 3,
  },
  setSquareWrapSide: untracked((dice, { picture }) => setSquareWrapSide(picture, dice.pick(squareWrapSides))),
  setPictureIndent: untracked((dice, { picture }) => setPictureIndent(picture, dice.pick(["top", "left"]), 18.9)),
  resizePicture: untracked((dice, { picture, frame }) =>
    stretchPicture(picture, edgesAfterResizeDrag(frame, handle(dice), way(dice))),
  ),
  cropPicture: untracked((dice, { picture, frame }) =>
    cropPicture(picture, edgesAfterCropDrag(frame, handle(dice), way(dice), hiddenEdgesOf(picture))),
  ),
  nudgePicture: untracked((dice, { picture, page }) => picture.isAnchor && nudgePicture(picture, way(dice), page)),
  movePicture: untracked((dice, { picture, page, frame }) => {
    // Only the number of the page is fixed here. The page itself is looked up when the callback
    // runs, so it comes from the layout of that moment.
    const index = dice.below(currentPages().length);
    // Keeps the size of the frame and moves its corner to a point on the page where the picture is
    // now, even if the drop goes to another page.
    const ghostLocation = { ...frame, x: dice.below(page.width), y: dice.below(page.height) };
    const binding = dice.pick([undefined, "page", "paragraph"]);
    if (picture.isAnchor) movePictureOnDrop({ picture, ghostLocation, binding }, () => currentPages()[index]);
  }),
};

function untracked(run: (dice: SeededRandom, shown: ShownPicture) => unknown): RandomCommand {
  // The flag comes after the spread, so it holds whatever `onPicture` returns.
  return { ...onPicture(run), isUntracked: true };
}

function onPicture(run: (dice: SeededRandom, shown: ShownPicture) => unknown): RandomCommand {
  return {
    run(dice) {
      const { head, tail } = editorSelection.first.from.node.closestRoot;
      // Without pictures the list is empty, and the checks below end the command without an error.
      const picture = dice.pick([...nodesBetween(head!, tail!)].filter((node) => TreePictureNode.is(node)));
      // Takes the first page that has a frame for the picture. If the layout doesn't show it, for
      // example because it was deleted, there is no page and nothing runs.
      const page = picture && currentPages().find((page) => findPictureFrame(picture, page));
      // The frame must exist, because the page was found by the same call.
      return page && run(dice, { picture, page, frame: findPictureFrame(picture, page)! });
    },
  };
}
