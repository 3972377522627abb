import { ColorButton, ColorPicker } from "@zorvy/design-system";
import { type ActionPlace, actionTable } from "@zorvy/editor-shared";
import { FontFields as SharedFontFields } from "@zorvy/editor-shared/controls";
import { untracked } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { fileStore } from "../FileStore.ts";
import type { FontStyle } from "./FontStyle.ts";
import { usedFontsOf } from "./fontLists.ts";
import { setFontStyle } from "./formattingActions.ts";
import { t } from "./messages.ts";
import { selectionFontStyleStore } from "./SelectionFontStyleStore.ts";

const set = (change: Partial<FontStyle>, place: ActionPlace = "Toolbar") =>
  actionTable.run(setFontStyle, place, change);
const setFont = (fontFamily: string) => set({ fontFamily });
const listUsedFonts = () => untracked(() => usedFontsOf(fileStore.document!));

/** The font and its size, for the toolbar. */
export const FontFields = observer(() => {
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

/** The colours of text and behind it, for the toolbar. */
export const ColorButtons = observer(() => {
  const { color, shdColor } = selectionFontStyleStore.values;
  const isDisabled = !actionTable.isEnabled(setFontStyle);
  return (
    <>
      <ColorButton
        testId="text-color"
        label={t("color")}
        icon="textColor"
        initialColor="#C00000"
        emptyLabel={t("automatic")}
        value={color}
        isDisabled={isDisabled}
        onChange={(color) => set({ color })}
      />
      <ColorButton
        testId="text-shading"
        label={t("shading")}
        icon="highlight"
        initialColor="#FFFF00"
        emptyLabel={t("no_shading")}
        value={shdColor}
        isDisabled={isDisabled}
        onChange={(shdColor) => set({ shdColor })}
      />
    </>
  );
});

function colorPanel(key: "color" | "shdColor", emptyLabel: string) {
  return observer(({ close }: { close(): void }) => (
    <ColorPicker
      value={selectionFontStyleStore.values[key]}
      emptyLabel={emptyLabel}
      onChange={(color) => {
        close();
        set({ [key]: color }, "Menu");
      }}
    />
  ));
}

/** The same colours for a menu. */
export const TextColorPanel = colorPanel("color", t("automatic"));
export const ShadingPanel = colorPanel("shdColor", t("no_shading"));
