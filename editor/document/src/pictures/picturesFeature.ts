/*
 * Declares the editor's picture commands as action objects and bundles them into one feature with
 * menus, toolbar, context menu, page overlay and services. The actions take the selected picture
 * from `pictureStore` and leave the real work to the insertion, placement, settings and deletion
 * code. The objects are built once when the module loads, so anything that depends on the
 * selection is a function that reads the stores when called. Wrapping and distances go through
 * `pictureSettingsStore`, and the settings commands open one shared sidebar panel.
 */
import {
  type Action,
  actionChoice,
  type Feature,
  floatingObjectActions,
  isMacOS,
  lazyComponent,
  type SidebarData,
  type Submenu,
  sidebarStore,
} from "@zorvy/editor-shared";
import { openAddressDialog, pickPictureFiles } from "@zorvy/editor-shared/pictures";
import type { Point } from "@zorvy/graphics";
import { findPictures } from "@zorvy/mapper";
import type { ModelTreeNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorAfter } from "../positions/positions.ts";
import { REVEAL_MARGIN, scrollToShow } from "../selection/screen/findOnPages.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { deleteForward } from "../typing/handleDeletionKeys.ts";
import { documentView } from "../view/DocumentView.ts";
import { cropByKeys } from "./cropByKeys.ts";
import { insertPicturesFromFiles } from "./insertion/insertPicturesFromFiles.ts";
import { t } from "./messages.ts";
import { getPictureScreenFrame, pageOfPicture, pictureStore } from "./PictureStore.ts";
import { nudgePicture } from "./placement/movePicture.ts";
import { pictureInput } from "./pointer/PictureInput.ts";
import { selectPicture } from "./selectPicture.ts";
import { pictureSettingsStore } from "./settings/PictureSettingsStore.ts";
import { type WrapMode, wrapModes } from "./wrapping.ts";

const fromFile: Action = {
  name: "insertPictureFromFile",
  label: t("from_file"),
  icon: "picture",
  edits: true,
  async run() {
    await insertPicturesFromFiles(await pickPictureFiles());
  },
};

const fromAddress: Action = {
  name: "insertPictureFromAddress",
  label: t("from_address"),
  icon: "link",
  edits: true,
  // The insertion function is passed as the callback, so pictures from an address take the same
  // path into the document as picked files.
  run: () => openAddressDialog(insertPicturesFromFiles),
};

const sources: Submenu = {
  name: "insertPicture",
  label: t("picture"),
  icon: "picture",
  edits: true,
  entries: [fromFile, fromAddress],
};

/**
 * Tests `selectedNode`, while `onPicture` tests `selectedPicture`. Leaving, deleting and the
 * handles need only the node; cropping, wrapping and settings need the picture.
 */
const isAnySelected = () => pictureStore.selectedNode !== undefined;
const onPicture = { edits: true, isEnabled: () => pictureStore.selectedPicture !== undefined };

/** How far an arrow key moves a floating picture, in pixels, and the modifier keys for that. Shift has no effect. */
const steps = { Coarse: [5, [""]], Fine: [1, isMacOS ? ["Mod+", "Alt+"] : ["Mod+"]] } as const;
/**
 * Unit vectors with y growing downwards. They are multiplied by the step, so Left with Coarse
 * gives x = -5, y = 0.
 */
const directions: Record<string, Point> = {
  Up: { x: 0, y: -1 },
  Down: { x: 0, y: 1 },
  Left: { x: -1, y: 0 },
  Right: { x: 1, y: 0 },
};

/**
 * Builds one action per size and direction, eight in all. On macOS, `nudgePictureLeftFine` gets
 * Mod and Alt, each with and without Shift, so four shortcuts. For Up, x is 0, which filters out
 * Alt and leaves two.
 */
