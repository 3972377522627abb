/*
 * Renders a toolbar button that names the selected style and opens a list of styles, each in its
 * own formatting. The button observes the selected style and whether `applyStyle` is enabled,
 * while the list comes from `listStyles`, which is passed as a function. Choosing a style passes
 * its id to `applyStyle` through `actionTable`, and `updateStyle` follows the list.
 */
import { DropdownMenu, type MenuEntries, ToolbarButton } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { toMenuEntries, useObserved } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import { fileStore } from "../FileStore.ts";
import { galleryStyles, styleNameOf } from "./galleryStyles.ts";
import { applyStyle, selectedStyle, updateStyle } from "./styleActions.ts";
import "./StyleGallery.css";
import { fontRegistry } from "@zorvy/graphics";
import { type DocumentNode, FontString, type StyleClass } from "@zorvy/zizove";
import type { CSSProperties } from "react";
import { fontStyleOf } from "../formatting/FontStyle.ts";

/** In points. */
const MAX_PREVIEW_SIZE = 32;

/** Returns the CSS that displays a style's name in its own formatting. */
function stylePreview(style: StyleClass): CSSProperties {
  const defaults = (style.root as DocumentNode).styles.layer("rPr");
  // Where the style has no value for a property, the document's default run formatting supplies
  // it.
  const formatting = new FontString({ getCharStyle: (path) => style.getCharStyle(path) ?? defaults.get(path) });
  const { fontFamily, fontSize, bold, italic, strike, color, shdColor } = fontStyleOf(formatting);
  // The document may not have used this font yet.
  void fontRegistry.loadFonts([formatting]);
  // Only a single underline is previewed. CSS takes both lines in one property, so underlined and
  // struck text gives "underline line-through", and text with neither gives `undefined`.
  const lines = [formatting.underline?.val === "single" && "underline", strike && "line-through"];
  // A 48-point style is displayed at 32 points, and an 11-point one keeps its size. Quoting makes
  // the font name one CSS string, even if it has spaces or starts with a digit.
  return {
    fontFamily: JSON.stringify(fontFamily),
    fontSize: `${Math.min(fontSize, MAX_PREVIEW_SIZE)}pt`,
    color,
    fontWeight: bold ? "bold" : undefined,
    fontStyle: italic ? "italic" : undefined,
    textDecoration: lines.filter(Boolean).join(" ") || undefined,
    backgroundColor: shdColor ?? style.getParagraphStyle("shd")?.displayedColor,
  };
}

/** Displays the style of the selected paragraphs, with a list of all styles in their own formatting. */
export const StyleGallery = observer(() => {
  // The name is empty if the selected paragraphs have no common style.
  const { name, isDisabled } = useObserved(() => {
    const style = selectedStyle();
    return { name: style ? styleNameOf(style) : "", isDisabled: !actionTable.isEnabled(applyStyle) };
  }, []);
  const trigger = (
    <ToolbarButton
      className="zrv-style-gallery"
      label={applyStyle.label}
      aria-label={`${applyStyle.label}: ${name}`}
      testId="style"
      hasChevron
      isDisabled={isDisabled}
    >
      {name}
    </ToolbarButton>
  );
  return <DropdownMenu trigger={trigger} items={listStyles} />;
});

/**
 * Needs a loaded document. With no common style, no item is marked as selected.
 */
function listStyles(): MenuEntries {
  const items = galleryStyles(fileStore.document!).map((style) => ({
    itemKey: style.styleId,
    label: (
      <span className="zrv-style-sample tessel-line" style={stylePreview(style)}>
        {styleNameOf(style)}
      </span>
    ),
    isSelected: style === selectedStyle(),
    attributes: { "data-action": `${applyStyle.name}.${style.styleId}` },
    onAction: () => actionTable.run(applyStyle, "Toolbar", style.styleId),
  }));
  return [{ itemKey: "styles", items }, ...toMenuEntries([updateStyle], "Toolbar")];
}
