import { isBoldName } from "../catalogue/faceNames.ts";
import { type FontKind, fallbackFamiliesOf } from "../catalogue/fallbackFamiliesOf.ts";
import { isBold, isItalic, parseStyleKey, type StyleKey, toStyleKey } from "../catalogue/styleKey.ts";
import { type FontFile, fontFile, isShippedFamily } from "./fontFiles.ts";

/** A shipped face, with the changes that the text's style needs. */
export interface AdjustedFace {
  family: string;
  key: StyleKey;
  file: FontFile;
  /** Whether the upright face must be slanted for italic text. */
  needsSlant: boolean;
  /** Whether the regular face must be emboldened for bold text. */
  needsWeight: boolean;
}

const found = new Map<string, AdjustedFace[]>();
let kinds: Readonly<Record<string, FontKind>> = {};

/** Sets the kinds of font families that the open file declares. Must be called before text is measured. */
export function setFontKinds(described: typeof kinds = {}): void {
  kinds = described;
  found.clear();
}

/**
 * Returns the faces that draw text of a family which isn't installed. Each is used for characters that the previous
 * ones lack.
 */
export function findFaces(family: string, key: StyleKey): readonly AdjustedFace[] {
  const id = `${key} ${family}`;
  let faces = found.get(id);
  if (!faces) {
    const wanted = isBoldName(family) ? toStyleKey(parseStyleKey(key).style, "bold") : key;
    faces = fallbackFamiliesOf(family, isShippedFamily, Object.hasOwn(kinds, family) ? kinds[family] : undefined).map(
      (drawn) => nearestFace(drawn, wanted),
    );
    found.set(id, faces);
  }
  return faces;
}

function nearestFace(family: string, wanted: StyleKey): AdjustedFace {
  const upright: StyleKey = isBold(wanted) ? "normal_700" : "normal_400";
  const key = [wanted, upright].find((candidate) => fontFile(family, candidate)) ?? "normal_400";
  return {
    family,
    key,
    file: fontFile(family, key)!,
    needsSlant: isItalic(wanted) && !isItalic(key),
    needsWeight: isBold(wanted) && !isBold(key),
  };
}