const arrowMoveShortcuts = Object.entries(steps).flatMap(([size, [step, modifiers]]) =>
  Object.entries(directions).map(
    ([direction, { x, y }]): Action => ({
      name: `nudgePicture${direction}${size}`,
      // On macOS, Option only works with the horizontal arrows.
      keys: modifiers
        .filter((held) => held !== "Alt+" || x)
        .flatMap((held) => [`${held}Arrow${direction}`, `${held}Shift+Arrow${direction}`]),
      repeats: true,
      edits: true,
      // Comparing with `true` turns a missing selection into `false`. This check is also what
      // justifies the `!` in `run`.
      isEnabled: () => pictureStore.selectedPicture?.isAnchor === true,
      run() {
        const picture = pictureStore.selectedPicture!;
        const page = pageOfPicture(picture);
        // The step is added to the offsets shown on this page and then clamped, so a picture
        // already at the page edge stays there. Without a page, the key press changes nothing.
        if (page) nudgePicture(picture, { x: x * step, y: y * step }, page);
      },
    }),
  ),
);

/** Returns the floating objects on the visible pages. */
function visibleFloatingObjects(): ModelTreeNode[] {
  // Both ends of `visiblePages` are inclusive, hence the `+ 1` below: [2, 4] becomes `slice(2,
  // 5)`, which gives pages 2, 3 and 4.
  const { visiblePages, column } = documentView.pages!;
  return column.pages
    .slice(visiblePages[0], visiblePages[1] + 1)
    .flatMap((page) => findPictures(page).filter(({ layer }) => layer !== "inline"))
    .map(({ node }) => node);
}

const walking = floatingObjectActions({
  all: visibleFloatingObjects,
  // Searches the visible objects instead of returning `selectedNode` directly, so a selected
  // picture that is inline or on a page out of view counts as no selection.
  selected: () => visibleFloatingObjects().find((node) => node === pictureStore.selectedNode),
  select(node) {
    selectPicture(node);
    // The picture's anchor may be on another page or out of view.
    selectionReveal.cancel();
    // Read after `selectPicture`, so that it belongs to the new selection. Without a frame, the
    // picture stays selected but nothing scrolls.
    const frame = pictureStore.selectedFrame;
    if (!frame) return;
    const { y, height } = getPictureScreenFrame(frame);
    scrollToShow(y - REVEAL_MARGIN, y + height + REVEAL_MARGIN);
  },
});

const setWrapMode: Action<WrapMode> = {
  ...onPicture,
  name: "pictureWrapMode",
  run: (mode) => pictureSettingsStore.setTransferMode(mode),
};

const panel: SidebarData = {
  id: "picture-settings",
  title: t("settings"),
  component: lazyComponent(() => import("./settings/PicturePanel.tsx"), "PicturePanel"),
};

const showSettings: Action = {
  ...onPicture,
  name: "pictureSettings",
  badge: "PICTURE_TEXT_WRAP_NEW_TAG",
  label: t("settings"),
  icon: "settings",
  run: () => sidebarStore.show(panel),
};

const showIndents: Action = {
  name: "pictureIndents",
  label: `${t("distances")}…`,
  edits: true,
  isEnabled: () => pictureSettingsStore.hasIndents,
  run() {
    // Set before the panel is shown, so that the request is already in the store when the panel
    // opens.
    pictureSettingsStore.wantsIndents = true;
    return sidebarStore.show(panel);
  },
};

/**
 * Indexed by the entries of `wrapModes`, so a new mode needs an icon here too.
 */
const wrapIcons = {
  inline: "wrapInline",
  wrapSquare: "wrapSquare",
  wrapTopAndBottom: "wrapTopAndBottom",
  behindText: "wrapBehind",
  inFrontOfText: "wrapInFront",
} as const;

