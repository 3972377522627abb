import { FontPicker, FontSizePicker } from "@zorvy/design-system";
import { fontRegistry } from "@zorvy/graphics";
import { listAvailableFonts } from "./listAvailableFonts.ts";

interface Props {
  /** `undefined` for several values. */
  fontFamily: string | undefined;
  /** In points. */
  fontSize: number | undefined;
  isDisabled: boolean;
  /** Returns the font families that the file uses. */
  usedFonts(): readonly string[];
  onFamily(name: string): void;
  onSize(points: number): void;
}

/** Loads the font, because the list shows each name in its own font. */
function loadSample(name: string): string {
  fontRegistry.loadFace(name, "normal_400");
  return CSS.escape(name);
}

/** The font and size fields of a toolbar. */
export function FontFields({ fontFamily, fontSize, isDisabled, usedFonts, onFamily, onSize }: Props) {
  return (
    <>
      <FontPicker
        testId="font"
        value={fontFamily}
        isDisabled={isDisabled}
        fonts={listAvailableFonts}
        usedFonts={usedFonts}
        familyOf={loadSample}
        onChange={onFamily}
      />
      <FontSizePicker testId="font-size" value={fontSize} isDisabled={isDisabled} onChange={onSize} />
    </>
  );
}
