/*
 * Offers paragraph styles in the format menu and the toolbar, where the code of the gallery is
 * loaded separately.
 */
import { actionChoice, type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { fileStore } from "../FileStore.ts";
import { galleryStyles, styleNameOf } from "./galleryStyles.ts";
import { applyStyle, selectedStyle, updateStyle } from "./styleActions.ts";

const menu: Submenu = {
  name: "styles",
  label: applyStyle.label,
  icon: "heading",
  edits: true,
  // A function, because the styles and the selected one change while the editor is open. It needs
  // an open document.
  entries: () => [
    ...galleryStyles(fileStore.document!).map((style) =>
      actionChoice(applyStyle, style.styleId, { label: styleNameOf(style), isSelected: style === selectedStyle() }),
    ),
    "-",
    updateStyle,
  ],
};

/** Paragraph styles. */
export const stylesFeature: Feature = {
  actions: [applyStyle, updateStyle],
  menus: { format: [{ order: 10, entries: [menu] }] },
  toolbar: [{ order: 20, entries: [lazyComponent(() => import("./StyleGallery.tsx"), "StyleGallery")] }],
};