const wrapping: Submenu = {
  ...onPicture,
  name: "pictureWrapping",
  label: t("wrapping"),
  icon: "wrapText",
  // A function, so that each call compares the modes with the current settings. Without settings,
  // `transfer` is `undefined` and no mode is marked as selected.
  entries: () => [
    ...wrapModes.map((mode) => {
      const isSelected = pictureSettingsStore.pictureSettings?.transfer === mode;
      return actionChoice(setWrapMode, mode, { label: t(mode), icon: wrapIcons[mode], isSelected });
    }),
    "-",
    showIndents,
  ],
};

const crop: Action = {
  ...onPicture,
  name: "cropPicture",
  label: t("crop"),
  icon: "crop",
  isActive: () => pictureStore.isCropping,
  run: () => (pictureStore.isCropping = !pictureStore.isCropping),
};

const finishCropping: Action = {
  name: "finishCropping",
  keys: ["Enter", "Escape"],
  // While a drag ghost exists, Enter and Escape don't end cropping. Otherwise Escape can match
  // `leave` as well, whose condition doesn't exclude cropping; this action comes before it in
  // `actions`.
  isEnabled: () => pictureStore.isCropping && !pictureStore.ghost,
  run: () => (pictureStore.isCropping = false),
};

/** Arrow keys move a floating picture, so Escape leaves it. During a drag, Escape only cancels that. */
const leave: Action = {
  name: "leavePicture",
  keys: ["Escape"],
  isEnabled: () => isAnySelected() && !pictureStore.ghost,
  // The caret goes directly behind the picture, so typing continues there.
  run: () => editorSelection.setCaret(cursorAfter(pictureStore.selectedNode!)),
};

const remove: Action = {
  name: "deletePicture",
  label: t("delete"),
  icon: "delete",
  edits: true,
  isEnabled: isAnySelected,
  // The picture isn't passed on: the deletion works on the current selection, which `isEnabled`
  // requires to be a picture.
  run: () => deleteForward(),
};

const selectBehindText: Action = {
  name: "selectPictureBehindText",
  label: t("select_behind"),
  icon: "wrapBehind",
  // Only an existing node that isn't destroyed gives `false` here. With no picture behind the
  // text, the value is `undefined` and the action is disabled.
  isEnabled: () => pictureStore.behindTextTopMostPicture?.destroyed === false,
  run() {
    selectPicture(pictureStore.behindTextTopMostPicture!);
    // Must follow the selection, to drop a reveal that it may have started. Unlike in `walking`,
    // no scrolling comes after it.
    selectionReveal.cancel();
  },
};

/**
 * Shared by the format menu, the toolbar and the context menu, so a change of order or content
 * affects all three.
 */
const changes = [wrapping, crop, showSettings];

/** Inserting pictures, and changing their size, position and text wrapping. */
export const picturesFeature: Feature = {
  actions: [
    ...cropByKeys,
    ...walking,
    ...arrowMoveShortcuts,
    fromFile,
    fromAddress,
    setWrapMode,
    showSettings,
    showIndents,
    crop,
    finishCropping,
    leave,
    remove,
    selectBehindText,
  ],
  menus: {
    insert: [{ order: 10, entries: [sources] }],
    format: [
      {
        order: 80,
        entries: [{ ...onPicture, name: "picture", label: t("picture"), icon: "picture", entries: changes }],
      },
    ],
  },
  toolbar: [
    { order: 70, entries: [{ ...sources, label: t("insert_picture") }] },
    { order: 80, isShown: onPicture.isEnabled, entries: changes },
  ],
  contextMenu: [
    { order: 50, isShown: onPicture.isEnabled, entries: changes },
    { order: 50, isShown: isAnySelected, entries: [remove] },
    { order: 50, isShown: selectBehindText.isEnabled!, entries: [selectBehindText] },
  ],
  slots: {
    overPages: [
      {
        // Above the handles of table borders, because the handles of a picture in a cell often overlap them.
        order: 40,
        isShown: isAnySelected,
        component: lazyComponent(() => import("./pointer/PictureHandles.tsx"), "PictureHandles"),
      },
    ],
  },
  services: [pictureInput, pictureStore],
};
