/*
 * Connects the shared font and colour controls to the document editor. The controls read the
 * formatting of the selection from `selectionFontStyleStore`, and their changes go through `set`,
 * which runs the action `setFontStyle` for the toolbar or a menu. The list of used fonts is
 * computed on request and cached for one document.
 */
import { type ActionPlace, actionTable } from "@zorvy/editor-shared";
import { createColorPanel, FontFields as SharedFontFields, TextColorButtons } from "@zorvy/editor-shared/controls";
import { findUsedStyles } from "@zorvy/mapper";
import { untracked } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { runToEnd } from "@zorvy/utils";
import { type DocumentNode, takeTimestamp } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import type { FontStyle } from "./FontStyle.ts";
import { setFontStyle } from "./formattingActions.ts";
import { t } from "./messages.ts";
import { selectionFontStyleStore } from "./SelectionFontStyleStore.ts";

/**
 * Holds one document at a time; asking for another one replaces the entry.
 */
let usedFonts: { document: DocumentNode; seen: number; names: string[] } | undefined;

/** Returns the font families that occur in a document. */
function usedFontsOf(document: DocumentNode): readonly string[] {
  // Cached, because an open font list calls this for each typed character.
  if (usedFonts?.document !== document || document.changedAt > usedFonts.seen) {
    // Many styles share a family, so the set leaves each name once.
    const names = new Set(Array.from(runToEnd(findUsedStyles(document)), ({ fontFamily }) => fontFamily));
    // `seen` is taken after the scan has run to its end, so only later changes make the list
    // stale.
    usedFonts = { document, seen: takeTimestamp(), names: [...names].sort() };
  }
  return usedFonts.names;
}

/**
 * Takes only the members that change; the others keep their values in the selected text.
 */
const set = (change: Partial<FontStyle>, position: ActionPlace = "Toolbar") =>
  actionTable.run(setFontStyle, position, change);
const setFont = (fontFamily: string) => set({ fontFamily });
/**
 * Needs an open document, because `usedFontsOf` reads `changedAt` from it.
 */
const listUsedFonts = () => untracked(() => usedFontsOf(fileStore.document!));

/** The fields for font and size in the toolbar. */
export const FontFields = observer(() => {
  // A value that differs within the selection is missing from `values`, so its field gets
  // `undefined`.
  const { fontFamily, fontSize } = selectionFontStyleStore.values;
  return (
    <SharedFontFields
      fontFamily={fontFamily}
      fontSize={fontSize}
      isDisabled={!actionTable.isEnabled(setFontStyle)}
      usedFonts={listUsedFonts}
      onFamily={setFont}
      onSize={(fontSize) => set({ fontSize })}
    />
  );
});

/** The buttons for text colour and shading in the toolbar. */
export const ColorButtons = observer(() => {
  const { color, shdColor } = selectionFontStyleStore.values;
  return (
    <TextColorButtons
      isDisabled={!actionTable.isEnabled(setFontStyle)}
      color={{ label: t("color"), emptyLabel: t("automatic"), value: color, onChange: (color) => set({ color }) }}
      fill={{
        icon: "highlight",
        label: t("shading"),
        emptyLabel: t("no_shading"),
        value: shdColor,
        // `undefined` stands for no shading here, and `toShading` turns it into the fill "auto".
        onChange: (shdColor) => set({ shdColor }),
      }}
    />
  );
});

const panelOf = (key: "color" | "shdColor", emptyLabel: string) =>
  createColorPanel({
    emptyLabel,
    // A function, so that the panel reads the selection when it asks and not when this module
    // loads.
    current: () => selectionFontStyleStore.values[key],
    choose: (color) => set({ [key]: color }, "Menu"),
  });

/** Menu panels for text colour and shading. */
export const TextColorPanel = panelOf("color", t("automatic"));
export const ShadingPanel = panelOf("shdColor", t("no_shading"));
